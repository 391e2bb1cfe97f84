// Charts whose columns follow rules of their own.
#include <cmath>

#include "chart/renderers/bar_plot.h"
#include "chart/renderers/draw_series.h"
#include "indicators/catalogue/TGxKOVAU.h"

// The tower grows from the reference, the far end of the column before. When the direction turns, the column first
// takes back what the old direction had built, in its colour.
void TGxDRAW::DrawTowerLine(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& close,
                            const TArrayOfSingle& upper, const TArrayOfSingle& lower, const TArrayOfSingle& reference) {
  const BarPlot plot(pane, bars, BarPlot::kEveryBar);
  bool started = false;
  float from = kNoValue;
  int direction = 0;
  plot.EachBar([&](int i, int x) {
    const float price = At(close, i), high = At(upper, i), low = At(lower, i);
    if (!started && HasValue(price)) from = At(reference, i), started = true;
    if (TGxNAN::AnyIsNaN(price, high, low) || price <= 0) return;
    const int top = plot.Y(high), bottom = plot.Y(low), start = plot.Y(from);
    if (HasValue(from) && price > from) {
      if (start < bottom) plot.Body(x, start, bottom, ui::kAqua);
      plot.Body(x, std::min(start, bottom), top, ui::kRed);
      direction = 1;
      from = low;
    } else if (HasValue(from) && price < from) {
      if (start > top) plot.Body(x, start, top, ui::kRed);
      plot.Body(x, std::max(start, top), bottom, ui::kAqua);
      direction = -1;
      from = high;
    } else {
      if (direction > 0)
        plot.Body(x, top, start, ui::kRed);
      else if (direction < 0)
        plot.Body(x, bottom, start, ui::kAqua);
      else
        plot.Body(x, plot.Y(price), plot.Y(price), ui::kLime);
      from = price;
    }
  });
}

void TGxDRAW::DrawThreeLineBreak(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& direction,
                                 const TArrayOfSingle& upper, const TArrayOfSingle& lower) {
  const BarPlot plot(pane, bars, BarPlot::kEveryBar);
  plot.EachBar([&](int i, int x) {
    const float rising = At(direction, i), high = At(upper, i), low = At(lower, i);
    if (TGxNAN::AnyIsNaN(rising, high, low)) return;
    const ui::Color color = rising > 0 ? ui::kRed : ui::kAqua;
    const int top = plot.Y(high), bottom = plot.Y(low), left = x - bars.width / 2;
    if (bars.width <= 2) return plot.Stick(x - 1, top, bottom, color);
    plot.canvas.brush = {color};
    plot.canvas.FillRect({left, std::min(top, bottom), left + bars.width - 1, std::max({top, bottom, top + 1})});
  });
}

void TGxDRAW::DrawPointFigure(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& high,
                              const TArrayOfSingle& low, const TArrayOfSingle& direction) {
  const BarPlot plot(pane, bars, BarPlot::kEveryBar);
  ui::Canvas& canvas = plot.canvas;
  const int side = bars.width - 1, height = canvas.Height();
  plot.EachBar([&](int i, int x) {
    const float highest = At(high, i), lowest = At(low, i), rising = At(direction, i);
    if (TGxNAN::AnyIsNaN(highest, lowest)) return;
    const bool is_x = HasValue(rising) && rising > 0;
    const int top = plot.Y(highest), bottom = plot.Y(lowest), left = x - bars.width / 2;
    if (bars.width <= 2) return plot.Stick(x - 1, top, bottom, is_x ? ui::kRed : ui::kAqua);
    canvas.pen = {is_x ? ui::kRed : ui::kAqua};
    canvas.brush = {plot.back};
    // Whole squares from one end on, at least one; those outside the pane are passed over.
    if (is_x) {
      int y = bottom;
      if (y > height) y -= (y - height) / side * side;
      do {
        canvas.Line(left, y - side, left + side, y);
        canvas.Line(left, y - 1, left + side, y - 1 - side);
        y -= side;
      } while (y > std::max(top, 0));
    } else {
      int y = top;
      if (y < 0) y += -y / side * side;
      do {
        canvas.Ellipse(ui::Rect::Box(left, y, side, side));
        y += side;
      } while (y < std::min(bottom, height));
    }
  });
}

void TGxDRAW::DrawClockChart(ToPict& pane, int start, int count, const TArrayOfSingle& x, const TArrayOfSingle& y) {
  const WorldMap map = pane.Coord.Map();
  ui::Canvas& canvas = pane.canvas;
  canvas.pen = {ui::kLime};
  canvas.brush = {pane.BackColor()};
  int points = 0;
  ui::Point from, at;
  float last_x = 0, last_y = 0;
  for (int i = count - 1; i >= std::max(0, -start); --i) {
    const float to_x = At(x, i), to_y = At(y, i);
    if (TGxNAN::AnyIsNaN(to_x, to_y)) continue;
    const ui::Point to{map.XToPixel(to_x), map.YToPixel(to_y)};
    if (points++ == 0) {
      canvas.Ellipse({to.x - 5, to.y - 5, to.x + 5, to.y + 5});
    } else {
      if (to_x > last_x && to_y > last_y) canvas.pen.color = ui::kRed;
      if (to_x < last_x && to_y < last_y) canvas.pen.color = ui::kAqua;
      canvas.Line(at.x, at.y, to.x, to.y);
    }
    if (to != at || points == 1) from = at, at = to;
    last_x = to_x, last_y = to_y;
  }
  if (points < 2 || from == at) return;

  // The head of an arrow: two legs of 10 pixels, at a right angle, behind the last point.
  const double dx = static_cast<double>(from.x) - at.x, dy = static_cast<double>(from.y) - at.y;
  const double scale = 10 / std::hypot(dx, dy) / std::sqrt(2.0);
  const ui::Point a{at.x + ToInteger(std::round((dx - dy) * scale)), at.y + ToInteger(std::round((dx + dy) * scale))};
  const ui::Point b{at.x + ToInteger(std::round((dx + dy) * scale)), at.y + ToInteger(std::round((dy - dx) * scale))};
  const ui::Point head[] = {at, a, b, at};
  canvas.pen = {ui::kLime, 2};
  canvas.Polyline(head);
}

void TGxDRAW::DrawDoubleStar(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale,
                             const TArrayOfSingle& p, const TArrayOfSingle& q, const TArrayOfSingle& kind,
                             std::span<const TArrayOfSingle> levels) {
  constexpr ui::Color kKindColors[] = {ui::kRed, ui::kBlue, ui::kFuchsia};
  constexpr ui::Color kLevelColors[] = {ui::kRed, ui::kFuchsia, ui::kLime, ui::kAqua};
  const BarPlot plot(pane, bars, BarPlot::kEveryBar, TGxKOVAU::IsValidRecord(record, log_scale));
  ui::Canvas& canvas = plot.canvas;
  plot.EachBar([&](int i, int x) {
    const float price = At(p, i), other = At(q, i), which = At(kind, i);
    if (TGxNAN::AnyIsNaN(price, other, which) || price <= 0 || other <= 0) return;
    const int pair = (RoundToInteger(which) + 1) / 2 - 1;  // 1 and 2 are up, 3 and 4 down, 5 and 6 neither
    if (which < 0.5 || pair < 0 || pair > 2) return;
    const int top = plot.Y(std::max(price, other)), bottom = plot.Y(std::min(price, other));
    const int left = plot.Left(x), right = plot.Right(x);
    const bool narrow = bars.width <= 5;
    if (narrow) {
      plot.Stick(x, top, bottom, kKindColors[pair]);
    } else {
      const int third = (right - left) / 3, shaft_left = left + third, shaft_right = right - third;
      canvas.pen = {kKindColors[pair]};
      canvas.brush = {plot.back};
      if (pair == 2) {
        canvas.Rectangle({shaft_left, top, shaft_right + 1, std::max(bottom, top + 1)});
      } else {
        const int tip = pair == 0 ? top : bottom, end = pair == 0 ? bottom : top, neck = tip + (end - tip) / 3;
        const ui::Point arrow[] = {
            {(left + right) / 2, tip}, {right, neck},      {shaft_right, neck}, {shaft_right, end},
            {shaft_left, end},         {shaft_left, neck}, {left, neck}};
        canvas.Polygon(arrow);
      }
    }
    for (std::size_t n = 0; n < std::min(levels.size(), std::size(kLevelColors)); ++n) {
      const float level = At(levels[n], i);
      if (!HasValue(level) || level <= 0) continue;
      const int y = plot.Y(level);
      if (narrow)
        canvas.SetPixel(x, y, kLevelColors[n]);
      else
        plot.Body(x, y, y, kLevelColors[n]);
    }
  });
}
