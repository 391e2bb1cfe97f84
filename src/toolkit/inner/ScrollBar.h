#pragma once
// Inside the toolkit: the scroll bar at an edge of a list or a grid.
#include <functional>

#include "toolkit/Control.h"

class QScrollBar;

namespace ui {

class ScrollBar {
 public:
  ScrollBar(Control& control, bool vertical, std::function<void()> moved);
  static int Thickness();
  // `last` is the highest value; with 0 there is nothing to scroll and the bar is hidden.
  void Place(const Rect& bounds, int last, int page, int value);
  int Value() const;

 private:
  QScrollBar* bar_;  // belongs to the control's widget
};

}  // namespace ui
