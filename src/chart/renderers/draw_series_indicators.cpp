// The lines of indicators: columns, dots, lines.
#include "chart/renderers/bar_plot.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_series.h"
#include "chart/renderers/value_line.h"
#include "foundation/TGxU.h"

void TGxDRAW::DrawSeriesColumns(ToPict& pane, const BarWindow& bars, std::span<const ui::Color> colors, float base,
                                int body_width, bool hollow, bool log_scale, const TArrayOfSingle& series,
                                const Bytes& color_index) {
  if (colors.empty()) return;
  BarPlot plot(pane, bars, BarPlot::kMergedBars, log_scale);
  plot.SetBodyWidth(std::min(bars.width, body_width));
  if (!HasValue(base)) base = 0;
  const int foot = plot.Y(base);
  plot.EachBar([&](int i, int x) {
    const auto draw = [&](float value) {
      if (!HasValue(value)) return;
      std::size_t color = value > base ? 0 : value < base ? 1 : 2;
      if (color_index.size() == series.size()) color = color_index[static_cast<std::size_t>(plot.Element(i))];
      plot.Body(x, foot, plot.Y(value), colors[color < colors.size() ? color : 0], hollow);
    };
    draw(plot.Highest(series, i));
    if (plot.Merged()) draw(plot.Lowest(series, i));  // what reaches below the base
  });
}

void TGxDRAW::DrawSeriesDots(ToPict& pane, const BarWindow& bars, bool log_scale, bool hollow, int size,
                             const ThreeColors& colors, const TArrayOfSingle& series) {
  const BarPlot plot(pane, bars, BarPlot::kEveryBar, log_scale);
  const int radius = std::max(0, std::min(size, bars.width / 2 - 2));
  plot.EachBar([&](int i, int x) {
    const float value = At(series, i), newer = At(series, i - 1), older = At(series, i + 1);
    if (!HasValue(value)) return;
    const int y = plot.Y(value);
    if (y < -radius || y > plot.canvas.Height() + radius) return;
    if (radius == 0) {
      if (HasValue(newer)) plot.canvas.SetPixel(x, y, TGxU::PickBySign(colors, newer - value));
    } else if (HasValue(older)) {
      const ui::Color color = TGxU::PickBySign(colors, value - older);
      plot.canvas.pen = {color};
      plot.canvas.brush = {hollow ? plot.back : color};
      plot.canvas.Ellipse({x - radius, y - radius, x + radius, y + radius});
    }
  });
}

void TGxDRAW::DrawSeriesLine(ToPict& pane, const BarWindow& bars, bool log_scale, int width, const ThreeColors& colors,
                             const TrDispInfo& record, const TArrayOfSingle& series) {
  constexpr int kWilliams = 8;  // its axis runs downwards
  const BarPlot plot(pane, bars, BarPlot::kMergedBars, log_scale, record.IdxNumber == kWilliams);
  const bool plain = colors[0] == colors[1] && colors[1] == colors[2];
  DrawValueLine(
      plot, series, std::max(width, GetPenWidth()), -1, [](int) { return true; },
      [&](float value, float before) {
        return plain ? colors[2] : TGxU::PickBySign(colors, HasValue(before) ? value - before : kNoValue);
      });
}
