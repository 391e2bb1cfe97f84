#include "chart/panes/cell_grid.h"

#include <gtest/gtest.h>

#include <cmath>

namespace {

TEST(CellGrid, BoxesOfCellsInPixels) {
  const CellGrid grid{{0, 0, 400, 250}, 40, 25};
  const struct {
    const char* what;
    CellGrid grid;
    float left, top, width, height;
    ui::Rect box;
  } cases[] = {
      {"a row ends at the last pixel of the area", grid, 0, 0, 40, 1, {1, 1, 400, 11}},
      {"the next row begins where it ends", grid, 0, 1, 40, 1, {1, 11, 400, 21}},
      {"fractions of cells", grid, 12.5f, 10, 15, 4, {126, 101, 276, 141}},
      {"no columns", {{0, 0, 400, 250}, 0, 25}, 3, 0, 5, 1, {1, 1, 1, 11}},
      {"a pane without pixels", {{0, 0, 0, 0}, 40, 25}, 0, 0, 40, 25, {1, 1, 1, 1}},
      {"far away", grid, 1e30f, -1e30f, 1, 1, {(1 << 24) + 1, -(1 << 24) + 1, 400, -(1 << 24) + 1}},
  };
  for (const auto& c : cases) {
    const ui::Rect box = c.grid.Box(c.left, c.top, c.width, c.height);
    EXPECT_EQ(box, c.box) << c.what << ": " << box.left << " " << box.top << " " << box.right << " " << box.bottom;
  }
}

}  // namespace
