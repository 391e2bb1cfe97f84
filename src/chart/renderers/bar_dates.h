#pragma once
// The dates and times of the bars that a pane holds. Positions count back from the newest bar of all (0); below 0 lie
// the free places right of it.
#include <optional>
#include <span>

#include "foundation/time/TGxUnionDate.h"

struct BarDates {
  std::span<const float> dates;  // newest first, each the bits of a date-time; some may be missing
  int first = 0;                 // the position of element 0

  PackedDateTime At(int position) const;  // kNoValueBits: none
  // The bar of that time, or the next one after it: a day stands in its week. None: earlier than all or later.
  std::optional<int> Find(PackedDateTime when) const;
  bool IsShown(PackedDateTime when) const;  // from the oldest to the newest bar

 private:
  PackedDateTime Element(std::ptrdiff_t i) const;
  std::ptrdiff_t Oldest() const;  // -1: no bar
};
