#pragma once
// The line under the current item of a table: a control of its own, one pixel high, so that moving it repaints nothing.
#include "toolkit/DrawingControl.h"

class TQDIndicator : public ui::DrawingControl {
 public:
  explicit TQDIndicator(ui::Control& pane);  // hidden until somebody shows it
  void MoveTo(int left, int right, int y);
  void SetTop(int y);
};
