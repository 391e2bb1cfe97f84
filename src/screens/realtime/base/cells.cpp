#include "screens/realtime/base/cells.h"

#include <algorithm>

#include "chart/panes/ToPict.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/number_ranges.h"

Cells WithFont(float factor, Cells cells) {
  for (Cell& cell : cells) cell.font_factor = factor;
  return cells;
}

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

void DrawBlockLines(ToPict& pane, int blocks, ui::Color color) {
  const ui::Rect area = pane.Grid.GetRect();
  pane.canvas.pen = {color};
  for (int block = 1; block < blocks; ++block) {
    const int x = area.left + area.Width() * block / blocks;
    pane.canvas.Line(x, area.top, x, area.bottom);
  }
}

void DrawGauge(ToPict& pane, float row, float red_percent) {
  if (!HasValue(red_percent)) return;
  const ui::Rect box = pane.Grid.GetBoxRect(0, row, static_cast<float>(pane.Grid.Cols()), 1);
  ui::Rect gauge{box.left + 1, box.top + 1, box.right - 1, box.bottom - 1};
  pane.canvas.pen = {ui::kGray};
  pane.canvas.brush = {ui::kAqua};
  pane.canvas.Rectangle(gauge);
  gauge.right = gauge.left + RoundToInteger(gauge.Width() * std::clamp<double>(red_percent, 0, 100) / 100);
  pane.canvas.brush = {ui::kRed};
  pane.canvas.Rectangle(gauge);
}

std::string FullPriceText(int decimals, bool show_zero, float price, bool plus, int width) {
  constexpr int kAnyWidthWithoutZeros = -12;
  const std::string text = TGxU::FloatToText(decimals, show_zero, price, plus, width);
  const std::string full = TGxU::FloatToText(2, show_zero, price, plus, kAnyWidthWithoutZeros);
  return full.size() > text.size() ? full : text;
}

std::string MinuteText(int minute_of_day) { return Format("%2.2d:%2.2d", minute_of_day / 60, minute_of_day % 60); }

CellColors SideColors(int side) {
  constexpr ui::Color kDarkRed = 0x000099;
  if (side == kSideAtBid) return {ui::kWhite, ui::kGreen};
  return side == kSideAtAsk ? CellColors{ui::kSilver, kDarkRed} : CellColors{ui::kSilver};
}

bool IsEmptyQuoteValue(int field, float value) {
  constexpr NumberRange kPrices[] = {{0x1A000, 0x1A00D}, 0x1A016,           {0x1A030, 0x1A033}, {0x1A035, 0x1A038},
                                     {0x1A040, 0x1A043}, {0x1A045, 0x1A048}};
  return (!HasValue(value) || value == 0) && IsIn(field, kPrices);
}
