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

// For lists and grids: a check box of their own, as it stands at the left (0) or in the middle (2) of a cell.
Rect CheckPlace(const Rect& cell, int h_align);
void DrawCheck(Canvas& canvas, const Rect& box, bool checked);
inline constexpr int kPadding = 3;  // between the edge of a cell and its text

}  // namespace ui
