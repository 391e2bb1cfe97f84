#include "screens/tables/sectors/sector_shares.h"

#include <algorithm>

using namespace turnover_slots;

void RankByTurnover(TarKovaFile& rows, float market_turnover) {
  std::ranges::stable_sort(rows, std::greater(), [](const TrKovaFile& row) {
    const float turnover = row.Values[kTurnover];
    return HasValue(turnover) ? turnover : -1;
  });
  for (int rank = 0; TrKovaFile & row : rows) {
    row.Values[kRank] = static_cast<float>(rank++);
    if (const float turnover = row.Values[kTurnover]; HasValue(turnover) && HasValue(market_turnover))
      row.Values[kShare] = market_turnover > 0 ? static_cast<float>(turnover * 100.0 / market_turnover) : 0.0f;
  }
}

ValueRange RangeOfBars(const TArrayOfSingle& values, float margin) {
  ValueRange range;
  for (const float value : values)
    if (HasValue(value)) range = {std::min(range.low, value), std::max(range.high, value)};
  if (range.low == range.high) return {-1, 1};
  const float more = (range.high - range.low) * margin;
  return {range.low - more, range.high + more};
}

std::vector<PieSlice> PieSlices(std::span<const TrKovaFile> rows) {
  constexpr double kWhole = 100;
  std::vector<PieSlice> slices;
  double filled = 0;
  for (int rank = 0; rank < kNamedSlices && rank < std::ssize(rows) && filled < kWhole; ++rank) {
    const float share = rows[static_cast<std::size_t>(rank)].Values[kShare];
    if (!HasValue(share) || share <= 0) continue;
    slices.push_back({rank, filled, std::min(filled + share, kWhole)});
    filled = slices.back().to;
  }
  if (filled > 0 && filled < kWhole) slices.push_back({kNamedSlices, filled, kWhole});
  return slices;
}
