#include "indicators/catalogue/TGxKOVAU.h"

#include <gtest/gtest.h>

#include "indicators/catalogue/ToChartTypeMgr.h"

TEST(TGxKOVAU, HighestAndLowest) {
  const float _ = kNoValue;
  const TArraysOfSingle series = {{1, 5, 2, 5, _}, {}, {0, -3, 0, 0, 9}, {_, _}};
  const int all[] = {0, 1, 2, 3, 7, -1}, second[] = {2}, missing[] = {3};
  const struct {
    const char* what;
    std::span<const int> selected;
    bool zeros;
    int from, to;
    float high;
    int high_at;
    float low;
    int low_at;
  } cases[] = {
      {"equal ones: the higher index", all, true, 0, 3, 5, 3, -3, 1},
      {"a window beyond the series", all, true, -5, 99, 9, 4, -3, 1},
      {"zeros do not count", second, false, 0, 3, -3, 1, -3, 1},
      {"no value", missing, true, 0, 1, _, -1, _, -1},
  };
  for (const auto& c : cases) {
    float value = 0;
    int position = 0;
    EXPECT_EQ(TGxKOVAU::HighestOf(series, c.zeros, value, position, c.to, c.from, c.selected), c.high_at >= 0)
        << c.what;
    EXPECT_EQ(std::bit_cast<std::uint32_t>(value), std::bit_cast<std::uint32_t>(c.high)) << c.what;
    EXPECT_EQ(position, c.high_at) << c.what;
    TGxKOVAU::LowestOf(series, c.zeros, value, position, c.to, c.from, c.selected);
    EXPECT_EQ(std::bit_cast<std::uint32_t>(value), std::bit_cast<std::uint32_t>(c.low)) << c.what;
    EXPECT_EQ(position, c.low_at) << c.what;
  }
}

TEST(TGxKOVAU, ArrowsAreMeasuredAtTheirPrices) {
  TArraysOfSingle series(32);
  series[9] = {1};
  series[17] = {50};
  series[18] = {60};
  TrDispInfo record{};
  record.IdxChartTypes[9] = GT_ARROW + 10;
  float low = 0, high = 0;
  int position = 0;
  TGxKOVAU::HighLowOfSlot(record, series, true, low, high, position, 0, 0, 9);
  EXPECT_EQ(low, 50);
  EXPECT_EQ(high, 60);
}

TEST(TGxKOVAU, PadValueRange) {
  TrDispInfo record{};
  record.MainChartType = GT_KLINE;
  record.WorldTop = record.WorldBottom = 1;
  const struct {
    const char* what;
    const TrDispInfo* record;
    bool log;
    int margin;
    float high, low, top, bottom;
    bool some;
  } cases[] = {
      {"linear", nullptr, true, 10, 110, 100, 110.5263F, 99.4737F, true},
      {"logarithmic: the same share of both", &record, true, 100, 200, 100, 400, 50, true},
      {"no room for the margin", nullptr, false, 200, 110, 100, 110, 100, true},
      {"flat", nullptr, false, 10, 5, 5, 5, 5, false},
  };
  for (const auto& c : cases) {
    float high = c.high, low = c.low;
    EXPECT_EQ(TGxKOVAU::PadValueRange(c.record, 200, c.log, high, low, c.margin), c.some) << c.what;
    EXPECT_NEAR(high, c.top, 0.001) << c.what;
    EXPECT_NEAR(low, c.bottom, 0.001) << c.what;
  }
}
