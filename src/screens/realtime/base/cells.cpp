#include "screens/realtime/base/cells.h"

#include <algorithm>

#include "chart/panes/ToPict.h"

void DrawCells(ToPict& pane, std::span<const Cell> cells) {
  for (const Cell& cell : cells) {
    const ui::Rect box = pane.Grid.GetBoxRect(cell.left, cell.top, cell.width, 1);
    if (cell.text.empty()) {
      pane.ClearArea(box);
      continue;
    }
    TrTextRectInfo info = SetTextRectInfo(box, cell.text, cell.font, cell.back.value_or(pane.BackColor()), cell.align);
    info.F_sFontName = cell.font_name;
    pane.SetCanvasFontHeight(cell.font_factor);
    pane.Coord.DrawTextRect(info);
  }
}

bool IsEmptyQuoteValue(int field, float value) {
  constexpr std::pair<int, int> kPrices[] = {{0x1A000, 0x1A00D}, {0x1A016, 0x1A016}, {0x1A030, 0x1A033},
                                             {0x1A035, 0x1A038}, {0x1A040, 0x1A043}, {0x1A045, 0x1A048}};
  return (!HasValue(value) || value == 0) &&
         std::ranges::any_of(kPrices, [&](const auto& codes) { return field >= codes.first && field <= codes.second; });
}
