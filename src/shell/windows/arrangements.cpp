#include "shell/windows/arrangements.h"

#include <algorithm>

namespace {

struct Pattern {
  int columns, rows;
  std::vector<ui::Rect> cells = {};  // none: one window in each cell, row by row
};

const Pattern* Find(int pattern) {
  static const Pattern kSheet[kPatterns] = {
      {1, 1},
      {2, 1},
      {1, 2},
      {3, 1},
      {1, 3},
      {2, 3, {{0, 0, 2, 2}, {0, 2, 1, 3}, {1, 2, 2, 3}}},
      {3, 2, {{0, 0, 2, 2}, {2, 0, 3, 1}, {2, 1, 3, 2}}},
      {2, 2},
      {4, 1},
      {1, 4},
      {2, 3, {{0, 0, 1, 2}, {1, 0, 2, 2}, {0, 2, 1, 3}, {1, 2, 2, 3}}},
      {3, 3, {{0, 0, 2, 3}, {2, 0, 3, 1}, {2, 1, 3, 2}, {2, 2, 3, 3}}},
      {3, 3, {{0, 0, 3, 2}, {0, 2, 1, 3}, {1, 2, 2, 3}, {2, 2, 3, 3}}},
      {3, 4, {{0, 0, 2, 3}, {2, 0, 3, 2}, {0, 3, 2, 4}, {2, 2, 3, 4}}},
      {3, 12, {{0, 0, 2, 9}, {2, 0, 3, 4}, {2, 4, 3, 8}, {0, 9, 2, 12}, {2, 8, 3, 12}}},
      {4, 4, {{0, 0, 4, 3}, {0, 3, 1, 4}, {1, 3, 2, 4}, {2, 3, 3, 4}, {3, 3, 4, 4}}},
      {4, 4, {{0, 0, 3, 4}, {3, 0, 4, 1}, {3, 1, 4, 2}, {3, 2, 4, 3}, {3, 3, 4, 4}}},
      {3, 2},
      {2, 3},
      {4, 4, {{0, 0, 2, 3}, {2, 0, 4, 3}, {0, 3, 1, 4}, {1, 3, 2, 4}, {2, 3, 3, 4}, {3, 3, 4, 4}}},
      {4, 4, {{0, 0, 3, 3}, {3, 0, 4, 1}, {3, 1, 4, 2}, {3, 2, 4, 3}, {0, 3, 3, 4}, {3, 3, 4, 4}}},
  };
  return pattern >= kFirstPattern && pattern < kFirstPattern + kPatterns ? &kSheet[pattern - kFirstPattern] : nullptr;
}

std::vector<ui::Rect> RectsOf(const Pattern& pattern, ui::Size area) {
  std::vector<ui::Rect> rects = pattern.cells;
  for (int i = 0; pattern.cells.empty() && i < pattern.columns * pattern.rows; ++i)
    rects.push_back(ui::Rect::Box(i % pattern.columns, i / pattern.columns, 1, 1));
  const int width = (area.width - 4) / pattern.columns, height = (area.height - 4) / pattern.rows;
  for (ui::Rect& r : rects) r = {r.left * width, r.top * height, r.right * width, r.bottom * height};
  return rects;
}

}  // namespace

int PatternChildCount(int pattern) {
  const Pattern* const found = Find(pattern);
  return !found ? 0 : found->cells.empty() ? found->columns * found->rows : static_cast<int>(found->cells.size());
}

std::vector<ui::Rect> ArrangementRects(int pattern, int count, ui::Size area) {
  if (count < 1) return {};
  if (pattern == kSideBySide) return RectsOf({count, 1}, area);
  if (pattern == kOneAboveTheOther) return RectsOf({1, count}, area);
  return count == PatternChildCount(pattern) ? RectsOf(*Find(pattern), area) : std::vector<ui::Rect>();
}

std::vector<ui::Rect> TileRects(Tiling tiling, int count, ui::Size area) {
  int fewer = 1;
  while ((fewer + 1) * (fewer + 1) <= count) ++fewer;
  const int columns = tiling == Tiling::Vertical ? count / fewer : fewer;
  std::vector<ui::Rect> rects;
  for (int column = 0; column < columns && count > 0; ++column) {
    const int rows = (count + column) / columns;  // the last columns take what is left over
    for (int row = 0; row < rows; ++row)
      rects.push_back({area.width * column / columns, area.height * row / rows, area.width * (column + 1) / columns,
                       area.height * (row + 1) / rows});
  }
  return rects;
}

std::vector<ui::Rect> CascadeRects(int count, ui::Size area, int step) {
  const int width = area.width * 3 / 4, height = area.height * 3 / 4;
  const int places = std::max(0, std::min(area.width - width, area.height - height)) / step + 1;
  std::vector<ui::Rect> rects;
  for (int i = count - 1; i >= 0; --i)
    rects.push_back(ui::Rect::Box(i % places * step, i % places * step, width, height));
  return rects;
}
