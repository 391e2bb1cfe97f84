#include "foundation/text/StringList.h"

#include <gtest/gtest.h>

namespace {
std::string Shown(const StringList& list) {
  std::string text;
  for (const auto& line : list) text += '<' + line.text + '>';
  return text;
}
}  // namespace

TEST(StringList, CommaTextComesBackTheSame) {
  const struct {
    const char* what;
    std::vector<std::string> lines;
    const char* text;
  } cases[] = {{"plain", {"a", "台積電", "c=1"}, "a,台積電,c=1"},
               {"blanks, commas and quotes", {"a b", "c,d", "say \"x\""}, "\"a b\",\"c,d\",\"say \"\"x\"\"\""},
               {"empty items at every place", {"", "a", "", "b", ""}, "\"\",a,\"\",b,\"\""},
               {"one empty item is not an empty list", {""}, "\"\""},
               {"none", {}, ""},
               {"a line break inside", {"a\r\nb", "c"}, "\"a\r\nb\",c"}};
  for (const auto& c : cases) {
    StringList list, back;
    for (const auto& line : c.lines) list.Add(line);
    EXPECT_EQ(list.CommaText(), c.text) << c.what;
    back.SetCommaText(c.text);
    EXPECT_EQ(Shown(back), Shown(list)) << c.what;
  }
  StringList list;
  list.SetCommaText(" a , \"b c\"  d,,e,");
  EXPECT_EQ(Shown(list), "<a><b c><d><><e><>") << "as people write it";
  list.SetCommaText("\"never closed");
  EXPECT_EQ(Shown(list), "<never closed>");
}

TEST(StringList, SortedListsKeepTheirOrderAndTheirObjects) {
  StringList list(true);
  for (const char* line : {"b", "C", "a", "B", "中"}) list.Add(line, std::make_shared<std::string>(line));
  EXPECT_EQ(Shown(list), "<a><b><C><中>");
  list.Set(0, "d");
  EXPECT_EQ(Shown(list), "<b><C><d><中>");
  EXPECT_EQ(*list.Object<std::string>(2), "a");
  EXPECT_EQ(list.IndexOf("c"), 1);
  EXPECT_EQ(list.IndexOf("a"), -1);
  list.SetText("z\r\ny\nY\rx");
  EXPECT_EQ(Shown(list), "<x><y><z>") << "loaded";
  StringList twice(true, StringList::Duplicates::Accept);
  twice.SetText("b\na\nB");
  EXPECT_EQ(twice.Count(), 3);
}

TEST(StringList, NamesAreFoundInAnyLetterCase) {
  StringList list;
  list.SetText("no name\r\nWidth=5\r\n\r\nColor=a=b\r\nwidth=6");
  EXPECT_EQ(list.Count(), 5);
  EXPECT_EQ(list.Value("width"), "5");
  EXPECT_EQ(list.Value("COLOR"), "a=b");
  EXPECT_EQ(list.IndexOfName("no name"), -1);
  list.SetValue("WIDTH", "7");
  list.SetValue("New", "1");
  list.SetValue("Color", "");
  list.SetValue("missing", "");
  EXPECT_EQ(Shown(list), "<no name><WIDTH=7><><width=6><New=1>");
}
