#include "foundation/values/utility_series.h"

#include <algorithm>
#include <cmath>

#include "foundation/time/TGxDTU.h"

int TGxU::PeriodsForDecay(int n, double m, double x) {
  if (n < 2 || !(m > 0) || !(x > 0)) return 1;
  const auto kept = static_cast<float>((n - 1) / (n + m - 1));  // of an error, from one period to the next
  return std::max(1, 1 + ToInteger(std::log(0.001 / x) / std::log(static_cast<double>(kept))));
}

TArrayOfSingle TGxU::YtdToQuarterly(bool newest_first, const TArrayOfSingle& dates, const TArrayOfSingle& values) {
  const auto date = [&](std::ptrdiff_t i) {
    return TGxUnionDate::Decode(TGxDTU::DateWordOf(AsDateTime(dates[static_cast<std::size_t>(i)])));
  };
  const std::ptrdiff_t count = std::min(std::ssize(dates), std::ssize(values));
  TArrayOfSingle result = values;
  for (std::ptrdiff_t i = 0; i < count; ++i) {
    float& value = result[static_cast<std::size_t>(i)];
    if (!HasValue(value) || date(i).month <= 3) continue;
    const std::ptrdiff_t before = newest_first ? i + 1 : i - 1;
    const bool has_quarter_before =
        before >= 0 && before < count && date(before).year == date(i).year && date(before).month == date(i).month - 3;
    const float reached = has_quarter_before ? values[static_cast<std::size_t>(before)] : kNoValue;
    value = HasValue(reached) ? value - reached : kNoValue;
  }
  return result;
}

int TGxU::FindLastValue(std::span<const float> window, int start, int count) {
  const int last = std::min(count, static_cast<int>(window.size())) - 1;
  for (int k = last; k >= 0 && start + k >= 0; --k)
    if (HasValue(window[static_cast<std::size_t>(k)])) return start + k;
  return -1;
}

int TGxU::LastCommonValueIndex(TGxNAN::SeriesList windows, int start, int count) {
  int lowest = -1;
  for (const auto& window : windows) {
    const int last = FindLastValue(window, start, count);
    if (last >= 0 && (lowest < 0 || last < lowest)) lowest = last;
  }
  return lowest;
}

std::optional<TGxU::ValueRange> TGxU::MinMaxOfArrays(TGxNAN::SeriesList arrays, bool count_zeros, int start, int end) {
  ValueRange range{-2147483648.0f, 2147483648.0f};
  for (const auto& array : arrays) {
    if (array.empty()) continue;
    const int size = static_cast<int>(array.size());
    const int last = end < start ? size - 1 : std::min(end, size - 1);
    if (last > 0 && last < start) start = last;
    for (int i = std::max(0, start); i <= last; ++i) {
      const float value = array[static_cast<std::size_t>(i)];
      if (!HasValue(value) || (value == 0 && !count_zeros)) continue;
      range.max = std::max(range.max, value);
      range.min = std::min(range.min, value);
    }
  }
  if (range.max <= range.min) return {};
  return range;
}

namespace {

template <class Beyond>
bool BeyondRecent(std::span<const float> values, int i, float x, Beyond beyond) {
  bool any = false;
  for (int k = std::max(0, i - 2); HasValue(x) && k <= i && k < std::ssize(values); ++k) {
    const float value = values[static_cast<std::size_t>(k)];
    if (!HasValue(value)) continue;
    if (!beyond(x, value)) return false;
    any = true;
  }
  return any;
}

}  // namespace

bool TGxU::IsAboveRecentHigh(std::span<const float> values, int i, float x) {
  return BeyondRecent(values, i, x, std::greater<>());
}
bool TGxU::IsBelowRecentLow(std::span<const float> values, int i, float x) {
  return BeyondRecent(values, i, x, std::less<>());
}
