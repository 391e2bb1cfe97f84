#include "foundation/market/TGxSTKPRC.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "foundation/text/Text.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

using namespace TGxSTKPRC;

TEST(TGxSTKPRC, EveryPriceOnTheGridStaysWhereItIs) {
  for (int i = 1; i <= 4400; ++i) {
    const float price = TickIndexToPrice(i);
    for (const int mode : {-1, 0, 1}) ASSERT_EQ(RoundToTick(mode, price), price) << "mode " << mode;
    ASSERT_EQ(UpperLimit(0, price), price);
    ASSERT_EQ(LowerLimit(0, price), price);
    ASSERT_EQ(RoundWithTicks(price).price, price);
    ASSERT_EQ(PriceToTickIndex(0, price), i) << price;
    ASSERT_EQ(PriceToTickIndex(1, price), i + 1) << price;
    ASSERT_EQ(PriceToTickIndex(2, price), i) << price;
    ASSERT_EQ(PriceToTickIndex(0, -price), -i) << price;
  }
}

TEST(TGxSTKPRC, PricesOffTheGrid) {
  const struct {
    float price, down, nearest, up;
  } cases[] = {{10.02f, 10, 10, 10.05f},   {10.03f, 10, 10.05f, 10.05f},  {49.97f, 49.95f, 49.95f, 50},
               {50.05f, 50, 50.1f, 50.1f}, {100.3f, 100, 100.5f, 100.5f}, {1002.4f, 1000, 1000, 1005},
               {100000, 0, 0, 0}};
  for (const auto& c : cases) {
    EXPECT_EQ(RoundToTick(-1, c.price), c.down) << c.price;
    EXPECT_EQ(RoundToTick(0, c.price), c.nearest) << c.price;
    EXPECT_EQ(RoundToTick(1, c.price), c.up) << c.price;
  }
  EXPECT_FLOAT_EQ(ScaledPrice(0.1, 37.15f), 40.85f);
  EXPECT_EQ(SnapToTickGrid(10.03f), 10.05f);
  EXPECT_EQ(SnapToTickGrid(50.05f), 50.1f);
  EXPECT_EQ(PriceToTickIndex(1, 0), 0) << "no price has no next one";
  for (const float none : {RoundToTick(1, kNoValue), ScaledPrice(0.1, kNoValue), RoundWithTicks(kNoValue).price})
    EXPECT_FALSE(HasValue(none));
}

TEST(TGxSTKPRC, NoLimitPriceGoesBeyondTheLimit) {
  const struct {
    float reference, upper, lower;
  } cases[] = {{94.09f, 103, 84.7f},  // 103.499 is a hair below the tick of 103.5
               {37.15f, 40.85f, 33.45f},
               {100, 110, 90},
               {909.09f, 999, 819},
               {580, 638, 522}};
  for (const auto& c : cases) {
    EXPECT_EQ(UpperLimit(0.1, c.reference), c.upper) << c.reference;
    EXPECT_EQ(LowerLimit(0.1f, c.reference), c.lower) << c.reference;
  }
  EXPECT_FALSE(HasValue(UpperLimit(0.1, kNoValue)));
}

TEST(TGxSTKPRC, AFundHasTicksOfItsOwn) {
  EXPECT_FLOAT_EQ(UpperLimit(0.1, 120.7f), 132.5f);
  EXPECT_FLOAT_EQ(UpperLimit(0.1, 120.7f, Grid::kBeneficiaries), 132.75f);
  EXPECT_FLOAT_EQ(LowerLimit(0.1, 120.7f, Grid::kBeneficiaries), 108.65f);
}

TEST(TGxSTKPRC, StepsGoUpAndDownTheGrid) {
  const struct {
    float from;
    int ticks;
    float to;
    Grid grid = Grid::kStocks;
  } cases[] = {{99.9f, 2, 100.5f},
               {100, -1, 99.9f},
               {1000, -1, 999},
               {49.9f, 3, 50.1f},
               {10.02f, 1, 10.05f},
               {0.02f, -5, 0},
               {0, 1, 0.01f},
               {161.45f, 1, 161.5f, Grid::kBeneficiaries},
               {50, -1, 49.99f, Grid::kBeneficiaries},
               {9.95f, 2, 10.1f, Grid::kWarrants},
               {150, -1, 149.95f, Grid::kBonds},
               {321542, 1, 321542},
               {-1.234f, 1, -1.234f},
               {99.56f, 0, 99.6f}};
  for (const auto& c : cases) EXPECT_FLOAT_EQ(StepPrice(c.ticks, c.from, c.grid), c.to) << c.from;
  EXPECT_FALSE(HasValue(StepPrice(1, kNoValue)));
}

TEST(TGxSTKPRC, TicksAtTheEdgeOfABand) {
  EXPECT_EQ(GetTick(false, 10), 0.05);
  EXPECT_EQ(GetTick(true, 10), 0.01);
  EXPECT_EQ(GetTick(false, 99999), 0);
  EXPECT_EQ(GetTick(true, 0), 0);
  EXPECT_EQ(BandStart(99.9f), 50);
  const Rounded edge = RoundWithTicks(50.04f);
  EXPECT_EQ(edge.price, 50);
  EXPECT_EQ(edge.tick_up, 0.1f);
  EXPECT_EQ(edge.tick_down, 0.05f);
  const float starts[] = {0, 10, 50, 100, 500, 1000};
  const int bases[] = {0, 1000, 1800, 2300, 3100, 3600};
  for (int k = 0; k < 6; ++k) {
    EXPECT_EQ(TickCountBelow(starts[k]), bases[k]);
    EXPECT_EQ(TickBaseOf(starts[k]), bases[k]);
  }
}

TEST(TGxSTKPRC, PackedPrices) {
  EXPECT_FLOAT_EQ(DecodeCompactPrice(0x4001), 163.85f);
  EXPECT_FLOAT_EQ(DecodeCompactPrice(1234), 12.34f);
  EXPECT_FLOAT_EQ(DecodeCompactPrice(0x8001), 983);
  EXPECT_FLOAT_EQ(DecodeCompactPrice(0xC002), 2613);
  EXPECT_FLOAT_EQ(DecodeScaledPrice(0x0005), 0.5f);
  EXPECT_EQ(DecodeScaledPrice(0x2005), 5);
  EXPECT_EQ(DecodeScaledPrice(0xC005), 50);  // bit 15 does not count
  EXPECT_EQ(DecodeScaledPrice(0x6005), 5000);
}

TEST(TGxSTKPRC, RulesComeFromTheFileOfThisVersion) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("DWINFO.TXT", ToBig5("20240717\r\nCeilFloorScale=0.07\r\nDWBasePrc_0_0=0\r\n"
                                               "DWBasePrc_0_1=100\r\nDWPrcTick_0_0=0.1\r\n")));
  Create();
  EXPECT_EQ(LimitScale(), 0.07f);
  EXPECT_EQ(GetTick(false, 20), 0.1);
  EXPECT_EQ(GetTick(false, 200), 0);

  ASSERT_TRUE(Files::Save("DWINFO.TXT", ToBig5("20230101\r\nCeilFloorScale=0.07\r\n")));
  Create();
  EXPECT_EQ(LimitScale(), 0.1f);
  EXPECT_EQ(GetTick(false, 20), 0.05);
  const StringList written = LinesOf("DWINFO.TXT");
  EXPECT_EQ(written[0], "20240717");
  EXPECT_EQ(written.Value("DWPrcTick_3_2"), "5");
}
