#pragma once
// The mathematics of series. Every operation is free of state and may run in any thread.
//
// A series is oldest first (index 0 the oldest bar) unless its operation says newest first. A missing value gives a
// missing value at its own bar and never spoils the bars after it. Unless told otherwise a result is as long as the
// first series, and empty when nothing can be computed: a period out of range, no value at all, or series of unequal
// length. An index outside a series counts as a missing value.
//
// Each operation that gives a series stands here twice: the computation returns it, and the form ending in To puts it
// into its first argument (which may be one of the inputs) and answers whether it holds anything. Mind that the To
// forms take some arguments in another order; all of them are series, so the compiler cannot tell.
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <span>
#include <utility>
#include <vector>

#include "foundation/Series.h"
#include "foundation/TGxUnionDate.h"

namespace TGxCALC {

using Series = TArrayOfSingle;
using Dates = TArrayOfSingle;  // beside a series: the bits of each element are a PackedDateTime

// Any number of series for one call: {a, b, c}, or an array of them.
class SeriesList {
 public:
  struct Item {
    const Series* series;
    Item(const Series& s) : series(&s) {}
  };
  SeriesList(std::initializer_list<Item> items) {
    for (const Item& item : items) list_.push_back(item.series);
  }
  SeriesList(std::span<const Series> items) {
    for (const Series& item : items) list_.push_back(&item);
  }
  SeriesList(const TArraysOfSingle& items) : SeriesList(std::span(items)) {}
  int size() const { return static_cast<int>(list_.size()); }
  const Series& operator[](int i) const { return *list_[i]; }

 private:
  std::vector<const Series*> list_;
};

template <class T>
bool put(T& result, T series) {
  result = std::move(series);
  return !result.empty();
}

// ---- Finding values

int FirstValidIndex(const Series& x);  // -1 when there is no value
int LastValidIndex(const Series& x);
int FirstValidIndexD(const TArrayOfDouble& x);
inline bool FirstValidIndex(const Series& x, int& index) { return (index = FirstValidIndex(x)) >= 0; }
inline bool LastValidIndex(const Series& x, int& index) { return (index = LastValidIndex(x)) >= 0; }
inline bool FirstValidIndexD(const TArrayOfDouble& x, int& index) { return (index = FirstValidIndexD(x)) >= 0; }

bool SameLengthSeries(const SeriesList& list);  // the first is not empty and all are as long
bool AllSeriesNonEmpty(const SeriesList& list, int up_to = std::numeric_limits<int>::max());  // up to that index
bool AnyNaNOrNearZero(std::initializer_list<float> values);  // missing, or nearer to 0 than 0.0001

// ---- Making, filling, turning, shifting

int NewNaNSeries(Series& x, int lo, int hi);  // hi - lo + 1 missing values; the length
int NewNaNSeriesD(TArrayOfDouble& x, int lo, int hi);
void FillBytes(Series& x, std::uint8_t byte);
inline void ClearSeries(Series& x) { FillBytes(x, 0); }
inline int SeriesByteLength(const Series& x) { return static_cast<int>(x.size() * sizeof(float)); }

inline Series CopySeries(const Series& x) { return x; }
Series ReverseSeries(const Series& x);
TArrayOfWord ReverseWords(const TArrayOfWord& x);
TArrayOfDouble SinglesToDoubles(const Series& x);
Series ShiftRight(const Series& x, int a, int b);  // a - b missing values, then x
Series LagSeries(const Series& x, int n);          // the value n bars before
Series ReplaceNaN(const Series& x, float value);

inline bool CopySeriesTo(Series& r, const Series& x) { return put(r, CopySeries(x)); }
inline bool ReverseSeriesTo(Series& r, const Series& x) { return put(r, ReverseSeries(x)); }
inline bool SinglesToDoublesTo(TArrayOfDouble& r, const Series& x) { return put(r, SinglesToDoubles(x)); }
inline bool LagSeriesTo(Series& r, const Series& x, int n) { return put(r, LagSeries(x, n)); }
inline bool ReplaceNaNTo(Series& r, const Series& x, float value) { return put(r, ReplaceNaN(x, value)); }

// The tail of a calculation whose source was fetched with more bars than asked for: blanks the first n - 1 results
// from the source's first value on (from its last value on when not reversed), reverses, and cuts `drop` bars off the
// end.
void TrimSeriesWindow(Series& result, const Series& source, bool reverse, int drop, int n);

// ---- Single values

// b / a, or the default where that cannot be told (a missing value, an a within 0.000001 of 0).
float SafeDivide(float otherwise, float a, float b);
// b - a when both are above 0.
float PositiveDifference(float otherwise, float a, float b);
float SafeLn(float x);  // of 0.0001 at least
float SumOfSquares(int count);
float ValueAtOrDefault(const Series& x, int index, float otherwise);
inline float ValueOrFallback(float fallback, float value) { return HasValue(value) ? value : fallback; }
int WrapIndex(int a, int b);            // (a + b) mod b, from 0 to b - 1
int AlignedCount(int a, int b, int c);  // a rounded up to a multiple of c, b at most

// ---- Element by element

Series FirstDifference(const Series& x);
Series FirstDifferenceNZ(const Series& x, bool non_zero_only);    // 0 instead of missing, and beside a 0 if asked
Series UpMoves(const Series& x);                                  // 0 when not a rise
Series DownMoves(const Series& x);                                // the size of a fall, else 0
Series DifferenceFromPrevious(const Series& x, const Series& y);  // x - y of the bar before
Series DifferenceOrZero(const Series& x, const Series& y);
Series TimesDifference(const Series& x, const Series& y, bool positive_only, float factor, bool absolute);
Series Product(const Series& x, const Series& y);
Series ProductRatio(const Series& x, const Series& y, const Series& z);            // x * y / z
Series RatioTimes(const Series& x, const Series& y, bool absolute, float factor);  // x / y, 0 where y is 0
Series PercentOf(const Series& x, const Series& y);                                // x of y
Series PercentIndex(const Series& x, const Series& y);                             // change from y, plus 100
Series NormalisedDifference(const Series& p, const Series& q);                     // (p - q) / (p + q)
Series BlendRatioA(const Series& x, const Series& y, const Series& z);             // 5zx / (3y + 2z)
Series BlendRatioB(const Series& x, const Series& y, const Series& z);             // 5zy / (3x + 2z)
Series MultiplyByConst(const Series& x, float c);
Series DivideByConst(const Series& x, float c);
void RequireNumbers(const Series& x);          // throws std::range_error for an infinity or a NaN in a result
Series PowerSeries(const Series& x, float c);  // the same where a power does not exist
Series Square(const Series& x);
TArrayOfDouble SquareD(const TArrayOfDouble& x);
Series SqrtPositive(const Series& x);
Series AbsSeries(const Series& x);
Series PositivePart(const Series& x);  // 0 instead of missing
Series NegativePart(const Series& x);  // its size; 0 instead of missing
Series PositiveFlag(const Series& x, float v);
Series LinearCombination(const Series& x, const Series& y, int a);  // ax + y
Series BlendEightTwo(const Series& x, const Series& y);             // 0.8x + 0.2y
inline Series BlendTwoEight(const Series& x, const Series& y) { return BlendEightTwo(y, x); }
Series SelectByFlag(const Series& flag, const Series& a, const Series& b);  // b where the flag is 1, else a
Series SelectNonZero(const Series& x, const Series& y);                     // x unless it is 0
Series CompareSign(const Series& p, const Series& q);
Series ExpAverageStep(const Series& x, const Series& previous, int n);
Series ExpAverageStepShort(const Series& x, const Series& previous, int n);  // the step of n - 2 bars
Series AddPrevious(const Series& p, const Series& q);                        // q + p of the bar before
Series TwoPeriodFormulaA(const Series& x, const Series& y, int a, int b);
Series TwoPeriodFormulaB(const Series& x, const Series& y, int a, int b);
Series TwoPeriodFormulaC(const Series& x, const Series& y, const Series& q, int a, int b);
// Of the values that the series have at each bar.
Series SumOfSeries(const SeriesList& list);  // 0 without a value
Series MaxOfSeries(const SeriesList& list);
Series MinOfSeries(const SeriesList& list);
Series AverageOfSeries(const SeriesList& list);  // 0 without a value

inline bool FirstDifferenceTo(Series& r, const Series& x) { return put(r, FirstDifference(x)); }
inline bool FirstDifferenceNZTo(Series& r, const Series& x, bool nz) { return put(r, FirstDifferenceNZ(x, nz)); }
inline bool UpMovesTo(Series& r, const Series& x) { return put(r, UpMoves(x)); }
inline bool DownMovesTo(Series& r, const Series& x) { return put(r, DownMoves(x)); }
inline bool DifferenceFromPreviousTo(Series& r, const Series& x, const Series& y) {
  return put(r, DifferenceFromPrevious(x, y));
}
inline bool DifferenceOrZeroTo(Series& r, const Series& x, const Series& y) { return put(r, DifferenceOrZero(x, y)); }
inline bool TimesDifferenceTo(Series& r, const Series& x, bool positive_only, float factor, bool absolute,
                              const Series& y) {
  return put(r, TimesDifference(x, y, positive_only, factor, absolute));
}
// Of the first two series; further ones are ignored.
inline bool ProductOfSeriesTo(Series& r, const SeriesList& list) {
  return put(r, list.size() < 2 ? Series() : Product(list[0], list[1]));
}
inline bool ProductRatioTo(Series& r, const Series& x, const Series& z, const Series& y) {
  return put(r, ProductRatio(x, y, z));
}
inline bool RatioTimesTo(Series& r, const Series& x, bool absolute, float factor, const Series& y) {
  return put(r, RatioTimes(x, y, absolute, factor));
}
inline bool PercentOfTo(Series& r, const Series& x, const Series& y) { return put(r, PercentOf(x, y)); }
inline bool PercentIndexTo(Series& r, const Series& x, const Series& y) { return put(r, PercentIndex(x, y)); }
inline bool NormalisedDifferenceTo(Series& r, const Series& p, const Series& q) {
  return put(r, NormalisedDifference(p, q));
}
inline bool BlendRatioATo(Series& r, const Series& x, const Series& z, const Series& y) {
  return put(r, BlendRatioA(x, y, z));
}
inline bool BlendRatioBTo(Series& r, const Series& x, const Series& z, const Series& y) {
  return put(r, BlendRatioB(x, y, z));
}
inline bool MultiplyByConstTo(Series& r, const Series& x, float c) { return put(r, MultiplyByConst(x, c)); }
inline bool DivideByConstTo(Series& r, const Series& x, float c) { return put(r, DivideByConst(x, c)); }
inline bool PowerSeriesTo(Series& r, const Series& x, float c) { return put(r, PowerSeries(x, c)); }
inline bool SquareTo(Series& r, const Series& x) { return put(r, Square(x)); }
inline bool SquareDTo(TArrayOfDouble& r, const TArrayOfDouble& x) { return put(r, SquareD(x)); }
inline bool SqrtPositiveTo(Series& r, const Series& x) { return put(r, SqrtPositive(x)); }
inline bool AbsSeriesTo(Series& r, const Series& x) { return put(r, AbsSeries(x)); }
inline bool PositivePartTo(Series& r, const Series& x) { return put(r, PositivePart(x)); }
inline bool NegativePartTo(Series& r, const Series& x) { return put(r, NegativePart(x)); }
inline bool PositiveFlagTo(Series& r, const Series& x, float v) { return put(r, PositiveFlag(x, v)); }
inline bool LinearCombinationTo(Series& r, const Series& x, int a, const Series& y) {
  return put(r, LinearCombination(x, y, a));
}
inline bool BlendEightTwoTo(Series& r, const Series& x, const Series& y) { return put(r, BlendEightTwo(x, y)); }
inline bool BlendTwoEightTo(Series& r, const Series& x, const Series& y) { return put(r, BlendTwoEight(x, y)); }
// The series for flag 1 comes first here.
inline bool SelectByFlagTo(Series& r, const Series& flag, const Series& b, const Series& a) {
  return put(r, SelectByFlag(flag, a, b));
}
inline bool SelectNonZeroTo(Series& r, const Series& x, const Series& y) { return put(r, SelectNonZero(x, y)); }
inline bool CompareSignTo(Series& r, const Series& p, const Series& q) { return put(r, CompareSign(p, q)); }
inline bool ExpAverageStepTo(Series& r, const Series& x, int n, const Series& previous) {
  return put(r, ExpAverageStep(x, previous, n));
}
inline bool ExpAverageStepShortTo(Series& r, const Series& x, int n, const Series& previous) {
  return put(r, ExpAverageStepShort(x, previous, n));
}
inline bool AddPreviousTo(Series& r, const Series& p, const Series& q) { return put(r, AddPrevious(p, q)); }
inline bool TwoPeriodFormulaATo(Series& r, const Series& x, int a, int b, const Series& y) {
  return put(r, TwoPeriodFormulaA(x, y, a, b));
}
inline bool TwoPeriodFormulaBTo(Series& r, const Series& x, int a, int b, const Series& y) {
  return put(r, TwoPeriodFormulaB(x, y, a, b));
}
inline bool TwoPeriodFormulaCTo(Series& r, const Series& x, int a, int b, const Series& q, const Series& y) {
  return put(r, TwoPeriodFormulaC(x, y, q, a, b));
}
inline bool SumOfSeriesTo(Series& r, const SeriesList& list) { return put(r, SumOfSeries(list)); }
inline bool MaxOfSeriesTo(Series& r, const SeriesList& list) { return put(r, MaxOfSeries(list)); }
inline bool MinOfSeriesTo(Series& r, const SeriesList& list) { return put(r, MinOfSeries(list)); }
inline bool AverageOfSeriesTo(Series& r, const SeriesList& list) { return put(r, AverageOfSeries(list)); }

// ---- Sums and averages. A missing bar is left out; an average divides by the number of values.

Series MovingSum(const Series& x, int n);                   // the first n - 1 sums cover fewer bars
TArrayOfDouble MovingSumD(const TArrayOfDouble& x, int n);  // from the second full window on
Series MovingAverage(const Series& x, int n);               // full windows; the newest bar takes what there is
Series MovingAveragePartial(const Series& x, int n);        // from the first value on
// Weights n + a (newest) down to a + 1, not divided; from the second full window on, and only without a missing bar.
Series WeightedSum(const Series& x, int n, int a);
TArrayOfDouble WeightedSumD(const TArrayOfDouble& x, int n, int a);
Series CumulativeSum(const Series& x);
Series ExpAverage(const Series& x, int n);       // factors (n - 1) / (n + 1) and 2 / (n + 1)
Series Smooth(const Series& x, int n, float w);  // factors (n - w) / n and w / n; a missing bar counts as 0
// Newest first: factors (n - 1) / (n + w - 1) and w / (n + w - 1); a missing bar repeats, before the oldest value 0.
Series SmoothRev(const Series& x, int n, float w);
Series MovingSumRev(const Series& x, int n);      // newest first
Series MovingAverageRev(const Series& x, int n);  // newest first; the oldest windows cover fewer bars
// Newest first: the sum or average from the bar n - 1 bars before the newest up to each bar.
Series SumFromNewest(const Series& x, int n);
Series AverageFromNewest(const Series& x, int n);
Series ExpAvgSpreadRatio(const Series& x, int a, int b);  // smoothed over a against smoothed over b, times 819
Series SmoothedRatio(const Series& x, const Series& y, int n);
Series SimpleAverage(const Series& x, int a);
Series AverageOfShortMAs(const Series& x);  // mean of the 3, 6 and 10-bar averages; 0 at and after a missing or 0 bar

inline bool MovingSumTo(Series& r, const Series& x, int n) { return put(r, MovingSum(x, n)); }
inline bool MovingSumDTo(TArrayOfDouble& r, const TArrayOfDouble& x, int n) { return put(r, MovingSumD(x, n)); }
inline bool MovingAverageTo(Series& r, const Series& x, int n) { return put(r, MovingAverage(x, n)); }
inline bool MovingAveragePartialTo(Series& r, const Series& x, int n) { return put(r, MovingAveragePartial(x, n)); }
inline bool WeightedSumTo(Series& r, const Series& x, int a, int n) { return put(r, WeightedSum(x, n, a)); }
inline bool WeightedSumDTo(TArrayOfDouble& r, const TArrayOfDouble& x, int a, int n) {
  return put(r, WeightedSumD(x, n, a));
}
inline bool CumulativeSumTo(Series& r, const Series& x) { return put(r, CumulativeSum(x)); }
inline bool ExpAverageTo(Series& r, const Series& x, int n) { return put(r, ExpAverage(x, n)); }
inline bool SmoothTo(Series& r, const Series& x, float w, int n) { return put(r, Smooth(x, n, w)); }
inline bool SmoothRevTo(Series& r, const Series& x, float w, int n) { return put(r, SmoothRev(x, n, w)); }
inline bool MovingSumRevTo(Series& r, const Series& x, int n) { return put(r, MovingSumRev(x, n)); }
inline bool MovingAverageRevTo(Series& r, const Series& x, int n) { return put(r, MovingAverageRev(x, n)); }
inline bool SumFromNewestTo(Series& r, const Series& x, int n) { return put(r, SumFromNewest(x, n)); }
inline bool AverageFromNewestTo(Series& r, const Series& x, int n) { return put(r, AverageFromNewest(x, n)); }
inline bool ExpAvgSpreadRatioTo(Series& r, const Series& x, int b, int a) { return put(r, ExpAvgSpreadRatio(x, a, b)); }
inline bool SmoothedRatioTo(Series& r, const Series& x, int n, const Series& y) {
  return put(r, SmoothedRatio(x, y, n));
}

// ---- Highs and lows. A window holds the values of n bars, fewer at the start of the series.

Series Highest(const Series& x, int n);
Series Lowest(const Series& x, int n);
// Only for the n newest bars: since the oldest of them.
Series HighestFromNewest(const Series& x, int n);
Series LowestFromNewest(const Series& x, int n);
// Newest first; the last n - 1 bars keep their own value.
Series HighestRev(const Series& x, int n);
Series LowestRev(const Series& x, int n);
// The date (year - 1911, month, day as one number) of the bar with the extreme; of equal bars the newer. u is unused.
Series DateOfHigh(int u, const Dates& dates, int n, const Series& x);
Series DateOfLow(int u, const Dates& dates, int n, const Series& x);
Series DateOfHighFromNewest(int u, const Dates& dates, int n, const Series& x);
Series DateOfLowFromNewest(int u, const Dates& dates, int n, const Series& x);
// The date of the last bar that is not 0, followed back while the next one is within n bars.
Series LastNonZeroDate(int u, const Dates& dates, const Series& x, int n);
Series LastNonZeroDateNewest(int u, const Dates& dates, const Series& x, int n);
// The high or low extended to the close s of the bar before; 0 at the first bar and where one is missing.
Series TrueHigh(const Series& x, const Series& s);
Series TrueLow(const Series& s, const Series& x);

inline bool HighestTo(Series& r, const Series& x, int n) { return put(r, Highest(x, n)); }
inline bool LowestTo(Series& r, const Series& x, int n) { return put(r, Lowest(x, n)); }
inline bool HighestFromNewestTo(Series& r, const Series& x, int n) { return put(r, HighestFromNewest(x, n)); }
inline bool LowestFromNewestTo(Series& r, const Series& x, int n) { return put(r, LowestFromNewest(x, n)); }
inline bool HighestRevTo(Series& r, const Series& x, int n) { return put(r, HighestRev(x, n)); }
inline bool LowestRevTo(Series& r, const Series& x, int n) { return put(r, LowestRev(x, n)); }
inline bool DateOfHighTo(Series& r, int u, int n, const Series& x, const Dates& dates) {
  return put(r, DateOfHigh(u, dates, n, x));
}
inline bool DateOfLowTo(Series& r, int u, int n, const Series& x, const Dates& dates) {
  return put(r, DateOfLow(u, dates, n, x));
}
inline bool DateOfHighFromNewestTo(Series& r, int u, int n, const Series& x, const Dates& dates) {
  return put(r, DateOfHighFromNewest(u, dates, n, x));
}
inline bool DateOfLowFromNewestTo(Series& r, int u, int n, const Series& x, const Dates& dates) {
  return put(r, DateOfLowFromNewest(u, dates, n, x));
}
inline bool LastNonZeroDateTo(Series& r, int u, int n, const Series& x, const Dates& dates) {
  return put(r, LastNonZeroDate(u, dates, x, n));
}
inline bool LastNonZeroDateNewestTo(Series& r, int u, int n, const Series& x, const Dates& dates) {
  return put(r, LastNonZeroDateNewest(u, dates, x, n));
}
inline bool TrueHighTo(Series& r, const Series& x, const Series& s) { return put(r, TrueHigh(x, s)); }
inline bool TrueLowTo(Series& r, const Series& s, const Series& x) { return put(r, TrueLow(s, x)); }

// The ranges of the bars stretched over a jump of the price: a high below the low before rises to it, a low above the
// high before falls to it. With whole_bars_only just between two bars that have both.
struct Ranges {
  Series highs, lows;
};
Ranges StretchedRanges(const Series& highs, const Series& lows, bool whole_bars_only);

// ---- Oscillators

Series RateOfChange(const Series& x, int n);                  // percent
Series SumRSI(const Series& changes, int n);                  // of the sums of n bars
Series WilderRSI(const Series& changes, int n, bool invert);  // inverted: 100 - RSI
// The part that falls have in all changes, in percent, both smoothed over n bars: 100 - RSI, but also at missing bars,
// and 50 while nothing has moved.
Series FallShare(const Series& changes, int n);
Series CenteredRSI12(const Series& x, const Series& aux, const Series& changes);  // 50 - RSI of 12 bars
// The first result follows the first full window.
Series StochasticK(const Series& highs, const Series& lows, int n, const Series& closes);
Series CCIFormula(const Series& x, const Series& mean, const Series& deviation);
Series MoneyFlow(const Series& highs, const Series& lows, const Series& volumes, const Series& closes);
Series RSIZoneScore(const Series& rsi);  // -1 (20 and below), -0.5, 0 (45 to 55), 0.5, 1 (80 and above)

inline bool RateOfChangeTo(Series& r, const Series& x, int n) { return put(r, RateOfChange(x, n)); }
inline bool SumRSITo(Series& r, const Series& changes, int n) { return put(r, SumRSI(changes, n)); }
inline bool WilderRSITo(Series& r, const Series& changes, bool invert, int n) {
  return put(r, WilderRSI(changes, n, invert));
}
inline bool CenteredRSI12To(Series& r, const Series& x, const Series& changes, const Series& aux) {
  return put(r, CenteredRSI12(x, aux, changes));
}
inline bool StochasticKTo(Series& r, const Series& highs, int n, const Series& closes, const Series& lows) {
  return put(r, StochasticK(highs, lows, n, closes));
}
inline bool CCIFormulaTo(Series& r, const Series& x, const Series& deviation, const Series& mean) {
  return put(r, CCIFormula(x, mean, deviation));
}
inline bool MoneyFlowTo(Series& r, const Series& highs, const Series& volumes, const Series& closes,
                        const Series& lows) {
  return put(r, MoneyFlow(highs, lows, volumes, closes));
}
inline bool RSIZoneScoreTo(Series& r, const Series& rsi) { return put(r, RSIZoneScore(rsi)); }

// ---- Deviation and regression

using Stretch = std::span<const float>;
// The sample deviation of the values around a given mean; 0 for fewer than 2 values.
float StdDev(Stretch x, float mean);
float AverageOfStretch(Stretch x, bool by_count);  // by_count: missing bars count in the divisor
// The least-squares line through a stretch, newest first: kind 0 its value one bar before the oldest, 1 the slope per
// bar towards the newest, 2 the correlation, missing when all values are equal.
float LinRegStat(Stretch x, int kind);

Series ScaledStdDev(const Series& p, const Series& mean, float factor, int n);
Series StdDevAgainst(const Series& p, const Series& reference, int n);              // missing for fewer than 2 values
Series ScaledStdDevRev(const Series& p, const Series& mean, float factor, int n);   // newest first
Series GrowingStdDevRev(const Series& p, const Series& mean, float factor, int n);  // goes with AverageFromNewest
Series RegressionRev(const Series& x, int kind, int n);  // LinRegStat of n bars, newest first

inline bool ScaledStdDevTo(Series& r, const Series& p, float factor, int n, const Series& mean) {
  return put(r, ScaledStdDev(p, mean, factor, n));
}
inline bool StdDevAgainstTo(Series& r, const Series& p, int n, const Series& reference) {
  return put(r, StdDevAgainst(p, reference, n));
}
inline bool ScaledStdDevRevTo(Series& r, const Series& p, float factor, int n, const Series& mean) {
  return put(r, ScaledStdDevRev(p, mean, factor, n));
}
inline bool GrowingStdDevRevTo(Series& r, const Series& p, float factor, int n, const Series& mean) {
  return put(r, GrowingStdDevRev(p, mean, factor, n));
}
inline bool RegressionRevTo(Series& r, const Series& x, int n, int kind) { return put(r, RegressionRev(x, kind, n)); }

// ---- Rules: 1 up or long, -1 down or short, 0 neither

// Newest first: 1 at the bar where p passes q; bars at which both are equal before it are passed over.
Series CrossAbove(const Series& p, const Series& q);
inline Series CrossBelow(const Series& p, const Series& q) { return CrossAbove(q, p); }
// States held until the next break: BandBreakState and ChannelState begin with -1, BandState with none.
Series BandBreakState(const Series& x, const Series& upper, const Series& lower);
Series ChannelState(const Series& x, const Series& aux, const Series& lower, const Series& upper);
Series BandState(const Series& x, const Series& upper, const Series& lower);
Series BandStateLag2(const Series& x, const Series& upper, const Series& lower);
Series HeldCompare(const Series& x, const Series& y);
// The change of s over two bars, 0 while s stays below (above) the earlier range.
Series TwoBarChangeUnlessBelow(const Series& s, const Series& r, int n, const Series& a);
Series TwoBarChangeUnlessAbove(const Series& b, const Series& s, int n, const Series& a);
Series TwoBarRange(const Series& x);
inline Series TwoBarRangeB(const Series& x) { return TwoBarRange(x); }
Series UpVolume(const Series& x, const Series& v);
Series DownVolume(const Series& x, const Series& v);  // 0 where a value is missing
Series RangePositionCarry(const Series& z, const Series& hi, const Series& m, const Series& r, const Series& lo);
Series FivePartAverageTimes(const Series& a, const Series& b, const Series& m, const Series& c, const Series& r);
Series AddOneAndHalf(const Series& x, const Series& y);                // x + 1.5y
Series TrendScore(const Series& x, const Series& y, const Series& z);  // -12 to 12
Series ScoreStep(const Series& x, const Series& s);                    // s + 2 on a rise of x, else s - 2
Series MarkSwingPoints(const Series& highs, const Series& lows);       // -1 high, 1 low, 2 both
Series GoldenLevels(const Series& highs, const Series& lows);

inline bool CrossAboveTo(Series& r, const Series& p, const Series& q) { return put(r, CrossAbove(p, q)); }
inline bool CrossBelowTo(Series& r, const Series& p, const Series& q) { return put(r, CrossBelow(p, q)); }
inline bool BandBreakStateTo(Series& r, const Series& x, const Series& lower, const Series& upper) {
  return put(r, BandBreakState(x, upper, lower));
}
inline bool ChannelStateTo(Series& r, const Series& x, const Series& lower, const Series& upper, const Series& aux) {
  return put(r, ChannelState(x, aux, lower, upper));
}
inline bool BandStateTo(Series& r, const Series& x, const Series& lower, const Series& upper) {
  return put(r, BandState(x, upper, lower));
}
inline bool BandStateLag2To(Series& r, const Series& x, const Series& lower, const Series& upper) {
  return put(r, BandStateLag2(x, upper, lower));
}
inline bool HeldCompareTo(Series& r, const Series& x, const Series& y) { return put(r, HeldCompare(x, y)); }
inline bool TwoBarChangeUnlessBelowTo(Series& r, const Series& s, int n, const Series& a, const Series& r2) {
  return put(r, TwoBarChangeUnlessBelow(s, r2, n, a));
}
inline bool TwoBarChangeUnlessAboveTo(Series& r, const Series& b, int n, const Series& a, const Series& s) {
  return put(r, TwoBarChangeUnlessAbove(b, s, n, a));
}
inline bool TwoBarRangeTo(Series& r, const Series& x) { return put(r, TwoBarRange(x)); }
inline bool TwoBarRangeBTo(Series& r, const Series& x) { return put(r, TwoBarRange(x)); }
inline bool UpVolumeTo(Series& r, const Series& x, const Series& v) { return put(r, UpVolume(x, v)); }
inline bool DownVolumeTo(Series& r, const Series& x, const Series& v) { return put(r, DownVolume(x, v)); }
inline bool RangePositionCarryTo(Series& result, const Series& z, const Series& m, const Series& r, const Series& lo,
                                 const Series& hi) {
  return put(result, RangePositionCarry(z, hi, m, r, lo));
}
inline bool FivePartAverageTimesTo(Series& result, const Series& a, const Series& m, const Series& c, const Series& r,
                                   const Series& b) {
  return put(result, FivePartAverageTimes(a, b, m, c, r));
}
inline bool AddOneAndHalfTo(Series& r, const Series& x, const Series& y) { return put(r, AddOneAndHalf(x, y)); }
inline bool TrendScoreTo(Series& r, const Series& x, const Series& z, const Series& y) {
  return put(r, TrendScore(x, y, z));
}
inline bool ScoreStepTo(Series& r, const Series& x, const Series& s) { return put(r, ScoreStep(x, s)); }
inline bool MarkSwingPoints(Series& r, const Series& highs, const Series& lows) {
  return put(r, MarkSwingPoints(highs, lows));
}
inline bool GoldenLevels(Series& r, const Series& highs, const Series& lows) {
  return put(r, GoldenLevels(highs, lows));
}

// ---- Trades: a signal s is positive while long and negative while short; an entry price e carries the sign of its
// position. Returns are in percent of the entry price; a purchase costs 0.15 %, a sale 0.45 %.

Series SignTurnsUp(const Series& x);  // 1 where x goes from below 0 to above it
inline Series SignTurnsUpB(const Series& x) { return SignTurnsUp(x); }
inline Series SignTurnsUpC(const Series& x) { return SignTurnsUp(x); }
Series SignDropMark(const Series& x, const Series& s);  // -1 where x goes from above 0 to below it, else s
Series EntryPriceCarry(const Series& p, const Series& s);
// Long and short entries have prices of their own, taken one bar (Lag2: two bars) before the turn.
Series EntryPrice(const Series& long_price, const Series& short_price, const Series& s);
Series EntryPriceLag2(const Series& long_price, const Series& short_price, const Series& s);
Series HeldReturn(const Series& p, const Series& e);
Series HeldReturnB(const Series& p, const Series& e);
inline Series HeldReturnC(const Series& p, const Series& e) { return HeldReturnB(p, e); }
// The bar on which the position turns: the old one closed and the new one opened at the price q, or at a price for
// buying and one for selling.
Series TurnReturn(const Series& p, const Series& q, const Series& e);
Series TurnReturn2(const Series& p, const Series& buy, const Series& e, const Series& sell);
Series TurnReturn2Lag2(const Series& p, const Series& buy, const Series& e, const Series& sell);

inline bool SignTurnsUpTo(Series& r, const Series& x) { return put(r, SignTurnsUp(x)); }
inline bool SignTurnsUpBTo(Series& r, const Series& x) { return put(r, SignTurnsUp(x)); }
inline bool SignTurnsUpCTo(Series& r, const Series& x) { return put(r, SignTurnsUp(x)); }
inline bool SignDropMarkTo(Series& r, const Series& x, const Series& s) { return put(r, SignDropMark(x, s)); }
inline bool EntryPriceCarryTo(Series& r, const Series& p, const Series& s) { return put(r, EntryPriceCarry(p, s)); }
inline bool EntryPriceTo(Series& r, const Series& long_price, const Series& s, const Series& short_price) {
  return put(r, EntryPrice(long_price, short_price, s));
}
inline bool EntryPriceLag2To(Series& r, const Series& long_price, const Series& s, const Series& short_price) {
  return put(r, EntryPriceLag2(long_price, short_price, s));
}
inline bool HeldReturnTo(Series& r, const Series& p, const Series& e) { return put(r, HeldReturn(p, e)); }
inline bool HeldReturnBTo(Series& r, const Series& p, const Series& e) { return put(r, HeldReturnB(p, e)); }
inline bool HeldReturnCTo(Series& r, const Series& p, const Series& e) { return put(r, HeldReturnB(p, e)); }
inline bool TurnReturnTo(Series& r, const Series& p, const Series& e, const Series& q) {
  return put(r, TurnReturn(p, q, e));
}
inline bool TurnReturn2To(Series& r, const Series& p, const Series& e, const Series& sell, const Series& buy) {
  return put(r, TurnReturn2(p, buy, e, sell));
}
inline bool TurnReturn2Lag2To(Series& r, const Series& p, const Series& e, const Series& sell, const Series& buy) {
  return put(r, TurnReturn2Lag2(p, buy, e, sell));
}

// ---- Trading day, price grid, dates

// The bars of a trading day of so many minutes; for today those begun by now. open: minutes after midnight.
int BarsOfToday(int open, int day_minutes, TrDateW date, int bar_minutes);
float TickPriceUp(float rate, float price);    // the limit-up price on the tick grid
float TickPriceDown(float rate, float price);  // the limit-down price, never below the limit
// (d + e) of c in percent when date a falls in the year of b or the one after, else 0.
float YearSpanPercent(TrDateW a, TrDateW b, float c, float d, float e);
Series SelectByDate(const Dates& dates, const Series& x, TrDateW key);
// Missing values replaced from the first bar on that is not later than the limit.
Series CopyUpToDate(const Dates& dates, const Series& x, PackedDateTime limit, bool only_values, float value);
// A missing value takes the next one behind it. With dates: from the first value on that has one.
Series FillGapsFromNext(const Dates& dates, const Series& x);

inline bool SelectByDateTo(Series& r, const Dates& dates, TrDateW key, const Series& x) {
  return put(r, SelectByDate(dates, x, key));
}

// ---- The rules of one trading indicator: 1 buy, -1 sell, 0 neither; W is what stands where no rule applies.

Series SignalRuleA(const Series& A, const Series& B, const Series& C, const Series& D, const Series& E,
                   const Series& F);
Series SignalRuleB(const Series& P, const Series& O, const Series& Q, const Series& R, const Series& S);
Series SignalRuleC(const Series& P, const Series& O, const Series& W, const Series& X, const Series& M,
                   const Series& S);
Series SignalRuleD(const Series& C, const Series& B, const Series& W, const Series& G, const Series& H, const Series& A,
                   const Series& J, const Series& K, const Series& L, const Series& U, const Series& V);
Series SignalRuleE(const Series& E, const Series& D, const Series& Y, const Series& Z, const Series& W, const Series& M,
                   const Series& T, const Series& U);
// c1 to c4 and p1 to p4 are thresholds for C and P one to four bars back, u the direction.
Series SignalRuleF(const Series& C, const Series& P, const Series& c4, const Series& c3, const Series& c2,
                   const Series& c1, const Series& p4, const Series& p3, const Series& p2, const Series& p1,
                   const Series& u, const Series& T);

inline bool SignalRuleATo(Series& r, const Series& A, const Series& C, const Series& D, const Series& E,
                          const Series& F, const Series& B) {
  return put(r, SignalRuleA(A, B, C, D, E, F));
}
inline bool SignalRuleBTo(Series& r, const Series& P, const Series& Q, const Series& R, const Series& S,
                          const Series& O) {
  return put(r, SignalRuleB(P, O, Q, R, S));
}
inline bool SignalRuleCTo(Series& r, const Series& P, const Series& W, const Series& X, const Series& M,
                          const Series& S, const Series& O) {
  return put(r, SignalRuleC(P, O, W, X, M, S));
}
inline bool SignalRuleDTo(Series& r, const Series& C, const Series& W, const Series& G, const Series& H,
                          const Series& A, const Series& J, const Series& K, const Series& L, const Series& U,
                          const Series& V, const Series& B) {
  return put(r, SignalRuleD(C, B, W, G, H, A, J, K, L, U, V));
}
inline bool SignalRuleETo(Series& r, const Series& E, const Series& Y, const Series& Z, const Series& W,
                          const Series& M, const Series& T, const Series& U, const Series& D) {
  return put(r, SignalRuleE(E, D, Y, Z, W, M, T, U));
}
inline bool SignalRuleFTo(Series& r, const Series& C, const Series& c4, const Series& c3, const Series& c2,
                          const Series& c1, const Series& p4, const Series& p3, const Series& p2, const Series& p1,
                          const Series& u, const Series& T, const Series& P) {
  return put(r, SignalRuleF(C, P, c4, c3, c2, c1, p4, p3, p2, p1, u, T));
}

}  // namespace TGxCALC
