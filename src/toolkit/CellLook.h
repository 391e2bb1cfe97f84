#pragma once
// How one cell of a grid or line of a list is drawn.
#include <functional>
#include <optional>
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

// For lists and grids. Draws all of a cell but its text, and answers the room for that; none: its look has drawn it.
// A check box stands at the left (0) or in the middle (2).
std::optional<Rect> DrawCell(Canvas& canvas, Rect cell, const CellLook& look, std::optional<bool> check,
                             int check_align = 0);
Rect CheckPlace(const Rect& cell, int h_align);
void DrawFrame(Canvas& canvas, const Rect& r);
std::optional<Point> StepOf(int key, int page);  // how far a key goes to the right and down; none: it is for others
inline constexpr int kPadding = 3;               // between the edge of a cell and its text

}  // namespace ui
