#pragma once
// The indicators. Each line of an indicator has a function code; its kernel turns the series that the line is made of
// into one series. Some indicators compute all their lines at once and keep them for the next request. Everything here
// may run in any thread.
#include <span>
#include <string>
#include <string_view>

#include "foundation/time/TGxUnionDate.h"

namespace TGxIDXCALC {

struct Call {
  int code;                            // of the line wanted
  std::span<const TArrayOfSingle> in;  // series over the same bars, in the order that the code's kernel asks for
  std::span<const float> par = {};
  int warm = 0;  // how many more bars than it needs the caller fetched in front, so that averages can settle
  bool newest_first = true;  // told only to the window functions, which take both orders

  // A parameter as a number of bars, to the nearest, halves to the even one; 0 when it is absent or makes no sense.
  int period(std::size_t i) const;
};

// The line, as long as its first series unless its kernel says otherwise. Empty when the code is unknown, a series is
// missing or a period is out of range. Throws std::range_error when a value grows beyond all numbers.
// Each kernel states the order of its series and of its result in kernels.h.
TArrayOfSingle RunKernel(const Call& call);

// The element-wise functions of formulas, for one or two values; a missing value when there is no result.
float CalcMathFunction(int code, std::span<const float> values);

// How many bars lie between two dates, both counted. The dates are numbers (year, month, day; at most 9999: so many
// bars back), the axis holds the bars' date-time values bit for bit, newest first.
TArrayOfSingle CalcBarsBetweenDates(int period, const TArrayOfSingle& axis, const TArrayOfSingle& first,
                                    const TArrayOfSingle& second);
inline bool CalcBarsBetweenDatesTo(TArrayOfSingle& result, int period, const TArrayOfSingle& axis,
                                   const TArrayOfSingle& first, const TArrayOfSingle& second) {
  result = CalcBarsBetweenDates(period, axis, first, second);
  return !result.empty();
}

// ---- Indicators that compute all their lines at once

// What a result is kept for, besides its parameters and series.
struct BatchKey {
  std::string security;
  int period = 0;          // of the bars
  PackedDateTime end = 0;  // of the newest bar
  int last_index = 0;      // of each line
};

struct BatchCall {
  BatchKey key;
  std::span<const TArrayOfSingle> in;  // oldest first, all of one length
  std::span<const float> par = {};
  bool use_cache = true;
};

// Each of these fills `lines` and answers true; or a series or parameter is missing or out of range, and it answers
// false and leaves them empty. The lines are oldest first and have last_index + 1 values. The newest bar stands in the
// last place: a line shows the end of a longer history and has no values in front of a shorter one. `extra` is what
// the bar after the newest would go on from.

// High, low, close; n of the signal, of the fast and of the slow average. Lines: the fast average minus the slow one,
// its signal, the distance of both. Extra: the two averages. Here a history shorter than the lines stands at their
// start.
bool CalcMACD(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra);
// High, low, close; n of the range, of K and of D. Lines: RSV, K, D, J. Extra: the highest high and the lowest low of
// the newest n - 1 bars, K, D.
bool DO_CALC_D2_BATCH_faIDX0006ABCD(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra);
// High, low, close; n. Lines: DI+, DI-, ADX, ADXR. Extra: the smoothed rises and falls.
bool CalcDMI(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra);
// Close; n, width in deviations. Lines: upper, middle, lower. Extra: the sum of the newest n - 1 closes and that of
// their squares.
bool DO_CALC_D2_BATCH_faIDX0034ABC(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra);
// High, low, close; n, width in deviations. The same channel around the weighted price. Extra: the newest close, upper
// and lower value, then the newest n - 1 weighted prices.
bool CalcIDX0509(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra);

// Date-time values, reference price, close, price change. Lines, with one value for each block: the price at its start
// and at its end, 1 up or -1 down, and its days as bits: the one that closed it above the first after the block before.
// The first block has no days.
bool CalcThreeLineBreak(const BatchCall& call, TArraysOfSingle& lines);
// Open, close. Lines: the higher and the lower of the close and the one before it, 1 up, -1 down or 0 undecided.
bool CalcTowerLine(const BatchCall& call, TArraysOfSingle& lines);

// What trading by a signal would have earned: the one of seventeen statistics that the code and the first parameter
// name; empty when they name none. It begins `lead` bars after the series.
// Signal (above 0 buys, below 0 sells), one not read, the price for buying, the price for selling, high, low, close;
// line or mode, then in millionths the stop-loss, the take-profit and the cost of buying and of selling.
// Continuous: one run of trades from the first result on. Else each result has a run of its own over the last `window`
// bars, 1000 at most.
TArrayOfSingle DO_KALC_D2_FAIDX_E0061(int code, const BatchCall& call, int window, int lead, bool continuous);

// ---- The lines kept: the last 100, each to be found until its five seconds are over

std::string MakeBufferKey(const BatchKey& key, std::string_view line);
bool ReadStockObjBuffer(const BatchKey& key, std::string_view line, TArrayOfSingle& series);  // false: none, or empty
void WriteStockObjBuffer(const BatchKey& key, std::string_view line, const TArrayOfSingle& series);

// One series for each function code and, with_extra, one more behind them. All are found, or none.
bool GetCachedResult(const BatchKey& key, std::span<const int> codes, std::span<const int> parameters, bool with_extra,
                     TArraysOfSingle& result);
void PutCachedResult(const BatchKey& key, std::span<const int> codes, std::span<const int> parameters, bool with_extra,
                     const TArraysOfSingle& series);

}  // namespace TGxIDXCALC
