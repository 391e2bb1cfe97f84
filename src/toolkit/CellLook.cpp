#include "toolkit/CellLook.h"

#include <algorithm>
#include <array>

#include "toolkit/Canvas.h"

namespace ui {

Rect CheckPlace(const Rect& cell, int h_align) {
  const int side = std::clamp(cell.Height() * 2 / 3, 5, std::max(5, cell.Height() - 2));
  const int left = h_align == 2 ? cell.left + (cell.Width() - side) / 2 : cell.left + kPadding;
  return Rect::Box(left, cell.top + (cell.Height() - side) / 2, side, side);
}

void DrawCheck(Canvas& canvas, const Rect& box, bool checked) {
  canvas.pen = {0x80000010};
  canvas.brush = {kWhite};
  canvas.Rectangle(box);
  if (!checked) return;
  canvas.pen = {kBlack, 2};
  const auto at = [&](int x, int y) { return Point{box.left + box.Width() * x / 12, box.top + box.Height() * y / 12}; };
  canvas.Polyline(std::array{at(3, 6), at(5, 9), at(10, 3)});
}

}  // namespace ui
