#pragma once
// How often a pattern matched in the past, and what the price did afterwards.
#include "foundation/Series.h"

struct LikenessTrial {
  int matches = 0;       // bars whose likeness is above the threshold
  TArrayOfDouble rises;  // the mean in percent, for each number of bars after a match; 0 when none has a later close
};
// Both series newest first.
LikenessTrial TryLikeness(const TArrayOfSingle& likeness, const TArrayOfSingle& closes, float threshold,
                          const TArrayOfInteger& bars_after);
