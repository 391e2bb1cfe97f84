// The general utilities that compare, scan and look up.
#include "foundation/values/utility_series.h"

#include <gtest/gtest.h>

#include <algorithm>

#include "foundation/files/numbered_files.h"
#include "foundation/market/indicator_ids.h"
#include "foundation/time/period_names.h"
#include "foundation/values/utility_compare.h"

namespace {

constexpr float _ = kNoValue;
constexpr TrDateW Day(int year, int month, int day) { return TGxUnionDate::Encode(year, month, day); }

TArrayOfSingle Dates(std::initializer_list<TrDateW> days) {
  TArrayOfSingle dates;
  for (const TrDateW day : days) dates.push_back(AsElement(TGxDTU::PackDateTime(day, 0)));
  return dates;
}

}  // namespace

TEST(TGxU, TestCondition) {
  const struct {
    int operation, alias;
    float current, previous;
    bool result;
  } cases[] = {{0, 77, 6, 9, true},   {1, -1, 4, 9, true},    {2, -3, 5, 9, true},   {3, -5, 5, 9, true},
               {4, -4, 5, 9, true},   {5, -6, 5, 9, false},   {10, -12, 6, 5, true}, {10, -12, 6, 5.1f, false},
               {11, -11, 4, 5, true}, {11, -11, 4, 4, false}, {12, -13, 5, 4, true}, {12, -13, 5, 5, false},
               {13, -15, 5, 4, true}, {13, -15, 5, 5, false}, {14, -14, 5, 6, true}, {14, -14, 5, 5, false},
               {15, -16, 6, 5, true}, {15, -16, 6, 6, false}, {1, -1, _, 9, false},  {10, -12, 6, _, false},
               {1, -1, 4, _, true}};
  for (const auto& c : cases) {
    EXPECT_EQ(TGxU::TestCondition(c.operation, 5, c.current, c.previous), c.result) << c.operation;
    EXPECT_EQ(TGxU::TestCondition(c.alias, 5, c.current, c.previous), c.result) << c.alias;
  }
}

TEST(TGxU, CompareState) {
  const struct {
    const char* what;
    float value, reference, up, down;
    int state;
  } cases[] = {{"limit up", 11, 10, 11, 9, 0},
               {"limit down", 9, 10, 11, 9, 1},
               {"up", 10.5f, 10, 11, 9, 2},
               {"down", 9.5f, 10, 11, 9, 3},
               {"flat", 10.00005f, 10, 11, 9, 4},
               {"no trade", 0, 10, 11, 9, 5},
               {"no reference", 10, _, 11, 9, 5},
               {"one limit is missing", 11, 10, 11, _, 2},
               {"no limits on this day", 11, 10, 0, 0, 2}};
  for (const auto& c : cases) EXPECT_EQ(TGxU::CompareState(c.value, c.reference, c.up, c.down), c.state) << c.what;
}

TEST(TGxU, CompareFloat) {
  EXPECT_EQ(TGxU::CompareFloat(100.009f, 100), 1);
  EXPECT_EQ(TGxU::CompareFloat(100.0004f, 100), 0);
  EXPECT_EQ(TGxU::CompareFloat(0.00005f, 0), 0);
  EXPECT_EQ(TGxU::CompareFloat(99.9f, 100), -1);
}

TEST(TGxU, PeriodChanged) {
  const struct {
    const char* what;
    TrDateW a, b;
    bool week, month;
  } cases[] = {{"Sunday and Monday", Day(113, 7, 14), Day(113, 7, 15), true, false},
               {"over New Year", Day(113, 12, 31), Day(114, 1, 2), false, true},
               {"the same week number a year later", Day(112, 7, 17), Day(113, 7, 15), true, true}};
  for (const auto& c : cases) {
    EXPECT_EQ(TGxU::PeriodChanged(1, c.a, c.b), c.week) << c.what;
    EXPECT_EQ(TGxU::PeriodChanged(2, c.a, c.b), c.month) << c.what;
    EXPECT_FALSE(TGxU::PeriodChanged(0, c.a, c.b));
  }
}

TEST(TGxU, ColorOfChange) {
  EXPECT_EQ(TGxU::ColorOfChange(1), 0x0000FFu);
  EXPECT_EQ(TGxU::ColorOfChange(-1), 0xFFFF00u);
  EXPECT_EQ(TGxU::ColorOfChange(0), 0x00FF00u);
  EXPECT_EQ(TGxU::ColorOfChange(_), 0xFFFFFFu);
}

TEST(TGxU, DecayAndMargins) {
  EXPECT_EQ(TGxU::PeriodsForDecay(14, 1, 100), 156);  // (13 / 14) ^ 155 * 100 is above a thousandth, ^ 156 is not
  for (const auto& [n, m, x] : {std::tuple(1, 1, 100), {14, 0, 100}, {14, 1, 0}, {14, -14, 100}})
    EXPECT_EQ(TGxU::PeriodsForDecay(n, m, x), 1);

  float max = 20, min = 10;
  EXPECT_TRUE(TGxU::AddRangeMargins(max, min, 0.5, 0.2));
  EXPECT_EQ(max, 30);
  EXPECT_EQ(min, 7.5f);
  EXPECT_FALSE(TGxU::AddRangeMargins(max, min, 1, 0));
  EXPECT_EQ(max, 30);
}

TEST(TGxU, YtdToQuarterly) {
  const TrDateW march = Day(113, 3, 0), june = Day(113, 6, 0), september = Day(113, 9, 0), last_year = Day(112, 12, 0);
  const struct {
    const char* what;
    TArrayOfSingle dates, values, out;
  } cases[] = {{"a year", Dates({march, june, september}), {10, 25, 45}, {10, 15, 20}},
               {"the first is unknown", Dates({june, september}), {25, 45}, {_, 20}},
               {"one is missing within", Dates({march, september}), {10, 45}, {10, _}},
               {"nothing to take off from this year", Dates({last_year, june}), {80, 25}, {_, _}}};
  const auto same = [](const TArrayOfSingle& x, const TArrayOfSingle& y) {
    return std::ranges::equal(x, y, {}, AsDateTime, AsDateTime);  // their bits
  };
  for (auto [what, dates, values, out] : cases) {
    EXPECT_TRUE(same(TGxU::YtdToQuarterly(false, dates, values), out)) << what;
    for (auto* series : {&dates, &values, &out}) std::ranges::reverse(*series);
    EXPECT_TRUE(same(TGxU::YtdToQuarterly(true, dates, values), out)) << what << ", newest first";
  }
  const auto gap = TGxU::YtdToQuarterly(false, Dates({march, june, september}), {10, _, 45});
  EXPECT_FALSE(HasValue(gap[1]) || HasValue(gap[2]));
}

TEST(TGxU, LastValues) {
  const TArrayOfSingle a{1, 2, _}, b{1, _, _}, none{_, _, _};
  EXPECT_EQ(TGxU::FindLastValue(a, 10, 3), 11);
  EXPECT_EQ(TGxU::FindLastValue(a, 10, 99), 11);
  EXPECT_EQ(TGxU::FindLastValue(a, -2, 3), -1) << "its index lies before 0";
  EXPECT_EQ(TGxU::LastCommonValueIndex({a, none, b}, 10, 3), 10);
  EXPECT_EQ(TGxU::LastCommonValueIndex({none}, 10, 3), -1);
}

TEST(TGxU, MinMaxOfArrays) {
  const TArrayOfSingle a{9, 0, 3, _, 5}, b{8, 7};
  const struct {
    const char* what;
    bool zeros;
    int start, end;
    float max, min;
  } cases[] = {{"to the end of each", true, 1, 0, 7, 0},
               {"without zeros", false, 1, 0, 7, 3},
               {"an end beyond a series is its own end", false, 1, 4, 7, 3},
               {"a short series gives its last value", false, 2, 0, 7, 3}};
  for (const auto& c : cases) {
    const auto range = TGxU::MinMaxOfArrays({a, b}, c.zeros, c.start, c.end);
    ASSERT_TRUE(range) << c.what;
    EXPECT_EQ(range->max, c.max) << c.what;
    EXPECT_EQ(range->min, c.min) << c.what;
  }
  EXPECT_FALSE(TGxU::MinMaxOfArrays({a}, true, 4, 4)) << "one value is no range";
}

TEST(TGxU, RecentHighsAndLows) {
  const TArrayOfSingle values{9, 5, _, 7};
  EXPECT_TRUE(TGxU::IsAboveRecentHigh(values, 3, 8));
  EXPECT_FALSE(TGxU::IsAboveRecentHigh(values, 0, 9));
  EXPECT_TRUE(TGxU::IsBelowRecentLow(values, 3, 4));
  EXPECT_FALSE(TGxU::IsBelowRecentLow(values, 3, 6));
  EXPECT_FALSE(TGxU::IsAboveRecentHigh(values, 3, _));
}

TEST(TGxU, BuiltInTables) {
  const std::pair<int, const char*> pictures[] = {
      {0, "KOVAMAIN.BMP"},     {7, "F0100000.BMP"},   {18, "F0100011.BMP"},    {19, ""},  {274, "K_TYPE_64.BMP"},
      {1286, "WINVOR-F8.JPG"}, {1312, "SCRTYPE.JPG"}, {1536, "K_TYPE_10.JPG"}, {1300, ""}};
  for (const auto& [code, name] : pictures) EXPECT_EQ(TGxU::PictureFileName(code), name) << code;
  EXPECT_EQ(TGxU::SystemTextFileName(4112), "FCCODEK.TAB");
  EXPECT_EQ(TGxU::SystemTextFileName(4100), "");

  EXPECT_EQ(TGxU::PeriodName(1, 4), "10分線");
  EXPECT_EQ(TGxU::PeriodName(0, 11), "１");
  EXPECT_EQ(TGxU::PeriodName(2, -1), "任意");
  EXPECT_EQ(
      TGxU::PeriodName(2, 14) + TGxU::PeriodName(3, 0) + TGxU::PeriodName(0, -2) + TGxU::PeriodName(0, 0x7FFFFFFF), "");
  EXPECT_EQ(TGxU::MinutesOfPeriod(5, 0xE2F10006), 30);

  EXPECT_EQ(TGxU::DefaultIndicatorParams(1, 258), (TArrayOfInteger{10}));
  EXPECT_EQ(TGxU::DefaultIndicatorParams(0, 550), (TArrayOfInteger{5, 0, 0}));
  EXPECT_EQ(TGxU::DefaultIndicatorParams(0, 69689), (TArrayOfInteger{26}));
  EXPECT_TRUE(TGxU::DefaultIndicatorParams(2, 529).empty());
  EXPECT_TRUE(TGxU::DefaultIndicatorParams(0, 1).empty());

  const std::pair<int, int> styles[] = {{32, 32}, {85, 33}, {95, 43}, {33, 44}, {84, 95}, {100, 96}, {96, -1}};
  for (const auto& [style, place] : styles) EXPECT_EQ(TGxU::StyleOrderIndex(style), place) << style;
  EXPECT_EQ(TGxU::MarkSizeOf(17), 47);
  EXPECT_EQ(TGxU::MarkSizeOf(18), 5);
}

TEST(TGxU, IdsAndCodes) {
  const struct {
    int id;
    bool map, known;
    int after;
  } fields[] = {{75009, false, true, 75009}, {4, true, true, 106500}, {4, false, false, 4}, {7, true, false, 7}};
  for (const auto& c : fields) {
    int id = c.id;
    EXPECT_EQ(TGxU::NormalizeQuoteFieldId(id, c.map), c.known) << c.id;
    EXPECT_EQ(id, c.after);
  }
  EXPECT_TRUE(TGxU::IsShownIdxId(102441) && !TGxU::IsShownIdxId(102442));
  EXPECT_TRUE(TGxU::IsCustomIdxId(0x1B0FF) && !TGxU::IsCustomIdxId(0x1B100));

  EXPECT_EQ(TGxU::FormulaIdOrDefault("7", "[1048561,0]"), "7");
  EXPECT_EQ(TGxU::FormulaIdOrDefault("7", "[4,0]"), "999999");
  std::string id = "7";
  TGxU::FormulaIdOfCode("4", id);
  EXPECT_EQ(id, "7");
  TGxU::FormulaIdOfCode("[4,0]", id);
  EXPECT_EQ(id, "999999");
  EXPECT_TRUE(TGxU::IsSimpleCode("[4,-1,X]", '4'));
}
