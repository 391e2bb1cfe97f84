#pragma once
// How often a condition held, and what the close did afterwards.
#include <vector>

#include "foundation/Series.h"

struct RisesAfterHits {
  int hits = 0;
  std::vector<double> percent;  // the mean rise for each horizon; 0 where no hit has a close so many bars later
};
RisesAfterHits TryCondition(const TArrayOfSingle& condition, const TArrayOfSingle& close,  // both newest first
                            const TArrayOfInteger& horizons);
