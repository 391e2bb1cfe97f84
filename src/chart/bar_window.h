#pragma once
// The bars that a chart shows and where they stand: right-aligned, the newest in the last slot. Positions count back
// from the newest bar of all (0); slots count from the left. Series are newest first, element 0 is position `start`.
#include <algorithm>

struct BarWindow {
  static constexpr int kMargin = 5;  // free behind the last bar; before the first one when there is no pane

  int width = 7;  // pixels of a bar
  int start = 0;  // the newest position shown
  int count = 0;  // slots

  int Last() const { return start + count - 1; }  // the oldest position shown
  int LeftMargin(int pane_width) const { return count < 0 ? kMargin : pane_width - (count * width + kMargin); }
  int SlotToX(int slot, int pane_width) const { return LeftMargin(pane_width) + slot * width + width / 2 - 1; }
  int BarToX(int position, int pane_width) const { return SlotToX(Last() - position, pane_width); }
};
