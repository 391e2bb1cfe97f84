#include "screens/base/session_scales.h"

#include <algorithm>
#include <cmath>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "chart/panes/ToPict.h"
#include "screens/base/cell_text.h"

void DrawHourScale(ToPict& pane) {
  ui::Canvas& canvas = pane.canvas;
  const ui::Rect area = pane.Grid.GetRect();
  canvas.font = {"ARIAL", RoundToInteger(0.8 * area.Height()), ~pane.BackColor() & 0xFFFFFF};
  canvas.brush = {pane.BackColor()};
  pane.Coord.SetWorldRect(1, 0, 100, 1);
  constexpr int kBarsPerHour = 12, kFirstHour = 8;
  for (int bar = kBarsPerHour; bar < 100; bar += kBarsPerHour) {
    const std::string label = Format("%2.2d:00", bar / kBarsPerHour + kFirstHour);
    const int width = canvas.TextSize(label).width;
    const int left = std::min(pane.Coord.XToPixel(bar) - width / 2, area.right - width);
    canvas.Text({left, area.top, left + width, area.bottom}, label);
  }
}

void DrawTimeAxis(ToPict& pane, const TimeGrid& grid) {
  const int length = std::max(grid.bar_minutes == 1 ? 272 : SessionBarCount(grid.bar_minutes), grid.least_bars);
  pane.Coord.SetWorldRect(1, 0, static_cast<float>(length), 1);
  pane.Coord.SetPenBrush(grid.color, 1, grid.style, ui::Mode::Copy, pane.BackColor(), ui::BrushStyle::Solid);
  const int step = std::max(1, grid.step);
  for (int bar = (std::max(1, grid.first) + step - 1) / step * step; bar <= grid.last && bar < length; bar += step)
    pane.Coord.DrawLine(bar, 0, bar, 1);
}

void DrawValueScale(ToPict& pane, TArrayOfSingle buying, TArrayOfSingle selling, PairedScale scale) {
  constexpr ui::Color kSelling = 0xFF8000;
  if (!HasValue(scale.min) || !HasValue(scale.max)) return;
  selling.resize(buying.size(), kNoValue);
  const bool net = KOVA().settings.IsTelexAccount();
  if (net) scale.max = std::max(std::fabs(scale.min), scale.max), scale.min = -scale.max;
  if (buying.empty() || scale.max <= scale.min) return;
  pane.Coord.SetWorldRect(scale.left, scale.min, scale.right, scale.max);
  const WorldMap map = pane.Coord.Map();
  const int width = map.XScale() >= 2 ? 2 : 1, zero = map.YToPixel(0);
  for (std::size_t i = 0; i < buying.size(); ++i) {
    const int x = map.XToPixel(static_cast<double>(i + 1));
    const auto bar = [&](float value, ui::Color color) {
      const int y = map.YToPixel(value);
      pane.canvas.brush = {color};
      pane.canvas.FillRect({x, std::min(y, zero), x + width, std::max(y, zero)});
    };
    const float buy = HasValue(buying[i]) ? buying[i] : 0, sell = HasValue(selling[i]) ? selling[i] : 0;
    if (net)
      bar(buy - sell, sell > buy ? ui::kLime : ui::kRed);
    else if (sell > buy)
      bar(sell, kSelling), bar(buy, ui::kRed);
    else
      bar(buy, ui::kRed), bar(sell, kSelling);
  }
}

std::optional<ui::Rect> FundamentalsCell(const ToPict& pane, int index) {
  struct Boxes {  // one below the other
    int first, last;
    float left, top, width;
  };
  constexpr Boxes kBoxes[] = {{0, 2, 4, 0, 4},        {4, 4, 9, 2, 3},   {5, 8, 16.5, 0, 3.5}, {9, 10, 24, 0, 3.5},
                              {13, 15, 38.5, 0, 3.5}, {20, 20, 1, 3, 2}, {21, 21, 6, 3, 2},    {22, 22, 11, 3, 2},
                              {23, 23, 3, 3, 2},      {24, 24, 8, 3, 2}, {25, 26, 31.5, 0, 3}, {27, 28, 24, 2, 3.5},
                              {29, 30, 31.5, 2, 3},   {31, 32, 8, 0, 3}, {33, 34, 11, 0, 1}};
  for (const Boxes& b : kBoxes)
    if (index >= b.first && index <= b.last)
      return pane.Grid.GetBoxRect(b.left, b.top + static_cast<float>(index - b.first), b.width, 1);
  return {};
}

TArraysOfSingle BuildSeriesList(const TArrayOfInteger& fields, int period, const std::string& id) {
  TArraysOfSingle series;
  for (const int field : fields)
    if (series.emplace_back(Gateway::GetRealValueListOfT(field, id, period)).empty()) return {};
  return series;
}

bool IsTodayDataDay() { return TGxUnionDate::Today() == KOVA().LastDataDate(); }
