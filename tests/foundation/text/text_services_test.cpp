// The services for texts, lists, missing values and packed numbers.
#include <gtest/gtest.h>

#include "foundation/Services.h"
#include "foundation/files/Files.h"
#include "foundation/market/OptionInfoList.h"
#include "foundation/text/TGxANSI.h"
#include "foundation/text/TGxPOS.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/TGxVI.h"
#include "foundation/values/TGxCIS.h"
#include "foundation/values/TGxSWAP.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "foundation/values/TGxVAR.h"
#include "support/TestFolder.h"

TEST(TGxANSI, PartsAndPlaces) {
  EXPECT_EQ(TGxANSI::CopyText("abcd", 2, 9), "bcd");
  EXPECT_EQ(TGxANSI::CopyText("abcd", 9, 1), "");
  EXPECT_EQ(TGxANSI::CopyText("abcd", 2, -1), "");
  EXPECT_EQ(TGxANSI::CopyFromBytes(ToBig5("A中B"), 2, 2), "中");
  EXPECT_EQ(TGxANSI::PosDBCS("c", "abc"), 3);
  EXPECT_EQ(TGxANSI::PosDBCS("abcd", "abc"), -1);
  EXPECT_EQ(TGxANSI::PosDBCS("\\", "功"), -1) << "its second byte in Big5";
}

TEST(TGxANSI, LinesEndAtCrLfAlone) {
  const auto lines = TGxANSI::SplitCRLF("中\r\n\r\na\nb\r\n");
  ASSERT_EQ(lines.size(), 3u);
  EXPECT_EQ(lines[0], ToBig5("中"));
  EXPECT_TRUE(lines[1].empty());
  EXPECT_EQ(TGxANSI::BytesToText(lines[2]), "a\nb");
  EXPECT_EQ(TGxANSI::LinesToText(lines), "中\r\n\r\na\nb\r\n");
  EXPECT_EQ(TGxANSI::FirstLineBytes("中\r\nb"), ToBig5("中"));
}

TEST(TGxPOS, BracketsAndTokens) {
  EXPECT_EQ(TGxPOS::FindMatchingClose("x[功[b]c]d", "[", "]", 2), 11);
  EXPECT_FALSE(TGxPOS::FindMatchingClose("x[a[b]", "[", "]", 2));
  const auto parts = TGxPOS::SplitAtToken("ab::cd::e", "::", 2);
  ASSERT_TRUE(parts);
  EXPECT_EQ(parts->before, "b");
  EXPECT_EQ(parts->after, "cd::e");
  EXPECT_EQ(parts->position, 3);
  EXPECT_FALSE(TGxPOS::SplitAtToken("ab", "b", 3));
}

TEST(TGxSLU, LoadList) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("l.txt", ToBig5("乙\r\n \r\n一\r\n\r\n一\r\n")));
  const auto list = TGxSLU::LoadList("l.txt", true, true);
  ASSERT_TRUE(list);
  EXPECT_EQ(list->Text(), "一\r\n乙\r\n");
  EXPECT_FALSE(TGxSLU::LoadList("missing"));
  EXPECT_TRUE(TGxSLU::LoadList("missing", false, false, true));
}

TEST(ToSplitList, SeparatorsInAnyLetterCase) {
  const struct {
    const char *text, *separator;
    bool sorted;
    const char* lines;
  } cases[] = {{"b,a,,c,", ",", false, "b\r\na\r\n\r\nc\r\n"},
               {"bANDaandc", "And", true, "a\r\nb\r\nc\r\n"},
               {"a,b", "", false, "a,b\r\n"},
               {"", ",", false, ""}};
  for (const auto& c : cases) EXPECT_EQ(ToSplitList(c.text, c.separator, c.sorted).Text(), c.lines) << c.text;
}

TEST(TGxNAN, OnlyTheMarkerIsMissing) {
  const TArrayOfSingle gap{1, kNoValue, 3}, other{1, std::bit_cast<float>(0x7FC00000), 1.5f};
  EXPECT_TRUE(TGxNAN::IsNaNAt(gap, 1));
  EXPECT_FALSE(TGxNAN::IsNaNAt(other, 1)) << "any other NaN";
  EXPECT_TRUE(TGxNAN::IsNaNAt(gap, -1));
  EXPECT_TRUE(TGxNAN::IsNaNAt(gap, 3));
  EXPECT_TRUE(TGxNAN::AnyNaNAt(TArraysOfSingle{}, 0));
  EXPECT_FALSE(TGxNAN::ColumnIsNaN({gap, other}, 2));
  EXPECT_TRUE(TGxNAN::AnyNaNAtColumn(1, {other, gap}));
  EXPECT_TRUE(TGxNAN::AnyIsNaN(1.0f, -1));
  EXPECT_FALSE(TGxNAN::AnyIsNaN(1.0f, other[1]));
  EXPECT_TRUE(TGxVI::InRangeAll({gap, other}, 2));
  EXPECT_FALSE(TGxVI::InRangeAll({gap, {other.data(), 2}}, 2));

  float a = 0, b = 0;
  a = kNoValue, b = 2;
  TGxSWAP::SwapSingle(a, b);
  EXPECT_EQ(a, 2);
  EXPECT_FALSE(HasValue(b));
}

TEST(TGxCIS, MembersAreBits) {
  constexpr TGxCIS::Set set = TGxCIS::SetOf("12\xFF");
  EXPECT_TRUE(TGxCIS::InCharSet('2', set) && TGxCIS::InSet(255, set));
  EXPECT_FALSE(TGxCIS::InCharSet('3', set));
  EXPECT_EQ(set[6], 6);
}

TEST(TGxVAR, NumbersKeepTheirBits) {
  const TArrayOfSingle series{1.5f, kNoValue, -2};
  const Bytes variant = TGxVAR::SinglesToVariant(series);
  EXPECT_EQ(variant.size(), 12u);
  const TArrayOfSingle back = TGxVAR::VariantToSingles(variant);
  ASSERT_EQ(back.size(), 3u);
  EXPECT_FALSE(HasValue(back[1]));
  EXPECT_EQ(back[2], -2);
  EXPECT_EQ(TGxVAR::VariantToIntegers({1, 0, 0, 0, 2, 0, 0, 0, 9, 9}), (TArrayOfInteger{1, 2}));
  EXPECT_EQ(TGxVAR::VariantToString(TGxVAR::TextToVariant("中")), "中");
}

TEST(TGxSortTypeOP, ColumnsAndDirectionsComeBack) {
  EXPECT_EQ(TGxSortTypeOP::EncodeSortType(5, true), 0x1000005);
  for (const int column : {5, 0, -1, -5, 3000})
    for (const bool descending : {false, true}) {
      const int code = TGxSortTypeOP::EncodeSortType(column, descending);
      EXPECT_EQ(TGxSortTypeOP::DecodeSortType(code), (TGxSortTypeOP::SortType{column, descending})) << column;
    }
  EXPECT_EQ(TGxSortTypeOP::EncodeSortType(-999, true), -999);
}

TEST(Services, OptionProductsAreReadOnceAtTheStart) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("OPTINFO.TXT", ToBig5("TXO=1,臺指 選擇權\r\nAAO=0,甲\r\nBBO=256\r\nCCO=100\r\n")));
  CreateServices();
  const struct {
    const char* product;
    int divisor;
    const char* name;
  } cases[] = {{"TXO", 1, "臺指 選擇權"}, {"CCO", 100, ""}, {"AAO", 10, "甲"}, {"BBO", 10, ""}, {"ZZO", 10, ""}};
  for (const auto& c : cases) {
    EXPECT_EQ(OptionInfoOf(c.product).divisor, c.divisor) << c.product;
    EXPECT_EQ(OptionInfoOf(c.product).name, c.name) << c.product;
  }
  FreeServices();
}
