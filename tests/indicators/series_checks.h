#pragma once
// What the tests of the indicators share.
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <random>

#include "foundation/Series.h"

inline testing::AssertionResult Near(const TArrayOfSingle& got, const TArrayOfSingle& want) {
  bool same = got.size() == want.size();
  for (std::size_t i = 0; same && i < got.size(); ++i)
    same = HasValue(want[i]) ? std::fabs(got[i] - want[i]) <= 1e-5 * std::max(1.0f, std::fabs(want[i]))
                             : !HasValue(got[i]);
  if (same) return testing::AssertionSuccess();
  const auto text = [](const TArrayOfSingle& x) {
    std::string result;
    for (float v : x) result += HasValue(v) ? " " + std::to_string(v) : " _";
    return result;
  };
  return testing::AssertionFailure() << "got" << text(got) << "\nwant" << text(want);
}

// Prices that wander, as a history of that length; each series of a bar its own.
inline TArraysOfSingle Prices(int series, int length) {
  std::mt19937 random(42);
  std::normal_distribution<float> step(0, 1);
  TArraysOfSingle result(series, TArrayOfSingle(length));
  for (int i = 0; i < length; ++i)
    for (auto& x : result) x[i] = std::max(1.0f, (i > 0 ? x[i - 1] : 50) + step(random));
  return result;
}

// The same without some bars: none, all, the oldest, the newest, one, every second, most.
constexpr int kGapPatterns = 7;
inline TArraysOfSingle PricesWithGaps(int series, int length, int pattern) {
  TArraysOfSingle result = Prices(series, length);
  for (int i = 0; i < length; ++i) {
    const bool missing[kGapPatterns] = {false, true, i < 3, i >= length - 3, i == length / 2, i % 2 == 0, i % 5 < 4};
    for (auto& x : result)
      if (missing[pattern]) x[i] = kNoValue;
  }
  return result;
}
