#include "application/series/bar_search.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "foundation/time/TGxDTU.h"

bool IsLater(float bar, PackedDateTime date) { return TGxDTU::CompareDateTime(AsDateTime(bar), date) == 1; }

int FindDate(std::span<const float> dates, PackedDateTime date, Nearest nearest) {
  const auto at = std::ranges::partition_point(dates, [&](float bar) { return IsLater(bar, date); });
  const int index = static_cast<int>(at - dates.begin());
  const bool is_bar = at != dates.end() && HasValue(*at);
  if (is_bar && TGxDTU::CompareDateTime(AsDateTime(*at), date) == 0) return index;
  if (nearest == Nearest::Newer) return index - 1;
  return nearest == Nearest::Older && is_bar ? index : -1;
}

std::optional<BarRange> BarsBetween(const ToKOVA& kova, int field, int period, std::string_view id, PackedDateTime a,
                                    PackedDateTime b) {
  if (HasDate(a) && HasDate(b) && a < b) std::swap(a, b);
  BarRange bars{kova.FindDateIndex(field, period, id, a, Nearest::Older),
                kova.FindDateIndex(field, period, id, b, Nearest::Newer)};
  if (bars.newest > bars.oldest && !(HasDate(a) && HasDate(b))) std::swap(bars.newest, bars.oldest);
  return bars.newest >= 0 && bars.oldest >= bars.newest ? std::optional(bars) : std::nullopt;
}
