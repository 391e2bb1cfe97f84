// Candles and the other ways to draw prices and volumes.
#include "chart/renderers/bar_plot.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_series.h"
#include "chart/renderers/value_line.h"
#include "foundation/TGxU.h"
#include "indicators/series/TGxCALC.h"

void TGxDRAW::DrawSeriesK(ToPict& pane, const BarWindow& bars, const CandleStyle& style, const TArrayOfSingle& open,
                          const TArrayOfSingle& high, const TArrayOfSingle& low, const TArrayOfSingle& close,
                          std::span<const ui::Color> own_colors) {
  if (!TGxCALC::AllSeriesNonEmpty({open, high, low, close})) return;
  const BarPlot plot(pane, bars, BarPlot::kMergedBars, style.log_scale);
  const ui::Pen wick{style.wick, GetPenWidth()};
  plot.EachBar([&](int i, int x) {
    const float top = plot.Highest(high, i), bottom = plot.Lowest(low, i);
    const float from = plot.Oldest(open, i), to = plot.Newest(close, i);
    if (!TGxNAN::AnyIsNaN(top, bottom)) {
      plot.canvas.pen = wick;
      plot.canvas.Line(x - 1, plot.Y(top), x - 1, plot.Y(bottom) + 1 - wick.width);
    }
    if (TGxNAN::AnyIsNaN(from, to)) return;
    const bool own = own_colors.size() == open.size();
    const ui::Color color = own         ? own_colors[static_cast<std::size_t>(plot.Element(i))]
                            : from > to ? style.falling
                            : from < to ? style.rising
                                        : style.unchanged;
    const bool unchanged = own ? color == style.unchanged : from == to;
    const int y1 = plot.Y(from), y2 = plot.Y(to);
    plot.Body(x, y1, y2, color, !unchanged && (y1 < y2 ? style.hollow_falling : style.hollow_rising));
  });
}

void TGxDRAW::DrawSeriesOHLC(ToPict& pane, const BarWindow& bars, const OhlcStyle& style, const TArrayOfSingle& high,
                             const TArrayOfSingle& low, const TArrayOfSingle& close) {
  if (!TGxCALC::AllSeriesNonEmpty({high, low, close})) return;
  const BarPlot plot(pane, bars, BarPlot::kMergedBars);
  plot.EachBar([&](int i, int x) {
    const float last = plot.Newest(close, i), top = plot.Highest(high, i), bottom = plot.Lowest(low, i);
    if (!HasValue(last)) return;
    const int y = plot.Y(last);
    plot.canvas.pen = {style.close};
    plot.canvas.Line(x - 1, y, x - 1 + bars.width - 1, y);
    if (!TGxNAN::AnyIsNaN(top, bottom)) plot.Stick(x - 1, plot.Y(top), plot.Y(bottom), style.range);
  });
}

void TGxDRAW::DrawSeriesTwoColourBars(ToPict& pane, const BarWindow& bars, const TwoColourStyle& style,
                                      const TArrayOfSingle& a, const TArrayOfSingle& b) {
  if (!TGxCALC::AllSeriesNonEmpty({a, b})) return;
  const BarPlot plot(pane, bars, BarPlot::kMergedBars);
  const int zero = plot.Y(0);
  plot.EachBar([&](int i, int x) {
    const float value_a = plot.Highest(a, i), value_b = plot.Highest(b, i);
    if (TGxNAN::AnyIsNaN(value_a, value_b)) return;
    const auto draw = [&](float value, ui::Color color, bool hollow) {
      const int y = plot.Y(value);
      if (y != zero) plot.Body(x, zero, y, color, hollow);
    };
    const bool a_first = value_a > value_b;  // the smaller one stands before it
    if (a_first) draw(value_a, style.a, style.hollow_a);
    draw(value_b, style.b, style.hollow_b);
    if (!a_first) draw(value_a, style.a, style.hollow_a);
  });
}

void TGxDRAW::DrawSeriesRibbon(ToPict& pane, const BarWindow& bars, const RibbonStyle& style, const TArrayOfSingle& a,
                               const TArrayOfSingle& b) {
  if (!TGxCALC::AllSeriesNonEmpty({a, b})) return;
  const BarPlot plot(pane, bars, BarPlot::kMergedBars);

  // Between the lines, one pixel column after the other, so that each has the colour of the line that is above there.
  struct {
    int x = 0, a = 0, b = 0;
    bool given = false;
  } before, first;
  plot.EachBar([&](int i, int x) {
    const float value_a = plot.Newest(a, i), value_b = plot.Newest(b, i);
    if (TGxNAN::AnyIsNaN(value_a, value_b)) {
      before.given = false;
      return;
    }
    const int ya = plot.Y(value_a), yb = plot.Y(value_b);
    if (before.given) {
      const double steps = x - before.x;
      for (int column = before.x; column < x; ++column) {
        const double part = (column - before.x) / steps;
        const int at_a = ToInteger(before.a + part * (static_cast<double>(ya) - before.a));
        const int at_b = ToInteger(before.b + part * (static_cast<double>(yb) - before.b));
        if (at_a != at_b) plot.Stick(column, at_a, at_b, at_a < at_b ? style.a_above : style.b_above);
      }
    }
    before = {x, ya, yb, true};
    if (!first.given) first = before;
  });

  const auto inside = [&](int y) { return y > 0 && y < plot.canvas.Height(); };
  for (const auto& [series, color] : {std::pair(&a, style.line_a), std::pair(&b, style.line_b)})
    DrawValueLine(plot, *series, 2, 0, inside, [&](float, float) { return color; });
  if (first.given) plot.Stick(first.x - 1, first.a, first.b, style.line_a);
  if (before.given) plot.Stick(before.x + 1, before.a, before.b, style.line_b);
}

void TGxDRAW::DrawVolumeBars(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& open,
                             const TArrayOfSingle& close, const TArrayOfSingle& volume, ui::Color color) {
  const BarPlot plot(pane, bars, BarPlot::kMergedBars);
  const int bottom = plot.area.bottom;
  plot.EachBar([&](int i, int x) {
    const float value = plot.Highest(volume, i);
    if (!HasValue(value)) return;
    const int y = plot.Y(value);
    if (y >= bottom) return plot.Body(x, bottom - 1, bottom - 1, ui::kLime);
    const float change =
        TGxCALC::ValueOrFallback(0, plot.Newest(close, i)) - TGxCALC::ValueOrFallback(0, plot.Oldest(open, i));
    plot.Body(x, bottom, y, open.empty() && close.empty() ? color : TGxU::ColorOfChange(change));
  });
}
