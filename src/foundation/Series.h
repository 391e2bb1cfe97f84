#pragma once
// The arrays that carry data through the program, and the marker of a missing value.
#include <bit>
#include <cmath>
#include <cstdint>
#include <limits>
#include <string>
#include <type_traits>
#include <vector>

using Bytes = std::vector<std::uint8_t>;
using TArrayOfByte = Bytes;
using TArrayOfBoolean = std::vector<std::uint8_t>;  // 0 or 1
using TArrayOfWord = std::vector<std::uint16_t>;
using TArrayOfInteger = std::vector<std::int32_t>;
using TArrayOfSingle = std::vector<float>;  // a series; empty: no values are available
using TArrayOfDouble = std::vector<double>;
using TArrayOfString = std::vector<std::string>;
using TArraysOfByte = std::vector<TArrayOfByte>;
using TArraysOfInteger = std::vector<TArrayOfInteger>;
using TArraysOfSingle = std::vector<TArrayOfSingle>;
using TArray3DOfSingle = std::vector<TArraysOfSingle>;

// A missing value is one bit pattern. As a float it is a NaN, so it is asked for by its bits only, and before any
// comparison, negation or fabs: these answer false or turn it into another NaN.
inline constexpr std::uint32_t kNoValueBits = 0xFFFFFFFF;
inline constexpr float kNoValue = std::bit_cast<float>(kNoValueBits);
constexpr bool HasValue(float v) { return std::bit_cast<std::uint32_t>(v) != kNoValueBits; }

// The only way from a floating value to an integer: cut toward zero, held inside the type; a NaN gives 0.
template <class T = int>
constexpr T ToInteger(double v) {
  static_assert(std::is_integral_v<T>);
  using Limits = std::numeric_limits<T>;
  if (v != v) return 0;
  if (v <= static_cast<double>(Limits::min())) return Limits::min();
  if (v >= static_cast<double>(Limits::max())) return Limits::max();
  return static_cast<T>(v);
}
// The same, to the nearest integer; halves go to the even one.
template <class T = int>
T RoundToInteger(double v) {
  return ToInteger<T>(std::nearbyint(v));
}
