#pragma once
// The indicators. Each line of an indicator has a function code; its kernel turns the series that the line is made of
// into one series. The kernels keep no state and may run in any thread.
#include <span>

#include "foundation/Series.h"

namespace TGxIDXCALC {

struct Call {
  int code;                            // of the line wanted
  std::span<const TArrayOfSingle> in;  // series over the same bars, in the order that the code's kernel asks for
  std::span<const float> par = {};
  int warm = 0;  // how many more bars than it needs the caller fetched in front, so that averages can settle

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
// bars back), the axis holds the bars' date-time values bit for bit,
// newest first.
TArrayOfSingle CalcBarsBetweenDates(int period, const TArrayOfSingle& axis, const TArrayOfSingle& first,
                                    const TArrayOfSingle& second);
inline bool CalcBarsBetweenDatesTo(TArrayOfSingle& result, int period, const TArrayOfSingle& axis,
                                   const TArrayOfSingle& first, const TArrayOfSingle& second) {
  result = CalcBarsBetweenDates(period, axis, first, second);
  return !result.empty();
}

}  // namespace TGxIDXCALC
