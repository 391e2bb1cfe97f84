#pragma once
// How one cell of a grid or line of a list is drawn.
#include <functional>
#include <string>

#include "toolkit/Types.h"

namespace ui {

class Canvas;

struct CellLook {  // comes filled with the standard look
  Color back;
  Font font;
  int h_align = 0, v_align = 1;
  std::string hint;
  std::function<void(Canvas&, const Rect&)> draw;  // in place of the text
};

}  // namespace ui
