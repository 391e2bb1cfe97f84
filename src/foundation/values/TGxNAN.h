#pragma once
// Tests for the marker of a missing value, also where a series or a column may be missing.
#include <initializer_list>
#include <span>

#include "foundation/Series.h"

namespace TGxNAN {

using SeriesList = std::initializer_list<std::span<const float>>;  // ColumnIsNaN({open, close}, i)

// Floats, integers and record fields of 32 bits alike.
template <class... T>
constexpr bool AnyIsNaN(const T&... values) {
  return ((std::bit_cast<std::uint32_t>(values) == kNoValueBits) || ...);
}

inline bool IsNaNAt(std::span<const float> series, std::ptrdiff_t i) {  // true beyond its ends too
  return i < 0 || i >= std::ssize(series) || !HasValue(series[static_cast<std::size_t>(i)]);
}

// True when a series lacks a value there, and when there is no series.
template <class List>
bool AnyNaNAt(const List& series, std::ptrdiff_t column) {
  for (const auto& one : series)
    if (IsNaNAt(one, column)) return true;
  return std::empty(series);
}
inline bool ColumnIsNaN(SeriesList series, std::ptrdiff_t column) { return AnyNaNAt(series, column); }
inline bool AnyNaNAtColumn(std::ptrdiff_t column, SeriesList series) { return AnyNaNAt(series, column); }

}  // namespace TGxNAN
