#pragma once
// The bars that a chart shows and where they stand: right-aligned, the newest in the last slot. Positions count back
// from the newest bar of all (0); slots count from the left. Series are newest first, element 0 is position `start`.
#include <algorithm>
#include <cstdint>

#include "foundation/Series.h"

struct BarWindow {
  static constexpr int kMargin = 5;  // free behind the last bar; before the first one when there is no pane

  int width = 7;  // pixels of a bar; 0: the bars share the pixels that there are
  int start = 0;  // the newest position shown
  int count = 0;  // slots

  int Last() const { return start + count - 1; }  // the oldest position shown
  int LeftMargin(int pane_width) const {
    return count < 0 || width < 1 ? kMargin : pane_width - (count * width + kMargin);
  }
  // The middle of a slot. Wicks, date separators and the cross-hair stand one pixel to the left of it.
  int SlotToX(int slot, int pane_width) const {
    if (width > 0) return LeftMargin(pane_width) + slot * width + width / 2 - 1;
    return kMargin - 1 + static_cast<int>(std::int64_t{slot} * Pixels(pane_width) / std::max(count, 1));
  }
  int BarToX(int position, int pane_width) const { return SlotToX(Last() - position, pane_width); }
  // The position whose bar is nearest, also outside those shown.
  int XToBar(int x, int pane_width) const {
    const int first = SlotToX(0, pane_width);
    const double slot = width > 0 ? 1.0 * (x - first) / width : 1.0 * (x - first) * count / Pixels(pane_width);
    return Last() - RoundToInteger(slot);
  }
  static int Pixels(int pane_width) { return std::max(1, pane_width - 2 * kMargin); }  // between the margins
};
