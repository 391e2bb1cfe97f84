#include "chart/panes/TQDGrid.h"

#include <algorithm>
#include <cmath>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_primitives.h"

ui::Rect TQDGrid::GetRect() const {
  const int frame = Pane.Border.Width();
  return TGxDRAW::InflateRectCopy(Pane.ClientRect(), -frame, -frame);
}

float TQDGrid::GetCellSize() const {
  const CellGrid cells = Cells();
  return std::min(cells.CellWidth(), cells.CellHeight());
}

ui::Rect TQDGrid::GetBoxRect(float left, float top, float width, float height) const {
  constexpr float kNoHeight = 999999;  // screens pass more for a box that is not shown
  return Cells().Box(left, top, width, std::abs(height) > kNoHeight ? 0 : height);
}

ui::Rect TQDGrid::GetBoxRectEx(int inflate_x, int inflate_y, float left, float top, float width, float height,
                               int offset_x, int offset_y) const {
  const CellGrid cells = Cells();
  const ui::Rect box = TGxDRAW::InflateRectCopy(cells.Box(left, top, width, height), inflate_x, inflate_y);
  if (offset_x == 0 && offset_y == 0) return box;
  return TGxDRAW::OffsetRectCopy(box, cells.area.left + offset_x, cells.area.top + offset_y);
}

ui::Rect TQDGrid::GetCellRect(int col, int row) const {
  return GetBoxRect(static_cast<float>(col), static_cast<float>(row), 1, 1);
}
ui::Rect TQDGrid::GetRowRect(int row) const {
  return GetBoxRect(0, static_cast<float>(row), static_cast<float>(cols_), 1);
}
ui::Rect TQDGrid::GetColumnRect(int col) const {
  ui::Rect r = GetBoxRect(static_cast<float>(col), 0, 1, static_cast<float>(rows_));
  --r.bottom;
  return r;
}
void TQDGrid::ClearRow(int row) { Pane.ClearArea(GetRowRect(row)); }
