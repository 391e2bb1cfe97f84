#pragma once
// The arithmetic of the two sector screens: shares and ranks, the range of a bar chart, the slices of the pie.
#include <span>
#include <vector>

#include "foundation/Series.h"
#include "records/layouts/result_records.h"

namespace turnover_slots {
enum { kTurnover, kChange, kShare, kRank };
}
inline constexpr int kNamedSlices = 7;  // the largest sectors; one more slice stands for all the others

// Fills in the share of the market's turnover and the rank from 0, and orders the rows by it: the largest first.
void RankByTurnover(TarKovaFile& rows, float market_turnover);

struct ValueRange {
  float low = 0, high = 0;
};
// From or to 0, with all the values that are there; wider at both ends by that share of itself. Never empty.
ValueRange RangeOfBars(const TArrayOfSingle& values, float margin);

struct PieSlice {
  int rank;         // kNamedSlices: the others
  double from, to;  // percent of the circle
};
// For rows in the order of their rank. A sector without a share has no slice, and without any there is no pie.
std::vector<PieSlice> PieSlices(std::span<const TrKovaFile> rows);
