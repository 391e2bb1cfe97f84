#pragma once
// Comparing series in tests.
#include <gtest/gtest.h>

#include "foundation/Series.h"

inline constexpr float _ = kNoValue;

// The same gaps, and values within a hundred-thousandth of their size or of 1.
inline testing::AssertionResult Near(const TArrayOfSingle& got, const TArrayOfSingle& wanted, double tolerance = 1e-5) {
  if (got.size() != wanted.size())
    return testing::AssertionFailure() << got.size() << " values for " << wanted.size() << ": "
                                       << testing::PrintToString(got);
  for (std::size_t i = 0; i < got.size(); ++i) {
    if (std::bit_cast<int>(got[i]) == std::bit_cast<int>(wanted[i])) continue;
    if (!(std::fabs(got[i] - wanted[i]) <= tolerance * std::max(1.0f, std::fabs(wanted[i]))))
      return testing::AssertionFailure() << "at " << i << " " << got[i] << " for " << wanted[i] << " in "
                                         << testing::PrintToString(got);
  }
  return testing::AssertionSuccess();
}
