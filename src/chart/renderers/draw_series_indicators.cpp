// The lines of indicators: columns, dots, lines.
#include "chart/renderers/bar_plot.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_series.h"
#include "chart/renderers/value_line.h"
#include "foundation/TGxU.h"

void TGxDRAW::DrawSeriesColumns(ToPict& pane, const BarWindow& bars, const ColumnStyle& style,
                                const TArrayOfSingle& series, std::span<const ui::Color> own_colors) {
  BarPlot plot(pane, bars, BarPlot::kMergedBars, style.log_scale);
  plot.SetBodyWidth(std::min(bars.width, style.width));
  const float base = HasValue(style.base) ? style.base : 0;
  const int foot = plot.Y(base);
  plot.EachBar([&](int i, int x) {
    const auto draw = [&](float value) {
      if (!HasValue(value)) return;
      const ui::Color color = own_colors.size() == series.size() ? own_colors[static_cast<std::size_t>(plot.Element(i))]
                                                                 : style.colors[value > base   ? 0
                                                                                : value < base ? 1
                                                                                               : 2];
      plot.Body(x, foot, plot.Y(value), color, style.hollow);
    };
    draw(plot.Highest(series, i));
    if (plot.Merged()) draw(plot.Lowest(series, i));  // what reaches below the base
  });
}

void TGxDRAW::DrawSeriesDots(ToPict& pane, const BarWindow& bars, const DotStyle& style, const TArrayOfSingle& series) {
  const BarPlot plot(pane, bars, BarPlot::kEveryBar, style.log_scale);
  const int radius = std::max(0, std::min(style.size, bars.width / 2 - 2));
  plot.EachBar([&](int i, int x) {
    const float value = At(series, i), newer = At(series, i - 1), older = At(series, i + 1);
    if (!HasValue(value)) return;
    const int y = plot.Y(value);
    if (y < -radius || y > plot.canvas.Height() + radius) return;
    if (radius == 0) {
      if (HasValue(newer)) plot.canvas.SetPixel(x, y, TGxU::PickBySign(style.colors, newer - value));
    } else if (HasValue(older)) {
      const ui::Color color = TGxU::PickBySign(style.colors, value - older);
      plot.canvas.pen = {color};
      plot.canvas.brush = {style.hollow ? plot.back : color};
      plot.canvas.Ellipse({x - radius, y - radius, x + radius, y + radius});
    }
  });
}

void TGxDRAW::DrawSeriesLine(ToPict& pane, const BarWindow& bars, const LineStyle& style, const TrDispInfo& record,
                             const TArrayOfSingle& series) {
  constexpr int kWilliams = 8;  // its axis runs downwards
  const BarPlot plot(pane, bars, BarPlot::kMergedBars, style.log_scale, record.IdxNumber == kWilliams);
  const ThreeColors& colors = style.colors;
  const bool plain = colors[0] == colors[1] && colors[1] == colors[2];
  DrawValueLine(
      plot, series, std::max(style.width, GetPenWidth()), -1, [](int) { return true; },
      [&](float value, float before) {
        return plain ? colors[2] : TGxU::PickBySign(style.colors, HasValue(before) ? value - before : kNoValue);
      });
}
