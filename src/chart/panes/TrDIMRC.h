#pragma once
// A row of a layout table: where a pane stands, in cells of the layout's grid, and the pane's own grid.
#include <vector>

struct TrDIMRC {
  float Left, Top, Width, Height, Cols, Rows;
};
using TarDIMRC = std::vector<TrDIMRC>;
