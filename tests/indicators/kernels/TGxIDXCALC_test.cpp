#include "indicators/kernels/TGxIDXCALC.h"

#include <gtest/gtest.h>

#include <bit>
#include <cmath>
#include <stdexcept>

#include "foundation/time/TGxDTU.h"
#include "indicators/kernels/kernels.h"
#include "indicators/series_checks.h"

namespace {

constexpr float _ = kNoValue;

float Day(int year, int month, int day, int time = 0) {
  return std::bit_cast<float>(TGxDTU::PackDateTime(TGxUnionDate::Encode(year, month, day), time));
}

struct Example {
  const char* what;
  int code;
  TArraysOfSingle in;
  std::vector<float> par;
  TArrayOfSingle out;
  int warm = 0;
};

void Check(std::span<const Example> examples) {
  for (const Example& e : examples)
    EXPECT_TRUE(Near(TGxIDXCALC::RunKernel({e.code, e.in, e.par, e.warm}), e.out)) << e.what;
}

}  // namespace

// Values worked out by hand from the definitions.
TEST(TGxIDXCALC, ClassicIndicators) {
  const Example examples[] = {
      {"momentum: no base above 0, no value", 0x21B, {{10, 11, 0, 12, _, 13}}, {1}, {_, 10, _, _, _, _}},
      {"relative strength, newest first", 0x200, {{10, 11, 10, 12}}, {2}, {200.0f / 3, 50, _, _}},
      {"relative strength of a flat price", 0x200, {{5, 5, 5, 5}}, {2}, {50, 50, _, _}},
      {"relative strength of one bar", 0x200, {{10, 11, 10, 12}}, {1}, {}},
      {"bias", 0x215, {{1, 3, 5}}, {2}, {1, 1, _}},
      {"a period is rounded to the even number", 0x215, {{1, 3, 5}}, {2.5f}, {1, 1, _}},
      {"bias ratio", 0x217, {{1, 3, 5}}, {2}, {25, 50, _}},
      {"bull and bear: absent averages are left out", 0x228, {{}, {1, 2, _}, {3, _, _}}, {}, {2, 2, _}},
      {"bull and bear without an average", 0x228, {{}, {}}, {}, {}},
      {"RBV: the newest bar weighs most", 0x221, {{11, 10}, {12, 12}, {8, 9}, {9, 11}}, {2}, {-4.0f / 3, _}},
      {"strength against a shorter index", 0x22E, {{10, 20, 30}, {5, 0}}, {}, {200, _, _}},
      {"VR: flat volume counts half to each side",
       0x231,
       {{1, -1, 0, 2}, {100, 50, 20, 10}},
       {2},
       {200, 100.0f / 6, _, _}},
      {"VR without a fall", 0x231, {{1, 1, 1}, {5, 5, 5}}, {1}, {_, _, _}},
      {"VR: a bar without a change is no volume", 0x231, {{1, _, -1, 1}, {6, 9, 3, 1}}, {3}, {200, _, _, _}},
      {"energy tide: one missing bar", 0x239, {{10, 10, 10}, {11, _, 9}, {10, 10, 10}}, {1}, {1000, _, -1000}},
      {"driving index", 0x23B, {{1, -1, 2, 0}, {10, 10, 10, 10}}, {2}, {0, 100.0f / 3}, 2},
      {"driving index of a still market", 0x23B, {{0, 0, 0.1f, 1}, {9, 9, 7, 5}}, {2}, {50, 100}, 2},
      {"driving index of one bar", 0x23B, {{1}, {10}}, {2}, {50}},
      {"inner and outer volume", 0x23D, {{5, -5, _, 3}}, {2}, {50, 0, 100, _}},
      {"AR", 0x202, {{10, 10, 10, 10}, {12, 11, 10, 13}, {9, 8, 10, 9}}, {2}, {_, _, 50, 300}},
      {"BR without a fall", 0x204, {{9, 9, 9}, {12, 11, 10}, {9, 9, 9}}, {2}, {_, _, 50}},
      {"turnover share: days matched",
       0x22F,
       {{Day(113, 5, 9), Day(113, 5, 8), Day(113, 5, 7)}, {2, 4, 5}, {Day(113, 5, 9), Day(113, 5, 7)}, {8000, 1000}},
       {},
       {4, _, 0.2f}},
      {"turnover share: a day between two takes the later one",
       0x22F,
       {{Day(113, 5, 8)}, {2}, {Day(113, 5, 9), Day(113, 5, 7)}, {8000, 1000}},
       {},
       {4}},
  };
  Check(examples);
}

TEST(TGxIDXCALC, BuyersAndSellers) {
  const Example examples[] = {
      {"margin cost begins with the first balance and outlives a missing day",
       0xB020,
       {{200, _, 150, 100, 0.5f}, {0, 7, 50, 100, 0}, {15, 14, 13, 10, 9}},
       {},
       {11, _, 11, 10, _}},
      {"popularity", 0x5006, {{-1, _, 2, 0, _}}, {2}, {50, 0, 0, 50, _}},
      {"long cost: days of less than 2 only weigh",
       0x800E,
       {{10, 10}, {12, 12}, {8, 8}, {10, 0.5f}, {20, 0}},
       {},
       {90 / 10.45f, 0}},
      {"short cost: the other side", 0x800F, {{10, 10}, {12, 12}, {8, 8}, {10, 0.5f}, {20, 0}}, {}, {11, 0}},
      {"holdings", 0x1004, {{3, _, 2}}, {}, {5, 2, 2}},
  };
  Check(examples);
}

TEST(TGxIDXCALC, AddOnIndicators) {
  const TArrayOfSingle close = {99, 101, 103, 98}, line = {100, 100, 100, 100};
  const Example examples[] = {
      {"returns of a system: held, then turned with costs", 0x11007, {close, line}, {}, {-1.9f, 2, 0, _}},
      {"its turning points", 0x11008, {close, line}, {}, {-1, 0, _, _}},
      {"distance to the line of the bar before", 0x11009, {{5, 12, 8}, {10, 10, 10}}, {1}, {-100, 100, _}},
      {"levels between high and low", 0x1100B, {{10, 12}, {5, 2}}, {2}, {10, 9}},
      {"share of the rises in a still market", 0x1100F, {{5, 5, 5}, {5, 5, 5}}, {2}, {50, 50, 50}},
      {"a straight line goes on", 0x11020, {{1, 2, 3, 4, 5}}, {3}, {_, _, _, 5, 6}},
      {"one bar makes no line", 0x11020, {{1, 2, 3, 4, 5}}, {1}, {}},
      {"fit of a rising line", 0x11026, {{1, 2, 3, 4, 5}}, {3}, {1, 1, 0, 0, 0}},
      {"fit of an even line", 0x11026, {{33.3f, 33.3f, 33.3f, 33.3f}}, {2}, {-1, -1, 0, 0}},
      {"a second smoothing needs its period", 0x1102C, {{1, 2, 3, 2, 3, 4, 3}}, {2, 0}, {}},
      {"the range is stretched down to a high before", 0x19000, {{10, 8}, {9, 7}, {10, 8}}, {1}, {9, _}},
      {"and its lower line", 0x19003, {{10, 8}, {9, 7}, {10, 8}}, {1}, {7, _}},
      {"state of the four lines", 0x19005, {{10, 11}, {9, 10}, {10, 11}}, {1}, {5, _}},
      {"average price of a missing bar", 0x1900B, {{3, _}, {3, 3}, {6, 3}}, {}, {4, _}},
      {"a band over nothing", 0x19008, {{1, 2, 3, 4}}, {1}, {}},
      {"security against index, days matched",
       0x19013,
       {{Day(113, 5, 7), Day(113, 5, 8), Day(113, 5, 9)}, {10, 11, 12}, {Day(113, 5, 7), Day(113, 5, 9)}, {5, 4}},
       {},
       {3, 0, 2}},
      {"security against index, minutes of one day",
       0x19013,
       {{Day(113, 5, 7, 1), Day(113, 5, 7, 3)},
        {10, 12},
        {Day(113, 5, 7, 1), Day(113, 5, 7, 2), Day(113, 5, 7, 3)},
        {5, 9, 4}},
       {},
       {3, 2}},
      {"both rise 0, both fall 1, else 2", 0x19049, {{1, 2, 1, 2}, {1, 2, 1, 0}}, {}, {_, 0, 1, 2}},
      {"a missing bar does not bend a straight line",
       0x19042,
       {{9, 8, 7, _, 5, 4, 3, 2, 1}},
       {3, 1, 2},
       {10, 9, 8, 6, 6, 5, 0, 0, 0}},
      {"falling mark", 0x19052, {{3, 2, 2}}, {}, {_, 1, 0}},
      {"ratio to a line of 0", 0x19060, {{1, 11, 11}, {1, 10, 0}}, {}, {_, 1000, 0.1f}},
      {"a strong rise colours any candle; a price gap any other",
       0x19061,
       {{1, 1, 1}, {1, 1, 1}, {9, 9, 13}, {9, 9, 13}, {8, 8, 12}, {8, 8, 12}, {0, 6, 0}},
       {},
       {1, 0, 0}},
  };
  Check(examples);
}

TEST(TGxIDXCALC, BuyAndSellPointsStandOnTheTurn) {
  // Close, and three lines below it; the fourth bar makes a high, the sixth a low.
  const TArrayOfSingle close = {10, _, 10, 12, 12, 7, 7}, above = {9, 9, 9, 9, 9, 9, 8}, below = {8, 8, 8, 8, 8, 8, 8};
  const TArraysOfSingle in = {close, above, below, above};
  EXPECT_TRUE(Near(TGxIDXCALC::RunKernel({0x1103D, in}), {0, -10, 0, 0, 10, 0, 0}));
}

// Whatever a price line weighs and averages, of a flat price it makes that price.
TEST(TGxIDXCALC, PriceLinesKeepAFlatPrice) {
  const TArrayOfSingle price(300, 37.5f), volume(300, 1000.0f);
  const float by_three[] = {3, 5, 8}, macd[] = {12, 26, 9};
  const TArrayOfSingle value =
      TGxIDXCALC::RunKernel({0x19033, TArraysOfSingle{price, price, price, price, volume}, by_three});
  const struct {
    std::vector<int> codes;
    TArraysOfSingle in;
    std::span<const float> par;
  } lines[] = {
      {{0x11000, 0x11001}, {price, price, price}, macd},
      {{0x11002, 0x11015, 0x1900B}, {price, price, price}, {}},
      {{0x1100A, 0x1100B, 0x1100C, 0x1100D, 0x1100E, 0x11016, 0x11020, 0x11021}, {price, price}, by_three},
      {{0x1900C, 0x1900D, 0x1900E, 0x1900F, 0x19008, 0x19009, 0x1900A, 0x19042}, {price}, by_three},
      {{0x19000, 0x19001, 0x19002, 0x19003, 0x19004, 0x19006, 0x19007}, {price, price, price}, by_three},
      {{0x19023, 0x19024, 0x19025, 0x19039}, {price, price}, by_three},
      {{0x19036, 0x19037, 0x19038}, {price, value, volume}, by_three},
  };
  for (const auto& line : lines) {
    for (int code : line.codes) {
      const TArrayOfSingle result = TGxIDXCALC::RunKernel({code, line.in, line.par});
      ASSERT_EQ(result.size(), price.size()) << std::hex << code;
      EXPECT_FLOAT_EQ(result[150], 37.5f) << std::hex << code;
    }
  }
}

TEST(TGxIDXCALC, FormulaFunctions) {
  const TArrayOfSingle condition = {0, 1, 1, 0, 1, 0}, price = {10, 10, 11, 12, 13, 14};
  const Example examples[] = {
      {"a first signal both ways buys", 0xE1049, {{0, 1, 0, 1}, {1, 0, 0, 1}}, {}, {-1, 0, 0, 1}},
      {"a shorter signal goes on with its first value", 0xE1049, {{1}, {0, 0}}, {}, {0, 1}},
      {"how often", 0xE0065, {condition, price}, {0, 1, 3, 0}, {2, 2, 1}},
      {"how often since the start", 0xE0065, {condition, price}, {0, 1, 3, 1}, {0, 1, 1}},
      {"mean return",
       0xE0065,
       {condition, price},
       {1, 1, 3, 0},
       {50 * (0.1f + 1 / 11.0f), 50 * (1 / 11.0f + 1 / 13.0f), 100 / 13.0f}},
      {"consolidation goes on after a missing bar", 0xE1033, {{10, _, 10, 12, 12}}, {2}, {1, _, 0, 1, 1}},
      {"one falling candle, two rising", 0xE1035, {{1, 1, 2, 1}, {2, 2, 1, 2}}, {1, 2}, {1, 0}, 2},
      {"fewer bars than asked for", 0xE1035, {{1, 1}, {2, 2}}, {1, 2}, {}, 5},
      {"rising beyond the tolerance", 0xE1025, {{10.0014f, 10.0004f, 10}}, {1}, {1, 0, 0}},
      {"two positive bars", 0xE1046, {{1, 1, 0, 1, _}}, {2}, {1, 0, 0, 0, 0}},
      {"not below any of two bars before", 0xE1027, {{2, 1, _, 3, 2}}, {2}, {1, 0, 0, 1, 1}},
      {"not above any of two bars before", 0xE1028, {{2, 1, _, 3, 2}}, {2}, {0, 1, 0, 0, 1}},
      {"crossing the average", 0xE1029, {{3, 1, 1}, {2, 1, 2}}, {}, {1, 0, 0}},
      {"distance of averages in percent", 0xE0060, {{100, _}, {125, 1}, {100, 1}}, {}, {25, 0}},
      {"averages together", 0xE1041, {{100}}, {}, {1, 1}, 1},
      {"signed total", 0xE0068, {{1, 0, 1}, {5, 9, 7}, {0, 1, _}, {1, 2, 3}}, {}, {10, 5, 7}},
  };
  Check(examples);
}

TEST(TGxIDXCALC, MathFunctions) {
  const struct {
    const char* what;
    int code;
    std::vector<float> values;
    float result;
  } cases[] = {
      {"nothing given", 0xE0009, {}, _},
      {"a missing value", 0xE001B, {_}, _},
      {"square root of a negative number is the number", 0xE000F, {-4}, -4},
      {"cosecant of 0 does not exist", 0xE000D, {0}, _},
      {"logarithm of a negative number", 0xE0012, {-1}, _},
      {"power", 0xE0017, {2, 10}, 1024},
      {"one value for two", 0xE0017, {2}, 2},
      {"root", 0xE0018, {8, 3}, 2},
      {"remainder takes the sign of the first", 0xE0019, {-7, 3}, -1},
      {"remainder of the lowest integer", 0xE0019, {-2147483648.0f, -1}, 0},
      {"remainder by nearly 0", 0xE0019, {7, 0.4f}, 7},
      {"ticks between prices of two bands", 0xE001C, {10.05f, 9.99f}, 2},
      {"half to even", 0xE0020, {2.5f, 0}, 2},
      {"half up", 0xE0021, {2.5f, 0}, 3},
      {"cut", 0xE0022, {2.5f, 0}, 2},
      {"cut to two decimals", 0xE0022, {-1.239f, 2}, -1.23f},
      {"arc cosine beyond 1", 0xE0033, {1.5f}, 1.5f},
      {"any other code", 0x12000, {3}, 3},
      {"always 0", 0x11044, {3}, 0},
  };
  for (const auto& c : cases) EXPECT_TRUE(Near({TGxIDXCALC::CalcMathFunction(c.code, c.values)}, {c.result})) << c.what;
}

TEST(TGxIDXCALC, BarsBetweenDates) {
  TArrayOfSingle axis;
  for (int day : {10, 9, 8, 3}) axis.push_back(Day(113, 5, day, 30));
  const TArrayOfSingle from = {1130508, 1130509, 1130101, 3, _, 1130508}, to = {1130510, 1130509, 1130510, 0.6f, 1, 0};
  // The axis ends with bars of the day, so a day of a 5-minute chart is found at its last bar.
  EXPECT_TRUE(Near(TGxIDXCALC::CalcBarsBetweenDates(3, axis, from, to), {3, 1, 4, 3, 0, 0}));
  EXPECT_TRUE(TGxIDXCALC::CalcBarsBetweenDates(0, {}, from, to).empty());
}

namespace {

template <class F>
void EachCode(F fn) {
  for (const auto& row : TGxIDXCALC::KernelRows())
    for (int code = row.first; code <= row.last; ++code) fn(code, row.series > 0 ? row.series : 4);
}

}  // namespace

TEST(TGxIDXCALC, NoInputBreaksAKernel) {
  const float periods[] = {0, -1, 1, 2, 3, 9, 60, 1e20f, -1e20f, _, std::numeric_limits<float>::infinity()};
  EachCode([&](int code, int series) {
    for (int length : {0, 1, 2, 3, 8, 130}) {
      for (int pattern = 0; pattern < kGapPatterns; ++pattern) {
        TArraysOfSingle in = PricesWithGaps(series, length, pattern);
        for (int values = 0; values < 3; ++values) {
          for (auto& x : in)
            for (float& v : x)
              if (HasValue(v)) v = values == 1 ? 0 : values == 2 ? -v : v;
          for (float a : periods) {
            for (float b : {a, 2.0f}) {
              const float par[] = {a, b, a, b};
              for (int warm : {0, 3, 200}) {
                try {
                  TGxIDXCALC::RunKernel({code, in, par, warm});
                } catch (const std::range_error&) {
                  EXPECT_TRUE(code == 0xE0005 || code == 0xE0008) << std::hex << code;  // powers may not exist
                }
              }
            }
          }
        }
        if (length > 1) in.back().pop_back();  // one series shorter than the others
        EXPECT_NO_THROW(TGxIDXCALC::RunKernel({code, in, std::array{2.0f, 2.0f, 2.0f, 2.0f}})) << std::hex << code;
      }
    }
    EXPECT_TRUE(TGxIDXCALC::RunKernel({code, {}, std::array{2.0f}}).empty()) << std::hex << code;
  });
}

TEST(TGxIDXCALC, OneMissingBarNeverEmptiesALine) {
  EachCode([](int code, int series) {
    const float par[] = {5, 8, 13, 0};
    const auto values = [&](const TArraysOfSingle& in) {
      const TArrayOfSingle line = TGxIDXCALC::RunKernel({code, in, par});
      return std::count_if(line.begin(), line.end(), HasValue);
    };
    TArraysOfSingle in = Prices(series, 400);
    const auto whole = values(in);
    for (auto& x : in) x[200] = _;
    EXPECT_GE(values(in), whole - 70) << std::hex << code;  // the longest window of these parameters
  });
}

TEST(TGxIDXCALC, SinglesStandForTheirDecimals) {
  const struct {
    int code;
    float x, decimals, result;
  } cases[] = {{0xE0022, 10.2f, 1, 10.2f},
               {0xE0022, 53.6f, 2, 53.6f},
               {0xE0022, 10.29f, 1, 10.2f},
               {0xE0021, 10.1f, 1, 10.1f},
               {0xE0021, 10.11f, 1, 10.2f}};
  for (const auto& c : cases) {
    const float values[] = {c.x, c.decimals};
    EXPECT_EQ(TGxIDXCALC::CalcMathFunction(c.code, values), c.result) << c.x;
  }
}

TEST(TGxIDXCALC, AGiantLeavesNothingBehindInASum) {
  const TArraysOfSingle in{{0, 0, 4, 3, 3e9f, 5}};
  const std::vector<float> par{2};
  TArrayOfSingle sums = TGxIDXCALC::CalcWindowFunction({0xE0003, in, par});
  sums.resize(3);
  EXPECT_EQ(sums, (TArrayOfSingle{0, 16, 25}));
}
