// Captions, scales, and the panes that show volume by price.
#include <cmath>

#include "chart/panes/ToPict.h"
#include "chart/renderers/TGxDRAW.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/period_names.h"
#include "screens/base/cells/cell_text.h"
#include "screens/chart/panes/pane_paint.h"

namespace {

ui::Size Measured(ToPict& pane, const std::string& text, int height) {
  pane.canvas.font = TGxDRAW::TextFont(text, std::max(1, height));
  return pane.canvas.TextSize(text);
}

void Write(ToPict& pane, const ui::Rect& box, const ChartCell& cell) {
  TGxDRAW::DrawTextRectFull(pane.canvas, SetTextRectInfo(box, cell.text, cell.color, pane.BackColor(), cell.align),
                            true);
}

int HeightOfCells(const ToPict& pane, float cells) {
  return std::max(TGxDRAW::kReadableFont, ToInteger(cells * pane.Grid.GetCellSize()));
}

// Answers where the next one begins.
int WriteCaption(ToPict& pane, int x, const ChartCell& cell, float size, float line_size) {
  const ui::Size text = Measured(pane, cell.text, HeightOfCells(pane, size));
  Write(pane, ui::Rect::Box(x, 2, text.width + 4, HeightOfCells(pane, line_size) + 1), cell);
  return x + text.width + 6;
}

}  // namespace

int CaptionHeight(const ToPict& pane, float size) { return HeightOfCells(pane, size); }

void DrawPaneCaption(ToPict& pane, float size, int period, const ChartCell& name, bool adjusted) {
  int x = WriteCaption(pane, 2, {TGxU::PeriodName(0, period), ui::kYellow}, size, size);
  x = WriteCaption(pane, x, name, 0.9f * size, size);
  if (adjusted) WriteCaption(pane, x, {"除權還原", ui::kYellow}, 0.9f * size, size);
}

void DrawRefusal(ToPict& pane, std::string_view text, float size) {
  pane.SetCanvasFontHeight(size);
  Write(pane, pane.Grid.GetBoxRect(0.1f, 0, static_cast<float>(pane.Grid.Cols() - 1), 2.2f),
        {std::string(text), ui::kRed, ChartCell::kLeft});
}

void DrawScaleLabels(ToPict& scale, const ToPict& chart, const TrDispInfo& record, bool log, float cursor_price) {
  const int width = scale.canvas.Width(), height = scale.canvas.Height();
  // In a low pane it shrinks, so that every line of the grid keeps its label.
  const int room = std::max(TGxDRAW::kReadableFont, ToInteger(height / (record.GridCount + 1.5)));
  const int font = std::min(RoundToInteger(width / 3.5), room);
  const int line = Measured(scale, "9", font).height;
  int bottom = height - 1;
  if (HasValue(cursor_price)) {
    const std::string text =
        TGxU::FormatByCode(std::fabs(cursor_price) >= 1000 ? kNoDecimals : kTwoDecimals, cursor_price);
    Write(scale, {2, height - 2 - line, width - 2, height - 2}, {text, ui::kFuchsia});
    bottom -= line + 1;
  }
  if (record.ScaleHidden) return;

  std::vector<std::pair<int, std::string>> labels;  // top and text
  int widest = scale.canvas.TextSize("W").width;
  for (int i = 0; i < record.GridCount; ++i) {
    const int y = chart.Coord.YToPixel(record.GridValues[i], log);
    const int top = std::max(1, std::min(y - (line + 1) / 2, height - line - 1));
    if (y > height || top + line > bottom || (!labels.empty() && top < labels.back().first + line)) continue;
    labels.emplace_back(top, ScaleText(record, record.GridValues[i]));
    widest = std::max(widest, scale.canvas.TextSize(labels.back().second).width);
  }
  const int right = width - std::max(1, (width - widest) / 3);
  for (const auto& [top, text] : labels)
    Write(scale, {2, top, right, top + line}, {text, ui::kSilver, ChartCell::kRight});
}

void DrawPqlChart(ToPict& pane, const PriceVolume& traded, const std::string& caption, float size) {
  constexpr ui::Color kColumnColor = kAzure;
  constexpr double kLongest = 0.3;  // of the pane's width
  WriteCaption(pane, 2, {caption, ui::kAqua}, 0.9f * size, size);
  ui::Rect area = pane.Grid.GetRect();
  area.top += HeightOfCells(pane, size) + 4;
  const int rows = static_cast<int>(traded.prices.size());
  if (rows == 0 || area.Height() < 2) return;
  const float most = std::ranges::max(traded.volumes);
  if (!(most > 0)) return;

  constexpr int kLeastFont = 12;  // pixels; down to it the texts shrink with the rows
  const int usual_font = HeightOfCells(pane, 1.2f);
  const double row_height = std::min(2.0 * usual_font, (area.Height() - 1.0) / rows);
  const int font = row_height < kLeastFont ? usual_font : std::min(usual_font, ToInteger(row_height));
  const int price_width = Measured(pane, "99999.99", font).width;
  int free_from = area.top;  // for texts; where rows are lower than they are, only some get one
  for (int row = 0; row < rows; ++row) {
    const int top = area.top + ToInteger(row * row_height), bottom = area.top + ToInteger((row + 1) * row_height);
    const int right = area.left + 1 + ToInteger(kLongest * area.Width() * traded.volumes[row] / most);
    pane.canvas.brush = {kColumnColor};
    pane.canvas.FillRect({area.left, top, right, std::max(top + 1, bottom - 1)});
    const int text_top = (top + bottom - font) / 2, x = area.left + ToInteger(kLongest * area.Width()) + 4;
    if (text_top < free_from || text_top + font > area.bottom) continue;
    free_from = text_top + font;
    Write(pane, ui::Rect::Box(x, text_top, price_width, font),
          {TGxU::FormatByCode(kTwoDecimals, traded.prices[row]), ui::kWhite, ChartCell::kRight});
    Write(pane, ui::Rect::Box(x + price_width, text_top, price_width + font, font),
          {TGxU::FormatByCode(kNoDecimals, traded.volumes[row]), ui::kYellow, ChartCell::kRight});
  }
}
