#include "chart/panes/cell_grid.h"

#include <algorithm>

#include "foundation/Series.h"

namespace {
constexpr float kFar = 1 << 24;  // beyond it singles have no single pixels

int RoundHalfUp(float x) { return ToInteger(std::clamp(x, -kFar, kFar) + 0.5f); }
}  // namespace

ui::Rect CellGrid::Box(float left, float top, float width, float height) const {
  const float cell_width = CellWidth(), cell_height = CellHeight();
  return {RoundHalfUp(left * cell_width) + 1, RoundHalfUp(top * cell_height) + 1,
          RoundHalfUp(std::min((left + width) * cell_width, static_cast<float>(Width() - 1))) + 1,
          RoundHalfUp(std::min((top + height) * cell_height, static_cast<float>(Height() - 1))) + 1};
}
