#include "screens/realtime/base/minute_chart.h"

#include <algorithm>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_text.h"
#include "foundation/values/utility_compare.h"
#include "screens/realtime/base/cells.h"

namespace {

double X(std::size_t element) { return static_cast<double>(element + 1); }

void SetPen(ToPict& pane, ui::Color color, int width, ui::PenStyle style = ui::PenStyle::Solid) {
  pane.Coord.SetPenBrush(color, width, style, ui::Mode::Copy, pane.BackColor(), ui::BrushStyle::Clear);
}

}  // namespace

void DrawMinuteGrid(ToPict& pane, const MinuteGrid& grid) {
  for (int x = grid.first; x <= grid.last; x += std::max(1, grid.step)) {
    const bool solid = grid.solid_step > 0 && (x - grid.solid_phase) % grid.solid_step == 0;
    SetPen(pane, grid.color, 1, solid ? ui::PenStyle::Solid : ui::PenStyle::Dot);
    pane.Coord.DrawLine(x, pane.Coord.YMin(), x, pane.Coord.YMax());
  }
}

void DrawLevelLines(ToPict& pane, std::span<const float> levels, ui::Color color) {
  SetPen(pane, color, 1, ui::PenStyle::Dot);
  for (const float level : levels)
    if (HasValue(level)) pane.Coord.DrawLine(pane.Coord.XMin(), level, pane.Coord.XMax(), level);
}

void DrawTimeLabels(ToPict& pane, const TimeLabels& labels) {
  const ui::Rect area = pane.Grid.GetRect();
  pane.canvas.font = TGxDRAW::TextFont("0", pane.canvas.font.height);
  const int width = pane.canvas.TextSize("00:00").width + 2, gap = width / 6;
  for (int x = labels.first, free_from = area.left; x <= labels.last; x += std::max(1, labels.step)) {
    const int minute = labels.opening + x * labels.bar_minutes;
    const int left = std::max(area.left, std::min(pane.Coord.XToPixel(x) - width / 2, area.right - width));
    if (left < free_from) continue;
    free_from = left + width + gap;
    const int bottom = std::min(area.bottom, area.top + pane.canvas.font.height);
    pane.Coord.DrawTextRect(
        SetTextRectInfo({left, area.top, left + width, bottom}, MinuteText(minute), labels.color, pane.BackColor()));
  }
}

void DrawLineByMoves(ToPict& pane, int pen_width, float start, const TArrayOfSingle& series) {
  SetPen(pane, ui::kLime, pen_width);
  float before = start;
  for (std::size_t i = 0; i < series.size(); before = series[i++])
    if (HasValue(series[i]) && HasValue(before))
      pane.Coord.DrawLineColor(TGxU::ColorOfChange(series[i] - before), X(i) - 1, before, X(i), series[i]);
}

void DrawPlainLine(ToPict& pane, int pen_width, ui::Color color, float start, const TArrayOfSingle& series) {
  SetPen(pane, color, pen_width);
  float last = start;
  for (std::size_t i = 0; i < series.size(); ++i) {
    if (!HasValue(series[i])) continue;
    if (HasValue(last)) pane.Coord.DrawLine(X(i) - 1, last, X(i), series[i]);
    last = series[i];
  }
}

void DrawSticks(ToPict& pane, int pen_width, ui::Color color, const TArrayOfSingle& highs, const TArrayOfSingle& lows) {
  SetPen(pane, color, pen_width);
  for (std::size_t i = 0; i < std::min(highs.size(), lows.size()); ++i)
    if (HasValue(highs[i]) && HasValue(lows[i])) pane.Coord.DrawLine(X(i), highs[i], X(i), lows[i]);
}

float HighestVolume(const TArrayOfSingle& volumes) {
  float highest = 0.01f;
  for (std::size_t i = 0; i < volumes.size(); ++i)
    if (HasValue(volumes[i]) && (i == 0 || (HasValue(volumes[i - 1]) && volumes[i - 1] > 0)))
      highest = std::max(highest, volumes[i]);
  return highest;
}

void DrawVolumeBars(ToPict& pane, const TArrayOfSingle& volumes, ui::Color color,
                    const std::optional<PriceMoves>& moves) {
  const WorldMap map = pane.Coord.Map();
  const bool boxes = map.XScale() > 3;
  float price = moves ? moves->start : 0;
  for (std::size_t i = 0; i < volumes.size() && (!moves || i < moves->prices.size()); ++i) {
    if (!HasValue(volumes[i]) || volumes[i] <= 0) continue;
    if (moves && HasValue(moves->prices[i])) {
      color = TGxU::ColorOfChange(HasValue(price) ? moves->prices[i] - price : 0);
      price = moves->prices[i];
    }
    const int right = map.XToPixel(X(i)) + 1, left = boxes ? map.XToPixel(X(i) - 1) + 2 : right - 1;
    pane.canvas.brush = {color};
    pane.canvas.FillRect({left, map.YToPixel(std::min(volumes[i], pane.Coord.YMax())), right, map.YToPixel(0) + 1});
  }
}
