#include "chart/panes/world_map.h"

#include <gtest/gtest.h>

#include <cmath>
#include <limits>

#include "foundation/Series.h"

namespace {

constexpr ui::Rect kArea{1, 1, 101, 51};

TEST(WorldMap, ValuesToPixelsAndBack) {
  const float ln10 = std::log(10.0f), ln100 = std::log(100.0f);
  const struct {
    const char* what;
    float y_min, y_max;
    bool log, reversed;
    double value;
    int y;
  } cases[] = {
      {"the middle", 0, 1, false, false, 0.5, 26},
      {"larger values stand higher", 10, 20, false, false, 20, 1},
      {"reversed they stand lower", 10, 20, false, true, 20, 51},
      {"reversed, the least", 10, 20, false, true, 10, 1},
      {"logarithmic, the least", ln10, ln100, true, false, 10, 51},
      {"logarithmic, the largest", ln10, ln100, true, false, 100, 1},
      {"above the pane", 0, 1, false, false, 3, -99},
  };
  for (const auto& c : cases) {
    const WorldMap map(kArea, 0, c.y_min, 1, c.y_max);
    EXPECT_EQ(map.YToPixel(c.value, c.log, c.reversed), c.y) << c.what;
    EXPECT_NEAR(map.PixelToY(c.y, c.log, c.reversed), c.value, 1e-4) << c.what;
  }
  const WorldMap map(kArea, 0, 0, 1, 1);
  EXPECT_EQ(map.XToPixel(0.5), 51);
  EXPECT_DOUBLE_EQ(map.PixelToX(51), 0.5);
}

TEST(WorldMap, OddValuesAndRangesGiveHarmlessPixels) {
  const float inf = std::numeric_limits<float>::infinity(), huge = std::numeric_limits<float>::max();
  const WorldMap plain(kArea, 0, 0, 1, 1), equal(kArea, 0, 12, 0.00005f, 12), nothing({5, 5, 4, 3}, 0, 0, 1, 1),
      endless(kArea, -huge, -huge, huge, huge), missing(kArea, kNoValue, kNoValue, kNoValue, kNoValue);
  EXPECT_EQ(plain.YToPixel(kNoValue), 0);
  EXPECT_EQ(plain.YToPixel(kNoValue, true), 0);
  EXPECT_EQ(plain.YToPixel(0, true), plain.YToPixel(0.0001, true)) << "the logarithm has a floor";
  EXPECT_EQ(equal.XToPixel(7), kArea.left);
  EXPECT_EQ(equal.YToPixel(12), kArea.top);
  EXPECT_EQ(equal.PixelToX(50), 0);
  EXPECT_EQ(equal.PixelToY(20), -1);
  for (const WorldMap& map : {plain, equal, nothing, endless, missing})
    for (const float v : {huge, -huge, inf, -inf, kNoValue})
      for (const bool log : {false, true})
        for (const int pixel : {map.XToPixel(v), map.YToPixel(v, log), map.YToPixel(v, log, true)})
          EXPECT_LE(std::abs(pixel), 1 << 30) << "sums of two must not overflow";
}

}  // namespace
