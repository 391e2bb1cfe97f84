#include "indicators/catalogue/TGxKOVAU.h"

#include <algorithm>
#include <cmath>

#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/by_indicator.h"

namespace {

template <class Better>
bool Extreme(std::span<const TArrayOfSingle> list, bool include_zeros, float& value, int& position, int to, int from,
             std::span<const int> selectors, Better better) {
  value = kNoValue;
  position = -1;
  for (const int selector : selectors) {
    if (selector < 0 || selector >= std::ssize(list)) continue;
    const TArrayOfSingle& series = list[static_cast<std::size_t>(selector)];
    for (int i = std::min(to, static_cast<int>(series.size()) - 1); i >= std::max(from, 0); --i) {
      const float v = series[static_cast<std::size_t>(i)];
      if (!HasValue(v) || (v == 0 && !include_zeros) || (position >= 0 && !better(v, value))) continue;
      value = v;
      position = i;
    }
  }
  return position >= 0;
}

}  // namespace

TArraysOfSingle TGxKOVAU::SelectArrays(std::span<const TArrayOfSingle> list, std::span<const int> selectors) {
  TArraysOfSingle selected;
  for (const int i : selectors)
    if (i >= 0 && i < std::ssize(list)) selected.push_back(list[static_cast<std::size_t>(i)]);
  return selected;
}

bool TGxKOVAU::HighestOf(std::span<const TArrayOfSingle> list, bool include_zeros, float& value, int& position, int to,
                         int from, std::span<const int> selectors) {
  return Extreme(list, include_zeros, value, position, to, from, selectors, std::greater<float>());
}

bool TGxKOVAU::LowestOf(std::span<const TArrayOfSingle> list, bool include_zeros, float& value, int& position, int to,
                        int from, std::span<const int> selectors) {
  return Extreme(list, include_zeros, value, position, to, from, selectors, std::less<float>());
}

bool TGxKOVAU::HighLowOfSlot(const TrDispInfo& record, std::span<const TArrayOfSingle> series, bool include_zeros,
                             float& low, float& high, int& position, int to, int from, int item) {
  // Signal arrows stand at prices of their own, in two further series.
  const bool arrows = item >= 0 && item < TrDispInfo::kItems && IsInFamily(record.IdxChartTypes[item], GT_ARROW);
  const int own[] = {item}, levels[] = {2 * item - 1, 2 * item};
  const std::span<const int> selectors = arrows ? std::span<const int>(levels) : std::span<const int>(own);
  HighestOf(series, include_zeros, high, position, to, from, selectors);
  LowestOf(series, include_zeros, low, position, to, from, selectors);
  return true;
}

bool TGxKOVAU::IsValidRecord(const TrDispInfo& record, bool log_scale) {
  return log_scale && IsInFamily(record.MainChartType, GT_KLINE) && record.WorldTop > 0 && record.WorldBottom > 0;
}

bool TGxKOVAU::PadValueRange(const TrDispInfo* record, int total, bool log_scale, float& high, float& low, int margin) {
  if (!HasValue(high) || !HasValue(low)) return false;
  const bool log = record && IsValidRecord(*record, log_scale) && high > 0 && low > 0;
  double top = log ? std::log(high) : high, bottom = log ? std::log(low) : low;
  if (margin < total) {
    const double extra = (top - bottom) * margin / (total - margin);
    top += extra;
    bottom -= extra;
  }
  high = static_cast<float>(log ? std::exp(top) : top);
  low = static_cast<float>(log ? std::exp(bottom) : bottom);
  return high > low;
}

int TGxKOVAU::FieldPeriodMask(int period, int indicator) {
  constexpr int kAll = 0x1F80;  // items 7 to 12
  if (period < 0 || period > 13) return kAll;
  static constexpr ByIndicator kSets[] = {
      {0x0000, {0, 400, 600, 621, 705, 805, 808, 809}},
      {0x0080, {1, 402, 603}},
      {0x1A00, {100}},
      {0x1E00, {102, 103, 306, 307}},
      {0x0180, {104, 501, 623}},
      {0x1E80, {108, 110, 111}},
      {0x1C80, {109, 300, 301, 302, 303}},
      {0x0200, {112, 116}},
      {0x1D80, {202}},
      {0x1B80, {601, 602}},
      {0x0780, {612}},
      {0x0380, {620}},
  };
  return ValueFor(indicator, kSets, kAll);
}
