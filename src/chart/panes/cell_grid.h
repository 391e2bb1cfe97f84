#pragma once
// The unit of all layouts: a pane's area cut into cells.
#include "toolkit/Types.h"

struct CellGrid {
  ui::Rect area;
  int cols = 1, rows = 1;

  int Width() const { return area.Width() > 1 ? area.Width() : 1; }
  int Height() const { return area.Height() > 1 ? area.Height() : 1; }
  float CellWidth() const { return cols ? static_cast<float>(Width()) / static_cast<float>(cols) : 0; }
  float CellHeight() const { return rows ? static_cast<float>(Height()) / static_cast<float>(rows) : 0; }
  // The pixels of a box of cells, fractions allowed, as they count from the pane's corner behind a single frame.
  // Neighbours share an edge; a box never reaches beyond the last pixel of the area.
  ui::Rect Box(float left, float top, float width, float height) const;
};
