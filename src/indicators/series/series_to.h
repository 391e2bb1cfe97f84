#pragma once
// The operations of TGxCALC.h in a second form, ending in To: it puts the series into its first argument (which may be
// one of the inputs) and answers whether it holds anything. Mind that these forms take some arguments in another order;
// all of them are series, so the compiler cannot tell.
#include "indicators/series/TGxCALC.h"

namespace TGxCALC {

// ---- Making, filling, turning, shifting

inline bool CopySeriesTo(Series& r, const Series& x) { return put(r, CopySeries(x)); }
inline bool ReverseSeriesTo(Series& r, const Series& x) { return put(r, ReverseSeries(x)); }
inline bool SinglesToDoublesTo(TArrayOfDouble& r, const Series& x) { return put(r, SinglesToDoubles(x)); }
inline bool LagSeriesTo(Series& r, const Series& x, int n) { return put(r, LagSeries(x, n)); }
inline bool ReplaceNaNTo(Series& r, const Series& x, float value) { return put(r, ReplaceNaN(x, value)); }

// ---- Element by element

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

// ---- Oscillators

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

// ---- Trades: a signal s is positive while long and negative while short; an entry price e carries the sign of its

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

inline bool SelectByDateTo(Series& r, const Dates& dates, TrDateW key, const Series& x) {
  return put(r, SelectByDate(dates, x, key));
}

// ---- The rules of one trading indicator: 1 buy, -1 sell, 0 neither; W is what stands where no rule applies.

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
