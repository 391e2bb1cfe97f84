#pragma once
// The mathematics of series. Every operation is free of state and may run in any thread.
//
// A series is oldest first (index 0 the oldest bar) unless its operation says newest first. A missing value gives a
// missing value at its own bar and never spoils the bars after it. Unless told otherwise a result is as long as the
// first series, and empty when nothing can be computed: a period out of range, no value at all, or series of unequal
// length. An index outside a series counts as a missing value.
#include <cstdint>
#include <initializer_list>
#include <limits>
#include <span>
#include <utility>
#include <vector>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"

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

// The tail of a calculation whose source was fetched with more bars than asked for: blanks the first n - 1 results
// from the source's first value on (from its last value on when not reversed), reverses, and cuts `drop` bars off the
// end.
void TrimSeriesWindow(Series& result, const Series& source, bool reverse, int drop, int n);

// ---- Single values

// b / a, or the default where that cannot be told (a missing value, an a within 0.000001 of 0).
float SafeDivide(float otherwise, float a, float b);
inline float Ratio(double a, double b) { return SafeDivide(0, static_cast<float>(b), static_cast<float>(a)); }  // a / b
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

// ---- Trading day, price grid, dates

// The bars of a trading day of so many minutes; for today those begun by now. open: minutes after midnight.
int BarsOfToday(int open, int day_minutes, TrDateW date, int bar_minutes);
float TickPriceUp(float rate, float price);    // the limit-up price on the tick grid
float TickPriceDown(float rate, float price);  // the limit-down price, never below the limit
// (d + e) of c in percent, but 0 when date a lies two calendar years or more after b.
float YearSpanPercent(TrDateW a, TrDateW b, float c, float d, float e);
Series SelectByDate(const Dates& dates, const Series& x, TrDateW key);
// Missing values replaced from the first bar on that is not later than the limit.
Series CopyUpToDate(const Dates& dates, const Series& x, PackedDateTime limit, bool only_values, float value);
// A missing value takes the next one behind it. With dates: from the first value on that has one.
Series FillGapsFromNext(const Dates& dates, const Series& x);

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

}  // namespace TGxCALC
