#include "chart/renderers/bar_dates.h"

#include <algorithm>

#include "foundation/time/TGxDTU.h"

PackedDateTime BarDates::Element(std::ptrdiff_t i) const {
  return i >= 0 && i < std::ssize(dates) ? AsDateTime(dates[static_cast<std::size_t>(i)]) : kNoValueBits;
}

PackedDateTime BarDates::At(int position) const { return Element(std::ptrdiff_t{position} - first); }

std::ptrdiff_t BarDates::Oldest() const {
  std::ptrdiff_t i = std::ssize(dates) - 1;
  while (i >= 0 && Element(i) == kNoValueBits) --i;
  return i;
}

std::optional<int> BarDates::Find(PackedDateTime when) const {
  std::ptrdiff_t i = Oldest();
  if (i < 0 || TGxDTU::CompareDateTime(when, Element(i)) < 0) return std::nullopt;
  while (i >= 0 && TGxDTU::CompareDateTime(Element(i), when) < 0) --i;
  return i < 0 ? std::nullopt : std::optional(static_cast<int>(i) + first);
}

bool BarDates::IsShown(PackedDateTime when) const {
  const PackedDateTime newest = At(std::max(0, first)), oldest = Element(Oldest());
  return newest != kNoValueBits && TGxDTU::CompareDateTime(when, newest) != 1 &&
         TGxDTU::CompareDateTime(when, oldest) >= 0;
}
