#pragma once
// The numbers behind the golden-section drawings.
#include <cmath>
#include <iterator>

namespace gold {

// The i-th level of a range: 0 is its low, 6 its high, others lie between and beyond.
constexpr double Ratio(int i) {
  constexpr double kRatios[] = {0, 0.191, 0.382, 0.5, 0.618, 0.809};
  const double part = kRatios[i % 6 < 0 ? -(i % 6) : i % 6];
  return i > 0 ? i / 6 + part : i / 6 - part;
}

// How many bars a period lies from its beginning.
inline constexpr int kPeriods[] = {0, 5, 8, 13, 21, 34, 55, 89, 144, 233, 377, 610, 987, 1597, 2584, 4181, 6765};
inline constexpr int kPeriodCount = static_cast<int>(std::size(kPeriods));

// The prices that belong to a period, above and below the one where it begins.
struct Band {
  double upper, lower;
};
inline Band PeriodBand(double price, int i, bool log) {
  if (log) return {price * std::exp(i / 16.0), price * std::exp(-i / 16.0)};
  return {price + price * 0.191 * i / 2, price - price * 0.191 * i / 2};
}

}  // namespace gold
