#include "chart/panes/TQDIndicator.h"

TQDIndicator::TQDIndicator(ui::Control& pane) : DrawingControl(&pane, "Marker") {
  SetVisible(false);
  SetEnabled(false);
  SetBackColor(ui::kFuchsia);
}

void TQDIndicator::MoveTo(int left, int right, int y) {
  const ui::Rect to{left + 2, y, right, y + 1};
  if (Bounds() != to) SetBounds(to);
}
void TQDIndicator::SetTop(int y) {
  const ui::Rect r = Bounds();
  MoveTo(r.left - 2, r.right, y);
}
