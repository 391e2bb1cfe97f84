#pragma once
// What the charts that span one trading day share.
#include "foundation/Series.h"

class ToPict;

// Buying and selling of each minute as bars, the larger behind; for the account kinds 10 and 11 their difference.
struct PairedScale {
  float min, max, left, right;
};
void DrawValueScale(ToPict& pane, TArrayOfSingle buying, TArrayOfSingle selling, PairedScale scale);

bool IsTodayDataDay();
