#include "foundation/text/Text.h"

#include <gtest/gtest.h>

TEST(Text, EveryBig5ByteAndPairComesBack) {
  for (int value = 0; value < 0x10000; ++value) {
    Bytes bytes;
    if (value > 0xFF) bytes.push_back(static_cast<std::uint8_t>(value >> 8));
    bytes.push_back(static_cast<std::uint8_t>(value));
    ASSERT_EQ(ToBig5(FromBig5(bytes)), bytes) << std::hex << value;
  }
}

TEST(Text, ColumnsAreBig5Bytes) {
  EXPECT_EQ(Columns("台積電 2330"), 11);
  EXPECT_EQ(CutColumns("台積電", 5), "台積");
  EXPECT_EQ(CutColumns("a台", 2), "a");
  EXPECT_EQ(PadColumns("台積", 6), "台積  ");
  EXPECT_EQ(PadColumns("台積", -6), "  台積");
}

TEST(Text, OrderIsByStrokesAndIgnoresLetterCase) {
  const struct {
    const char* what;
    const char *a, *b;
    int order;
  } cases[] = {{"letter case", "abc", "ABC", 0},           {"shorter first", "ab", "abc", -1},
               {"letters before Chinese", "z", "一", -1},  {"one stroke before four", "乙", "日", -1},
               {"Big5 order, not Unicode", "了", "丁", 1}, {"two that Big5 lacks", "喆", "堃", -1},
               {"equal Chinese", "中文a", "中文A", 0}};
  for (const auto& c : cases) {
    EXPECT_EQ(CompareText(c.a, c.b), c.order) << c.what;
    EXPECT_EQ(CompareText(c.b, c.a), -c.order) << c.what;
  }
}

TEST(Text, FormatKnowsTheConversionsOfTheTexts) {
  EXPECT_EQ(Format("%-7s|%7s|%-7.7s", "台積", "ab", "12345678"), "台積   |     ab|1234567");
  EXPECT_EQ(Format("%2.2d%2.2d %6.6d %8.8d", 9, 5, 123, -5), "0905 000123 -00000005");
  EXPECT_EQ(Format("%4.4X %X %8.8X %x", 0x2F, -1, 255, 171), "002F FFFFFFFF 000000FF ab");
  EXPECT_EQ(Format("%f %.0f %8.2f %.4f%%", 1.234, 2.5, 3.14159, 0.5f), "1.23 3     3.14 0.5000%");
  EXPECT_EQ(Format("%d/%s", 1), "1/%s") << "a missing argument";
}

TEST(Text, DecimalsAreRoundedAsByHand) {
  const struct {
    double value;
    int decimals;
    const char* text;
  } cases[] = {{0.285, 2, "0.29"},
               {1.005, 2, "1.01"},
               {999.995, 2, "1000.00"},
               {-0.001, 2, "0.00"},
               {-0.005, 2, "-0.01"},
               {0.5, 0, "1"},
               {0.049, 1, "0.0"},
               {0.95, 1, "1.0"},
               {1e20, 1, "100000000000000000000.0"},
               {0, 2, "0.00"},
               {12.5, 0, "13"},
               {0.00049, 3, "0.000"},
               {1234567.125, 2, "1234567.13"}};
  for (const auto& c : cases) EXPECT_EQ(FixedDecimals(c.value, c.decimals), c.text);
}

TEST(Text, NumbersAreReadWholeOrNotAtAll) {
  EXPECT_EQ(ParseInt(" -2147483648 "), -2147483647 - 1);
  EXPECT_EQ(ParseInt("$FFFFFFFF"), -1);
  for (const char* text : {"", "12a", "2147483648", "$", "1.5", "--1"}) EXPECT_FALSE(ParseInt(text)) << text;
  EXPECT_EQ(ParseFloat(" +1.5 "), 1.5);
  for (const char* text : {"", "1.5x", "nan", "1e999", "inf"}) EXPECT_FALSE(ParseFloat(text)) << text;
}

TEST(Text, OnlyRealCharactersBecomeBytes) {
  const struct {
    const char* what;
    const char* text;
    Bytes bytes;
  } cases[] = {{"a slash in a longer form", "\xE0\x80\xAF", {0xE0, 0x80, 0xAF}},
               {"cut in the middle", "\xE5\x8F", {0xE5, 0x8F}},
               {"a comma behind the private code points", "\xF4\x80\x80\xAC", {0xA1, 0x48}},
               {"not in Big5", "\xF0\x9F\x98\x80", {0xA1, 0x48}}};
  for (const auto& c : cases) EXPECT_EQ(ToBig5(c.text), c.bytes) << c.what;
}
