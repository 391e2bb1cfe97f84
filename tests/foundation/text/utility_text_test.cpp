#include "foundation/text/utility_text.h"

#include <gtest/gtest.h>

#include "foundation/text/Text.h"

TEST(TGxU, FieldsKeepTheirBracketsAndLoseTheirQuotes) {
  const struct {
    const char* text;
    std::vector<std::string> fields;
  } cases[] = {{"a,[b,[c,d]],e", {"a", "[b,[c,d]]", "e"}},
               {"a,,b", {"a", "", "b"}},
               {"a,b,", {"a", "b"}},
               {"\"\",\"x\",\"", {"", "x", "\""}},
               {"a[b,c", {"a[b", "c"}},
               {" 台積電 , b ", {"台積電 ", " b"}},
               {"  ", {}},
               {",", {""}}};
  for (const auto& c : cases) EXPECT_EQ(TGxU::SplitFields(c.text, ','), c.fields) << c.text;
}

TEST(TGxU, ListsInTexts) {
  std::string a, b;
  EXPECT_TRUE(TGxU::SplitFirstField("x|y|z", a, b));
  EXPECT_EQ(a + ' ' + b, "x y|z");
  EXPECT_FALSE(TGxU::SplitFirstField(b = "y", a, b));
  EXPECT_EQ(a + ' ' + b, " y");
  EXPECT_TRUE(TGxU::SplitKeyAndIds("KEY 2330AB, 2317,1101 ", a, b));
  EXPECT_EQ(a + ' ' + b, "KEY 2330, 2317,1101");
  EXPECT_EQ(TGxU::MergeDelimited("c,B", "b,a,d", ','), "a,B,c,d");
  EXPECT_EQ(TGxU::CollectParamValues("34=0,1,2,3,4,5,f6,7,e8,9|45=0,1,f6,3,d4|99=1,2,3,4,5", '|'), "d4|e8|f6");
  EXPECT_EQ(TGxU::CollectParamValues(R"(56=0,0,0,0,000001,"[8,-1,X]",000002,[9,-1,X])", '?'), "000001?000002");
  EXPECT_EQ(TGxU::ItemWidths("台積電,ab"), (TArrayOfSingle{3, 1}));
}

TEST(TGxU, NamesAreSpacedToOneWidth) {
  EXPECT_EQ(TGxU::SpaceOutCode("元 大"), "元　　大");
  EXPECT_EQ(TGxU::SpaceOutCode("凱基證"), "凱 基 證");
  EXPECT_EQ(TGxU::SpaceOutCode("元大證券"), "元大證券");
  EXPECT_EQ(TGxU::PadShortName(" 台 泥 "), "台　泥");
  EXPECT_EQ(TGxU::PadShortName("ABCD"), "ABCD");
  EXPECT_EQ(TGxU::PadShortName("台積電"), "台積電");
  EXPECT_EQ(TGxU::PadShortName(""), "");
  EXPECT_EQ(TGxU::ReplaceSetChars("a,許;", ",;"), "a_許_") << "the last one too";
}

TEST(TGxU, NumbersToText) {
  const struct {
    int decimals;
    bool zero;
    float value;
    bool plus;
    int width;
    const char* text;
  } cases[] = {{2, true, 123.456f, false, 4, "123"},
               {2, true, 1.234f, false, 4, "1.23"},
               {2, true, 1.5f, false, -5, "1.5"},
               {2, true, 3, false, -5, "3"},
               {0, true, 123456, false, 4, "123456"},
               {2, true, 123456.5f, false, -5, "123456"},
               {2, true, 0, true, 0, "0"},
               {2, false, 0, false, 0, ""},
               {2, true, 1.5f, true, 0, "+1.50"},
               {2, true, -1.5f, true, 0, "-1.50"},
               {2, true, kNoValue, true, 0, ""}};
  for (const auto& c : cases)
    EXPECT_EQ(TGxU::FloatToText(c.decimals, c.zero, c.value, c.plus, c.width), c.text) << c.value << ' ' << c.width;
  EXPECT_EQ(TGxU::FormatByCode(0x2011, 3.14159f), "+3");
  for (const auto& [text, trimmed] : {std::pair{"12.500", "12.5"}, {"3.000", "3"}, {".000", ".000"}, {"100", "100"}})
    EXPECT_EQ(TGxU::TrimTrailingZeros(text), trimmed);
}

TEST(TGxU, TextsToNumbers) {
  EXPECT_EQ(TGxU::TextToFloat("", 5), 0);
  EXPECT_EQ(TGxU::TextToFloat("1.5x", 5), 5);
  EXPECT_FALSE(HasValue(TGxU::TextToFloat("NAN", 5)));
  const struct {
    const char* text;
    int value;
  } cases[] = {{"$1F", 31}, {"12ab", -7}, {"12 ab", 12}, {"12.5", 12}, {"", -7}, {"x", -7}, {"-3=", -3}};
  for (const auto& c : cases) EXPECT_EQ(TGxU::LeadingNumberToInt(c.text, -7), c.value) << c.text;
}
