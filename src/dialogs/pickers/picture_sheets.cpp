#include "dialogs/pickers/picture_sheets.h"

#include <algorithm>

#include "application/catalogues/screens.h"
#include "chart/pane_arrangements.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_text.h"
#include "foundation/values/utility_compare.h"
#include "indicators/likeness/TGxLIKE.h"

namespace {

constexpr int kColumns = 6, kCells = 18;
constexpr int kCellWidth = kSheetSize.width / kColumns, kCellHeight = kSheetSize.height / 3, kTitleHeight = 20;
constexpr std::uint8_t kFirstEnd = 1, kSecondEnd = 2, kHigh = 4, kLow = 8;  // the bits of a pattern's cell

// Writes the title of a cell, and answers the room above it.
ui::Rect Titled(ui::Canvas& sheet, int cell, std::string_view title) {
  ui::Rect room = TGxDRAW::InflateRectCopy(
      ui::Rect::Box(cell % kColumns * kCellWidth, cell / kColumns * kCellHeight, kCellWidth, kCellHeight), -8, -8);
  const ui::Rect line{room.left, room.bottom - kTitleHeight, room.right, room.bottom};
  sheet.font = {"新細明體", kTitleHeight, ui::kBlack, ui::kBold};
  sheet.brush = {ui::kWhite};
  TGxDRAW::ShrinkFontToFit(sheet, line, title);
  sheet.Text(line, title, 2);
  room.bottom = line.top - 2;
  return room;
}

struct Thumbnail {
  ui::Canvas& sheet;
  ui::Rect room;
  const TrLikePar& like;

  double DayWidth() const { return 1.0 * room.Width() / like.iGridCols; }
  int X(int day) const { return room.left + RoundToInteger((like.iGridCols - day - 0.5) * DayWidth()); }
  int Y(int level) const { return room.bottom - RoundToInteger((level + 0.5) * room.Height() / like.iGridRows); }
  // The first level with that bit, going up or down from a level; -1: none.
  int Find(int day, std::uint8_t bit, int from, int step) const {
    for (int level = from; level >= 0 && level < like.iGridRows; level += step)
      if (like.Cell(day, level) & bit) return level;
    return -1;
  }

  void DrawCandles() const {
    const int half = RoundToInteger(0.4 * DayWidth());
    for (int day = 0; day < like.iGridCols; ++day) {
      const int x = X(day), high = Find(day, kHigh, like.iGridRows - 1, -1), low = Find(day, kLow, high, -1);
      sheet.pen = {ui::kBlack};
      if (!like.bNoShadow && low >= 0) sheet.Line(x, Y(high), x, Y(low));
      const int from = Find(day, kFirstEnd, 0, 1), to = Find(day, kSecondEnd, 0, 1);
      if (from < 0 || to < 0) continue;
      sheet.brush = {like.bSameColour
                         ? ui::kLime
                         : TGxU::PickBySign({ui::kRed, ui::kBlue, ui::kLime}, static_cast<float>(to - from))};
      sheet.FillRect({x - half, Y(std::max(from, to)), x + half + 1, Y(std::min(from, to)) + 1});
    }
  }

  void DrawPrices() const {
    sheet.pen = {ui::kLime, 4};
    for (int day = 1; day < like.iGridCols; ++day) {
      const int newer = Find(day - 1, kFirstEnd, like.iGridRows - 1, -1),
                level = Find(day, kFirstEnd, like.iGridRows - 1, -1);
      if (newer >= 0 && level >= 0) sheet.Line(X(day - 1), Y(newer), X(day), Y(level));
    }
  }
};

}  // namespace

ui::Canvas DrawPatternSheet(int screen) {
  ui::Canvas sheet(kSheetSize.width, kSheetSize.height, ui::kWhite);
  if (screen != kOwnCandlePatternScreen && screen != kOwnPricePatternScreen) return sheet;
  for (int cell = 0; cell < kCells; ++cell) {
    const auto pattern = TGxLIKE::BuildLikeCondition(screen == kOwnCandlePatternScreen, cell);
    if (!pattern || pattern->like.iGridCols < 1 || pattern->like.iGridRows < 1) continue;
    const Thumbnail thumbnail{sheet, Titled(sheet, cell, pattern->name), pattern->like};
    if (screen == kOwnCandlePatternScreen)
      thumbnail.DrawCandles();
    else
      thumbnail.DrawPrices();
  }
  return sheet;
}

ui::Canvas DrawArrangementSheet() {
  ui::Canvas sheet(kSheetSize.width, kSheetSize.height, ui::kWhite);
  for (int arrangement = 0; arrangement < kArrangementCount; ++arrangement) {
    const ui::Rect room = Titled(sheet, arrangement, ArrangementName(arrangement));
    const TarDIMRC table = ArrangementTable(arrangement);
    const float title_rows = table[0].Height;
    const auto x = [&](float column) {
      return room.left + RoundToInteger(column * room.Width() / kArrangementColumns);
    };
    const auto y = [&](float row) {
      return room.top + RoundToInteger((row - title_rows) * room.Height() / (kArrangementRows - title_rows));
    };
    sheet.brush = {ui::kNavy};
    for (std::size_t pane = 2; pane < table.size(); pane += 3) {
      const TrDIMRC &chart = table[pane], &scale = table[pane + 1];
      sheet.FillRect(
          {x(chart.Left) + 1, y(chart.Top) + 1, x(scale.Left + scale.Width) - 1, y(chart.Top + chart.Height) - 1});
    }
  }
  return sheet;
}
