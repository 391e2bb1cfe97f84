#include "indicators/series/TGxCALC.h"

#include <gtest/gtest.h>

#include <cmath>
#include <random>
#include <stdexcept>

#include "foundation/time/TGxDTU.h"
#include "indicators/series/series_to.h"
#include "indicators/series_checks.h"

using namespace TGxCALC;

namespace {

const float _ = kNoValue;
const Dates kDates = [] {
  Dates dates;
  for (int day = 1; day <= 6; ++day)
    dates.push_back(AsElement(TGxDTU::PackDateTime(TGxUnionDate::Encode(113, 5, day), 0)));
  return dates;
}();
constexpr float kDay1 = 1130501;

struct Case {
  const char* what;
  Series actual, expected;
};
void Check(std::initializer_list<Case> cases) {
  for (const Case& c : cases) EXPECT_TRUE(Near(c.actual, c.expected)) << c.what;
}

// What a To form puts into its result.
template <class F, class... Arguments>
Series To(F* wrapper, const Arguments&... arguments) {
  Series result{7};
  EXPECT_EQ(wrapper(result, arguments...), !result.empty());
  return result;
}

// A price that walks, with two inner gaps and a flat stretch, after a few bars without a price.
Series Walk(int length, unsigned seed = 1) {
  std::mt19937 random(seed);
  Series x(length, kNoValue);
  double price = 50;
  for (int i = 3; i < length; ++i) {
    if (i < length / 2 || i > length / 2 + 30)
      price = std::max(1.0, price + 0.05 * (static_cast<int>(random() % 41) - 20));
    x[i] = static_cast<float>(std::round(price * 100) / 100);
  }
  if (length > 40) x[length / 3] = x[length / 3 + 4] = kNoValue;
  return x;
}

}  // namespace

TEST(TGxCALC, TurnsShiftsAndTrims) {
  Check({{"reversed", ReverseSeries({1, _, 3}), {3, _, 1}},
         {"shifted by a - b", ShiftRight({1, 2}, 3, 1), {_, _, 1, 2}},
         {"not shifted", ShiftRight({1, 2}, 1, 1), {1, 2}},
         {"lag", LagSeries({1, _, 3, 4}, 1), {_, 1, _, 3}},
         {"lag beyond the series", LagSeries({1}, 2147483647), {_}}});
  const Series source{1, 2, 3, 4, 5, 6};
  const struct {
    const char* what;
    Series source;
    bool reverse;
    int drop, n;
    Series expected;
  } trims[] = {{"average, turned and cut", source, true, 1, 3, {5, 4, 3, 2, _}},
               {"nothing to blank", source, false, 0, 1, {2, 2, 2, 3, 4, 5}},
               {"blanked from the last value on", {1, 2, 3, 4, _, _}, false, 0, 3, {2, 2, 2, _, _, 5}},
               {"all dropped", source, true, 6, 0, {}}};
  for (const auto& c : trims) {
    Series result{2, 2, 2, 3, 4, 5};
    TrimSeriesWindow(result, c.source, c.reverse, c.drop, c.n);
    EXPECT_TRUE(Near(result, c.expected)) << c.what;
  }
  Series x{1, 2};
  EXPECT_TRUE(ReverseSeriesTo(x, x));
  EXPECT_TRUE(Near(x, {2, 1})) << "in place";
  EXPECT_EQ(NewNaNSeries(x, 0, -1), 0);
  EXPECT_EQ(NewNaNSeries(x, 0, 0), 1);
  EXPECT_FALSE(HasValue(x[0]));
  TArrayOfDouble d;
  NewNaNSeriesD(d, 0, 1);
  EXPECT_EQ(FirstValidIndexD(d), -1) << "the marker survives in double";
  EXPECT_EQ(FirstValidIndexD(SinglesToDoubles({_, 1})), 1);
}

TEST(TGxCALC, SingleValues) {
  EXPECT_EQ(SafeDivide(50, 0, 5), 50);
  EXPECT_EQ(SafeDivide(0, 0.000001f, 1), 0) << "the bound belongs to 0";
  EXPECT_EQ(SafeDivide(7, 2, _), 7);
  EXPECT_EQ(SafeDivide(7, 2, 5), 2.5);
  EXPECT_EQ(PositiveDifference(9, 2, 5), 3);
  EXPECT_EQ(PositiveDifference(9, 0, 5), 9);
  EXPECT_NEAR(SafeLn(0), -9.2103, 1e-4);
  EXPECT_EQ(SumOfSquares(3), 14);
  EXPECT_EQ(WrapIndex(-1, 5), 4);
  EXPECT_EQ(WrapIndex(-11, 5), 4) << "more than one round back";
  EXPECT_EQ(WrapIndex(3, 0), 3);
  EXPECT_EQ(AlignedCount(7, 100, 5), 10);
  EXPECT_EQ(AlignedCount(7, 8, 5), 8);
  EXPECT_EQ(AlignedCount(7, 8, 0), 7) << "no step";
  EXPECT_EQ(AlignedCount(0, 8, 5), 0);
  EXPECT_TRUE(AllSeriesNonEmpty({Series{1}, Series{1, 2}}));
  EXPECT_FALSE(AllSeriesNonEmpty({Series{1}, Series{}}));
  EXPECT_TRUE(AllSeriesNonEmpty({Series{1}, Series{}}, 0)) << "only the first is asked";
  EXPECT_FALSE(SameLengthSeries({Series{1}, Series{1, 2}}));
}

TEST(TGxCALC, ElementByElement) {
  Check({{"difference", FirstDifference({1, 3, _, 4}), {_, 2, _, _}},
         {"rises", UpMoves({1, 3, 2, _}), {_, 2, 0, 0}},
         {"falls", DownMoves({1, 3, 2, _}), {_, 0, 1, 0}},
         {"difference beside 0", To(FirstDifferenceNZTo, Series{0, 2, 5}, true), {0, 0, 3}},
         {"a sum of 0 repeats the ratio", NormalisedDifference({3, 1, -1}, {1, -1, 1}), {0.5, 0.5, 0.5}},
         {"but not over a gap", NormalisedDifference({3, _, -1}, {1, 1, 1}), {0.5, _, 0}},
         {"ratio", To(RatioTimesTo, Series{-1, 1}, true, 2.f, Series{2, 0}), {1, 0}},
         {"positive only", To(TimesDifferenceTo, Series{-1, 3}, true, 1.f, false, Series{2, 1}), {0, 2}},
         {"difference or 0", DifferenceOrZero({_, 3, 4, _}, {1, 1, _}), {_, 2, 0, 0}},
         {"the first two only", To(ProductOfSeriesTo, SeriesList{Series{2}, Series{3}, Series{5}}), {6}},
         {"highest of series", MaxOfSeries({Series{_, 1, _}, Series{2, _, _}}), {2, 1, _}},
         {"average of series", AverageOfSeries({Series{1, _}, Series{3, _}}), {2, 0}},
         {"sum of unequal series", SumOfSeries({Series{1}, Series{1, 2}}), {}},
         {"divided by 0", DivideByConst({1}, 0), {}},
         {"a missing divisor value", PercentOf({1, 2, _}, {0, 4, 1}), {_, 50, _}},
         {"flag 1 takes the first", To(SelectByFlagTo, Series{1, 0}, Series{10, 20}, Series{30, 40}), {10, 40}},
         {"0 is replaced", SelectNonZero({0, 2, _}, {5, _, 5}), {5, 2, _}},
         {"negated gaps stay gaps", NegativePart({-2, _, 3}), {2, 0, 0}},
         {"square root", SqrtPositive({4, 0, _}), {2, _, _}},
         {"step of an average", To(ExpAverageStepTo, Series{4}, 3, Series{2}), {3}},
         {"short step", To(ExpAverageStepShortTo, Series{4}, 5, Series{2}), {3}},
         {"two periods A", To(TwoPeriodFormulaATo, Series{1, 2}, 2, 1, Series{10, 10}), {0, 4}},
         {"two periods B", TwoPeriodFormulaB({3}, {1}, 2, 1), {7}},
         {"two periods C", TwoPeriodFormulaC({3}, {1}, {2}, 3, 1), {8}},
         {"equal periods", TwoPeriodFormulaB({3}, {1}, 2, 2), {}}});
  EXPECT_TRUE(Near(PowerSeries({2, _}, 0), {1, _})) << "a gap to the power 0 stays one";
  EXPECT_THROW(PowerSeries({-2}, 0.5), std::range_error);
}

TEST(TGxCALC, SumsAndAverages) {
  Check({{"warm-up has no value", MovingAverage({1, 2, 3, 4}, 3), {_, _, 2, 3}},
         {"it begins with the first value", MovingAverage({_, 1, 2, 3, 4}, 3), {_, _, _, 2, 3}},
         {"a gap is left out of the mean", MovingAverage({1, _, 3, 5}, 3), {_, _, 2, 4}},
         {"the newest bar of a short history", MovingAverage({_, _, 1, 3}, 3), {_, _, _, 2}},
         {"longer than the series", MovingAverage({1, 2}, 3), {}},
         {"one bar", MovingAverage({1, _}, 1), {1, _}},
         {"no period", MovingAverage({1, 2}, 0), {}},
         {"sum", MovingSum({1, 2, 3, 4}, 3), {1, 3, 6, 9}},
         {"growing average", MovingAveragePartial({2, 4, 6, 8}, 3), {2, 3, 4, 6}},
         {"weights n to 1", To(WeightedSumTo, Series{1, 2, 3}, 0, 2), {_, _, 8}},
         {"running total over a gap", CumulativeSum({_, 1, _, 2}), {_, 1, 1, 3}},
         {"exponential, on after a gap", ExpAverage({2, _, 4}, 3), {2, _, 3}},
         {"smoothed, a gap counts as 0", To(SmoothTo, Series{2, _, 4}, 1.f, 2), {2, 1, 2.5}},
         {"newest first, a gap repeats", To(SmoothRevTo, Series{4, _, 2, _}, 1.f, 2), {3, 2, 2, 0}},
         {"sum, newest first", MovingSumRev({4, 3, 2, 1, _}, 2), {7, 5, 3, 1, _}},
         {"average, newest first", MovingAverageRev({4, 3, 2, 1}, 2), {3.5, 2.5, 1.5, 1}},
         {"a missing day is no 0", MovingAverageRev({4, _, _, 1}, 2), {4, _, 1, 1}},
         {"since the third newest", SumFromNewest({1, 2, 3, 4}, 3), {6, 5, 3, _}},
         {"which is missing", SumFromNewest({1, 2, _, 4}, 3), {3, 2, _, _}},
         {"average since then", AverageFromNewest({1, 2, 3, 4}, 3), {2, 2.5, 3, _}},
         {"shorter than asked", AverageFromNewest({_, 2, _}, 10), {2, 2, _}},
         {"short averages beside 0", AverageOfShortMAs({0, 5, 5, _, 5}), {0, 0, 10.f / 3, 0, 0}},
         {"spread", To(ExpAvgSpreadRatioTo, Series{2, 4}, 1, 2), {0, -204.75}}});
  EXPECT_EQ(MovingSumD({1, 2, 3, 4}, 2).back(), 7);
  EXPECT_EQ(WeightedSumD({1, 2, 3}, 2, 0).back(), 8);
}

TEST(TGxCALC, HighsAndLows) {
  const float D = kDay1;
  Check({{"highest", Highest({1, 5, 2, 3, 4}, 3), {1, 5, 5, 5, 4}},
         {"gaps", Highest({_, 2, _, 1}, 2), {_, 2, 2, 1}},
         {"a window without a value", Highest({2, _, _, 1}, 2), {2, 2, _, 1}},
         {"lowest", Lowest({3, 1, 2}, 2), {3, 1, 1}},
         {"the three newest", HighestFromNewest({9, 1, 5, 2, 3}, 3), {_, _, 5, 5, 5}},
         {"newest first", HighestRev({1, 3, 2, 4}, 2), {3, 3, 4, 4}},
         {"newest first, too short", HighestRev({1, 3, _}, 2), {}},
         {"of equal bars the newer", DateOfHigh(0, kDates, 3, {5, 7, 7}), {D, D + 1, D + 2}},
         {"the low of a gap's window", DateOfLow(0, kDates, 2, {5, _, _, 7}), {D, D, _, D + 3}},
         {"the two newest", To(DateOfHighFromNewestTo, 0, 2, Series{9, 7, 5}, kDates), {_, D + 1, D + 1}},
         {"last bar not 0", LastNonZeroDate(0, kDates, {1, 0, 0, 1, 0}, 2), {_, _, _, D + 3, D + 3}},
         {"followed back", LastNonZeroDate(0, kDates, {1, 0, 1, 0}, 2), {D, D, D + 2, D + 2}},
         {"true high", TrueHigh({10, 8}, {9, 9}), {0, 9}},
         {"true low", TrueLow({9, 9}, {10, 10}), {0, 9}}});
}

// One queue or one running sum against the window searched bar by bar.
TEST(TGxCALC, SlidingWindowsAgreeWithEveryWindowAlone) {
  for (const int length : {1, 2, 19, 20, 21, 300})
    for (const int n : {1, 2, 7, 20, 240}) {
      const Series x = Walk(length, length + n);
      const Series high = Highest(x, n), low = Lowest(x, n), mean = MovingAveragePartial(x, n);
      const Series changes = FirstDifference(x), rsi = SumRSI(changes, n);
      for (int i = 0; i < length && !high.empty(); ++i) {
        float top = _, bottom = _;
        double sum = 0, up = 0, down = 0;
        int values = 0;
        for (int k = std::max(0, i - n + 1); k <= i; ++k) {
          if (!changes.empty() && HasValue(changes[k])) (changes[k] > 0 ? up : down) += std::fabs(changes[k]);
          if (!HasValue(x[k])) continue;
          top = HasValue(top) ? std::max(top, x[k]) : x[k];
          bottom = HasValue(bottom) ? std::min(bottom, x[k]) : x[k];
          sum += x[k], ++values;
        }
        ASSERT_TRUE(Near({high[i], low[i]}, {top, bottom})) << length << ' ' << n << ' ' << i;
        if (!rsi.empty() && HasValue(rsi[i])) {
          ASSERT_FLOAT_EQ(rsi[i], static_cast<float>(up + down > 0 ? 100 * up / (up + down) : 50)) << n << ' ' << i;
        }
        if (mean.empty() || !HasValue(x[i])) continue;
        ASSERT_EQ(mean[i], static_cast<float>(sum / values)) << n << ' ' << i;
      }
    }
}

TEST(TGxCALC, FlatPricesHaveTheirOwnAverageAndNoDeviation) {
  const Series flat(60, 27.35f);
  for (const int n : {2, 3, 7, 13, 20}) {
    const Series mean = MovingAverage(flat, n), deviation = ScaledStdDev(flat, mean, 1, n);
    EXPECT_EQ(mean.back(), flat.back()) << n;
    EXPECT_EQ(ExpAverage(flat, n).back(), flat.back()) << n;
    EXPECT_EQ(deviation.back(), 0) << n;
  }
}

TEST(TGxCALC, RunningDeviationsLoseNothing) {
  Series x = Walk(2000);
  x = FillGapsFromNext({}, x);
  std::fill(x.begin() + 300, x.begin() + 400, x[300]);
  for (int i = 900; i < 1000; ++i) x[i] *= 1000;  // too wide for running sums
  x[1500] = kNoValue;
  for (const int n : {2, 20, 90}) {
    const Series mean = MovingAveragePartial(x, n), deviation = StdDevAgainst(x, mean, n);
    for (int i = n - 1; i < std::ssize(x); ++i) {
      if (!HasValue(x[i])) continue;
      const float alone = StdDev(Stretch(x).subspan(i - n + 1, n), mean[i]);
      if (HasValue(deviation[i])) {
        ASSERT_FLOAT_EQ(deviation[i], alone) << n << ' ' << i;
      }
    }
    EXPECT_EQ(deviation[399], 0) << n;
    EXPECT_GT(deviation[400], 0) << n;
  }
}

TEST(TGxCALC, Oscillators) {
  Check({{"rate of change from 0", RateOfChange({2, 0, 5}, 1), {_, -100, _}},
         {"RSI by sums", SumRSI({_, 1, -1, 2}, 2), {_, _, 50, 200.f / 3}},
         {"a gap leaves no stale change behind", SumRSI({1, -1, _, -1, 0}, 2), {_, 50, _, 0, 0}},
         {"nothing moved", SumRSI({0, 0}, 2), {_, 50}},
         {"smoothed RSI", WilderRSI({1, 1}, 2, false), {_, 100}},
         {"inverted", To(WilderRSITo, Series{1, 1}, true, 2), {_, 0}},
         {"smoothed, nothing moved", WilderRSI({0, 0}, 2, false), {_, _}},
         {"centred", CenteredRSI12({1, 1}, {1, 1}, {0, 1}), {0, -50}},
         {"a fall share holds over a gap", FallShare({0, 1, _, -1}, 2), {50, 0, 0, 200.f / 3}},
         {"stochastic", To(StochasticKTo, Series{5, 6, 7}, 2, Series{3, 4, 7}, Series{1, 2, 3}), {_, _, 100}},
         {"no range", StochasticK({5, 5, 5}, {5, 5, 5}, 2, {5, 5, 5}), {_, _, 50}},
         {"CCI", To(CCIFormulaTo, Series{103, 103}, Series{2, 0}, Series{100, 100}), {100, _}},
         {"money flow over a jump", MoneyFlow({10, 14}, {8, 12}, {100, 100}, {9, 13}), {0, 4.f / 6}},
         {"RSI levels", RSIZoneScore({80, 45, 55, 20, 50, _, 60, 30}), {1, 0, 0, -1, 0, _, 0.5, -0.5}}});
  EXPECT_EQ(WilderRSI({1, 3, 2}, 3, true).back(), 0) << "not a little below";
}

TEST(TGxCALC, DeviationsAndRegression) {
  const float root = std::sqrt(2.f);
  const Series all{1, _, 3}, line{3, 2, 1};
  EXPECT_FLOAT_EQ(StdDev(all, 2), root);
  EXPECT_EQ(StdDev(Stretch(all).first(1), 2), 0);
  EXPECT_FLOAT_EQ(AverageOfStretch(all, false), 2);
  EXPECT_FLOAT_EQ(AverageOfStretch(all, true), 4.f / 3);
  EXPECT_TRUE(Near({LinRegStat(line, 0), LinRegStat(line, 1), LinRegStat(line, 2), LinRegStat(line, 3)}, {0, 1, 1, _}));
  Check({{"against a reference", To(StdDevAgainstTo, Series{1, 3}, 2, Series{2, 2}), {_, root}},
         {"two values in three bars", StdDevAgainst({1, _, 3}, {2, 2, 2}, 3), {_, _, root}},
         {"a lonely value", StdDevAgainst({_, 3}, {2, 2}, 2), {_, _}},
         {"first result", ScaledStdDev({1, 3, 1, 3}, {2, 2, 2, 2}, 2, 2), {_, _, _, 2 * root}},
         {"newest first", ScaledStdDevRev({1, 3, 1, _}, {2, 2, 2, 2}, 1, 2), {root, root, _, _}},
         {"growing", GrowingStdDevRev({1, 2, 3, 4}, {2, 2.5, 3, _}, 1, 3), {1, std::sqrt(.5f), 0, _}},
         {"regression", RegressionRev({4, 3, 2, 1}, 1, 3), {1, _, _, _}},
         {"one flat window has no correlation",
          RegressionRev({3, 2, 2, 2, 1, 0}, 2, 3),
          {std::sqrt(.75f), _, std::sqrt(.75f), _, _, _}}});
}

TEST(TGxCALC, Rules) {
  Check(
      {{"equal before, but from above", CrossAbove({3, 1, 1, 2}, {2, 1, 1, 1}), {0, 0, 0, 0}},
       {"equal before, from below", CrossAbove({3, 1, 1, 0}, {2, 1, 1, 1}), {1, 0, 0, 0}},
       {"the gaps of an average spoil nothing", CrossAbove({3, 1, 3, 1, 1}, {2, 2, 2, _, _}), {1, 0, 0, 0, 0}},
       {"below", CrossBelow({1, 3}, {2, 2}), {1, 0}},
       {"band break, held over a gap",
        BandBreakState({1, 1, 1, 3, _, 3, 0}, Series(7, 2), Series(7, 0.5)),
        {_, _, -1, 1, 1, 1, -1}},
       {"channel begins short",
        To(ChannelStateTo, Series{5, 5, 11}, Series(3, 1), Series(3, 10), Series(3, 0)),
        {_, -1, 1}},
       {"band", To(BandStateTo, Series{5, 12, 7, 3}, Series(4, 4), Series(4, 10)), {_, 1, 1, -1}},
       {"held comparison", HeldCompare({1, 2, 2, 1}, {2, 1, 2, 2}), {-1, 1, 1, -1}},
       {"two bars, below the range",
        TwoBarChangeUnlessBelow({1, 1, 1, 2}, Series(4, 9), 3, Series(4, 9)),
        {_, _, _, 0}},
       {"two bars, inside it", TwoBarChangeUnlessBelow({1, 1, 1, 2}, Series(4, 1.5), 3, Series(4, 9)), {_, _, _, 1}},
       {"two bars, a gap", TwoBarChangeUnlessAbove({1, 1, 1, 1, 1}, {1, _, 2, 3, 4}, 3, Series(5, 3)), {_, _, _, _, 2}},
       {"volume of rises", UpVolume({1, 2, 2, _}, {5, 6, 7, 8}), {_, 6, 0, _}},
       {"volume of falls", DownVolume({1, 2, 1, _}, {5, 6, 7, 8}), {_, 0, 7, 0}},
       {"position in the range",
        RangePositionCarry({2, 2, 2, 2}, {9, 9, 9, 5}, {4, 4, 4, 4}, {6, 6, 6, 6}, {5, 5, 5, 5}),
        {_, _, 1, 1}},
       {"five parts", FivePartAverageTimes({1, 1, 1}, {1, 1, 1}, {5, 5, _}, {1, 1, 1}, {1, 1, 1}), {4, 4, 0}},
       {"trend", TrendScore({1, 2, 3, 4}, {1, 2, 3, 4}, {1, 2, 3, 4}), {0, 0, 0, 12}},
       {"trend on equal closes", TrendScore({1, 2, 3, 4}, {1, 2, 3, 4}, {3, 3, 3, 3}), {0, 0, 0, 10}},
       {"score", ScoreStep({1, 2, 2}, {0, 1, 1}), {0, 3, -1}},
       {"swing high", MarkSwingPoints({1, 2, 3, 5, 4, 3, 2}, Series(7, 0)), {0, 0, 0, -1, 0, 0, 0}},
       {"swing, high and low", MarkSwingPoints({1, 2, 3, 5, 4, 3}, {9, 8, 7, 5, 6, 7}), {0, 0, 0, 2, 0, 0}},
       {"too short for a swing", MarkSwingPoints({1, 2, 3, 2}, Series(4, 0)), {0, 0, 0, 0}},
       {"golden level of a rise", GoldenLevels({2, 3, 4}, {1, 2, 3}), {_, _, 4 - .618f}},
       {"golden level after a peak", GoldenLevels({3, 5, 4}, {1, 2, 3}), {_, _, 5 - 3 * .618f}}});
}

TEST(TGxCALC, TradeReturns) {
  Check({{"turns", SignTurnsUp({-1, 1, 2, -1, 1}), {0, 1, 0, 0, 1}},
         {"from 0 is no turn", SignTurnsUp({0, 1}), {0, 0}},
         {"drop", SignDropMark({1, -1, -1}, {5, 5, 5}), {_, -1, 5}},
         {"entry", EntryPriceCarry({10, 11, 12, 13}, {-1, 1, 1, -1}), {_, 10, 10, -12}},
         {"entry held over a missing bar", EntryPriceCarry({10, 11, _, 13, 14}, {-1, 1, 1, 1, 1}), {_, 10, _, _, 10}},
         {"two prices", To(EntryPriceTo, Series{10, 11, 12}, Series{1, -1, -1}, Series{20, 21, 22}), {_, -20, -20}},
         {"two bars back", EntryPriceLag2({10, 11, 12}, {20, 21, 22}, {1, 1, -1}), {_, _, -20}},
         {"long held", HeldReturn({100, 110}, {100, 100}), {0, 10}},
         {"short held", HeldReturn({100, 110}, {-100, -100}), {0, -10}},
         {"turned up", To(TurnReturnTo, Series{100, 102}, Series{-100, 100}, Series{100, 100}), {0, 1.7}},
         {"turned down",
          To(TurnReturn2To, Series{100, 98}, Series{100, -100}, Series{100, 100}, Series{50, 50}),
          {0, 1.1}},
         {"no entry price", TurnReturn({100, 102}, {100, 100}, {-0.00001f, 100}), {0, 0}}});
}

TEST(TGxCALC, TradingDayAndTickGrid) {
  const auto at_time = [](int hour, int minute) { Clock::Set(Clock::Join({2024, 7, 17, hour, minute})); };
  at_time(9, 7);
  const TrDateW today = TGxUnionDate::Today(), past = today - 1;
  EXPECT_EQ(BarsOfToday(540, 270, past, 5), 54);
  EXPECT_EQ(BarsOfToday(540, 270, past, 60), 5);
  EXPECT_EQ(BarsOfToday(540, 270, today, 5), 2);
  EXPECT_EQ(BarsOfToday(540, 270, today, 0), 8);
  at_time(8, 59);
  EXPECT_EQ(BarsOfToday(540, 270, today, 5), 0);
  Clock::UseSystem();

  const struct {
    float price, up, down;
  } limits[] = {{10.3f, 11.3f, 9.27f}, {10, 11, 9},     {45.35f, 49.85f, 40.85f},
                {100, 110, 90},        {556, 611, 501}, {1035, 1135, 932}};
  for (const auto& c : limits) {
    EXPECT_FLOAT_EQ(TickPriceUp(0.1f, c.price), c.up) << c.price;
    EXPECT_FLOAT_EQ(TickPriceDown(0.1f, c.price), c.down) << c.price;
  }
  EXPECT_FALSE(HasValue(TickPriceUp(0.1f, _)) || HasValue(TickPriceDown(0.1f, _)));

  const auto date = [](int year) { return TGxUnionDate::Encode(year, 3, 1); };
  EXPECT_EQ(YearSpanPercent(date(113), date(112), 4, 1, 2), 75);
  EXPECT_EQ(YearSpanPercent(date(114), date(112), 4, 1, 2), 0);
  EXPECT_EQ(YearSpanPercent(date(111), date(112), 4, 1, 2), 75) << "it is known beforehand";
  EXPECT_EQ(YearSpanPercent(date(113), date(112), 0, 1, 2), 0);
}

TEST(TGxCALC, ValuesByDate) {
  const Dates dates(kDates.begin(), kDates.begin() + 3), newest_first(dates.rbegin(), dates.rend());
  const TrDateW day2 = TGxUnionDate::Encode(113, 5, 2);
  const PackedDateTime limit = TGxDTU::PackDateTime(day2, 0);
  Check({{"of one day", SelectByDate(dates, {1, 2, 3}, day2), {_, 2, _}},
         {"unequal", SelectByDate(dates, {1, 2}, day2), {}},
         {"filled from the day on", CopyUpToDate(newest_first, {_, _, _}, limit, false, 0), {_, 0, 0}},
         {"from its first value on", CopyUpToDate(newest_first, {_, _, 3, _}, limit, true, 0), {_, _, 3, 0}},
         {"limit before every date", CopyUpToDate(newest_first, {_, 2, 3}, limit - 0x200000, false, 0), {_, 2, 3}},
         {"without dates", FillGapsFromNext({}, {_, 1, _, _, 4, _}), {1, 1, 4, 4, 4, _}},
         {"from the first dated value on", FillGapsFromNext(dates, {_, 1, _, 3}), {_, 1, 3, 3}}});
}

TEST(TGxCALC, SignalRules) {
  const auto two = [](float before, float now) { return Series{before, now}; };
  Check({{"A buys", SignalRuleA({5}, {4}, {4}, {9}, {6}, {2}), {1}},
         {"A sells", SignalRuleA({5}, {4}, {6}, {4}, {6}, {-2}), {-1}},
         {"A needs exactly D below C", SignalRuleA({5}, {4}, {6}, {4.000001f}, {6}, {5}), {0}},
         {"B buys", SignalRuleB(two(5, 4), two(3, 6), two(1, 1), two(2, 2), two(3, 3)), {0, 1}},
         {"C, neither crossed nor rising",
          SignalRuleC(two(1, 1), two(9, 0), two(7, 7), two(.5, .2f), two(1, 2), two(1, 1)),
          {0, 7}},
         {"C, from just below 0",
          SignalRuleC(two(1, 1), two(9, 1), two(7, 7), two(.5, .2f), two(1, 2), two(1, 1)),
          {0, 1}},
         {"D, no rule",
          SignalRuleD(two(1, 1), two(1, 1), two(7, 7), two(0, 0), two(0, 0), two(0, 0), two(1, 1), two(1, 1), two(1, 1),
                      two(1, 1), two(1, 1)),
          {0, 7}},
         {"E above the high",
          To(SignalRuleETo, two(1, 1), two(1, 1), two(1, 1), two(7, 7), two(1, 1), two(1, 3), two(0, 0), two(2, 2)),
          {0, 1}},
         {"F needs four bars before, and a direction",
          SignalRuleF({1, 2, 3, 4, 5, 6}, {1, 2, 3, 4, 5, 6}, Series(6, 9), Series(6, 9), Series(6, 9), Series(6, 9),
                      Series(6, 0), Series(6, 0), Series(6, 0), Series(6, 0), {1, 1, 1, 1, 1, 0}, Series(6, 0)),
          {0, 0, 0, 0, 1, 0}},
         {"a gap keeps 0", SignalRuleA({5, 5}, {4, _}, {4, 4}, {9, 9}, {6, 6}, {2, 2}), {1, 0}}});
}

// Whatever the period and wherever the gaps, an operation stays inside its series and marks gaps by their bits only.
TEST(TGxCALC, EveryOperationTakesEveryPeriodAndGap) {
  for (const int length : {0, 1, 2, 3, 5, 50})
    for (const int n : {-2147483647 - 1, -1, 0, 1, 2, 3, 5, 49, 50, 51, 2147483647}) {
      const Series x = Walk(length), y = ReverseSeries(x), z(length, kNoValue), flat(length, 5);
      for (const Series* p : {&x, &y, &z, &flat})
        for (const Series& r : {LagSeries(*p, n),
                                MovingSum(*p, n),
                                MovingAverage(*p, n),
                                MovingAveragePartial(*p, n),
                                WeightedSum(*p, n, 0),
                                ExpAverage(*p, n),
                                Smooth(*p, n, 1),
                                SmoothRev(*p, n, 2),
                                MovingSumRev(*p, n),
                                MovingAverageRev(*p, n),
                                SumFromNewest(*p, n),
                                AverageFromNewest(*p, n),
                                Highest(*p, n),
                                HighestFromNewest(*p, n),
                                LowestRev(*p, n),
                                DateOfHigh(0, kDates, n, *p),
                                DateOfLowFromNewest(0, kDates, n, *p),
                                LastNonZeroDate(0, kDates, *p, n),
                                LastNonZeroDateNewest(0, kDates, *p, n),
                                RateOfChange(*p, n),
                                SumRSI(*p, n),
                                WilderRSI(*p, n, true),
                                FallShare(*p, n),
                                StochasticK(*p, y, n, x),
                                ScaledStdDev(*p, x, 1, n),
                                StdDevAgainst(*p, x, n),
                                ScaledStdDevRev(*p, x, 1, n),
                                GrowingStdDevRev(*p, x, 1, n),
                                RegressionRev(*p, 2, n),
                                TwoBarChangeUnlessBelow(*p, y, n, x),
                                TwoBarChangeUnlessAbove(*p, y, n, x),
                                CrossAbove(*p, y),
                                BandStateLag2(*p, x, y),
                                MarkSwingPoints(*p, x),
                                GoldenLevels(*p, x),
                                EntryPriceLag2(*p, x, y)}) {
          EXPECT_TRUE(r.empty() || std::ssize(r) == length);
          for (const float v : r) ASSERT_TRUE(!HasValue(v) || std::isfinite(v)) << length << ' ' << n;
        }
    }
}
