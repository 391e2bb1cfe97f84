#include "calc_manager/bar_ranges.h"

#include "foundation/time/TGxDTU.h"

namespace {

constexpr PackedDateTime kMostCount = 10000, kWholeDay = 0xFFFF;
constexpr BarSpan kNoBars{0, -1};

bool IsCount(PackedDateTime value) { return value <= kMostCount; }
bool IsDated(PackedDateTime value) {
  return value != kNoValueBits && TGxUnionDate::IsDateWord(TGxDTU::DateWordOf(value));
}

// The bars from the oldest that is not earlier to the newest that is not later; without such a bar, first > last.
BarSpan Around(const Bars& bars, PackedDateTime value) {
  if (IsCount(value)) {
    const int bar = bars.size() - 1 - static_cast<int>(value);
    return {std::max(bar, 0), std::max(bar, -1)};
  }
  const bool whole_day = TGxDTU::TimeWordOf(value) == 0 || TGxDTU::TimeWordOf(bars.when.back()) == 0;
  if (!whole_day) return {bars.NotEarlierThan(value), bars.NotLaterThan(value)};
  return {bars.NotEarlierThan(value & ~kWholeDay), bars.NotLaterThan(value | kWholeDay)};
}

}  // namespace

BarSpan BarsWithin(const Bars& bars, DateRange range) {
  const auto usable = [](PackedDateTime value) { return IsCount(value) || IsDated(value); };
  if (bars.empty() || !usable(range.start) || !usable(range.end)) return kNoBars;
  const BarSpan a = Around(bars, range.start), b = Around(bars, range.end);
  return {std::min(a.first, b.first), std::max(a.last, b.last)};
}

BarSpan BarsAsked(const Bars& bars, DateRange range) {
  const BarSpan window = BarsWithin(bars, range);
  if (range.start != range.end) return window;
  return window.last < 0 ? kNoBars : BarSpan{window.last, window.last};
}

PackedDateTime LaterEnd(DateRange range) {
  return std::max(IsDated(range.start) ? range.start : 0, IsDated(range.end) ? range.end : 0);
}
