#pragma once
// How often a condition held, and what the close did afterwards.
#include <vector>

#include "foundation/Series.h"

struct RisesAfterHits {
  int hits = 0;
  std::vector<double> percent;  // the mean rise for each horizon; 0 where no hit has a close so many bars later
};
// The series are newest first. A condition holds where it is not 0, a pattern where its likeness is above the
// threshold.
RisesAfterHits TryCondition(const TArrayOfSingle& condition, const TArrayOfSingle& close,
                            const TArrayOfInteger& horizons);
RisesAfterHits TryLikeness(TArrayOfSingle likeness, const TArrayOfSingle& close, float threshold,
                           const TArrayOfInteger& horizons);
