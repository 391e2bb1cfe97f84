#pragma once
// Calculating with prices that are stored as singles.
#include <algorithm>
#include <cmath>

// The decimals that a price of that size, or a difference of such prices, stands for: a single loses the last digits.
inline double WithItsDecimals(double value, double size) {
  constexpr double kSmallPrices = 512;  // have up to four decimals, all others two
  constexpr double kWhole = 3LL << 51;  // adding it leaves no room for a fraction
  const double steps = size < kSmallPrices ? 1e4 : 1e2;
  return (value * steps + kWhole - kWhole) / steps;
}
// a - b, where 57.1 + 0.1 would not be 57.2.
inline float PriceDifference(float a, float b) {
  return static_cast<float>(WithItsDecimals(static_cast<double>(a) - b, std::max(std::fabs(a), std::fabs(b))));
}
// A move of 10 % is exactly 10.
inline float PercentOfPrice(double move, double price) {
  return price > 0 ? static_cast<float>(WithItsDecimals(move, price) / WithItsDecimals(price, price) * 100) : 0;
}
