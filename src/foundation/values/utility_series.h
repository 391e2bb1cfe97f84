#pragma once
// The general utilities that scan series with gaps.
#include <concepts>
#include <optional>
#include <span>

#include "foundation/Series.h"
#include "foundation/values/TGxNAN.h"

namespace TGxU {

// How many periods back a running average with the weight m / (n + m - 1) must start so that a first error of the
// size x falls below a thousandth; at least 1.
int PeriodsForDecay(int n, double m, double x);

// Room above and below a range, as parts of the wider one. False, and nothing changed, when there is no range.
template <std::floating_point T>
bool AddRangeMargins(T& max, T& min, double top, double bottom) {
  if (!(max > min) || top >= 1 || bottom >= 1) return false;
  const double low = min, high = max, range = high - low;
  max = static_cast<T>(low + range / (1 - top));
  min = static_cast<T>(high - range / (1 - bottom));
  return max > min;
}

// Figures that add up from January on become those of each quarter: what the quarter before had reached is taken
// off. Without it there is no telling: missing. The dates are date-time values.
TArrayOfSingle YtdToQuarterly(bool newest_first, const TArrayOfSingle& dates, const TArrayOfSingle& values);

// A window holds the elements from `start` on. The index of its last value among the `count` elements; -1: none.
int FindLastValue(std::span<const float> window, int start, int count);
int LastCommonValueIndex(TGxNAN::SeriesList windows, int start, int count);  // the lowest of theirs

// The range of the values from `start` to `end`; an end before the start means to the end of each series. A series
// that ends before the start moves it there, for those behind it too. None when all values are the same.
struct ValueRange {
  float max, min;
};
std::optional<ValueRange> MinMaxOfArrays(TGxNAN::SeriesList arrays, bool count_zeros, int start, int end);

// Above or below all of the values at i, i - 1 and i - 2.
bool IsAboveRecentHigh(std::span<const float> values, int i, float x);
bool IsBelowRecentLow(std::span<const float> values, int i, float x);

}  // namespace TGxU
