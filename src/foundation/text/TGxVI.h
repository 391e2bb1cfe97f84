#pragma once
// Tests of indexes and ranges.
#include <algorithm>

#include "foundation/text/StringList.h"
#include "foundation/values/TGxNAN.h"

namespace TGxVI {

template <class T>
constexpr bool InRange(const T& value, const T& lo, const T& hi) {
  return lo <= value && value <= hi;
}
template <class Array>
constexpr bool ValidArrayIndex(const Array& array, std::ptrdiff_t i) {
  return i >= 0 && i < std::ssize(array);
}
inline bool ValidIndex(const StringList& list, int i) { return i >= 0 && i < list.Count(); }
inline bool InRangeAll(TGxNAN::SeriesList series, std::ptrdiff_t i) {  // true when there is no series
  return std::ranges::all_of(series, [i](const auto& one) { return ValidArrayIndex(one, i); });
}

}  // namespace TGxVI
