#include "chart/renderers/bar_plot.h"

#include <array>
#include <functional>
#include <numeric>
#include <ranges>

namespace {

template <class Values>
float FirstOf(const Values& values) {
  const auto found = std::ranges::find_if(values, HasValue);
  return found == values.end() ? kNoValue : *found;
}

// Eight at a time, as one step of the processor. A missing value is neither above nor below anything.
template <class Beats>
float Extreme(std::span<const float> values, Beats beats) {
  const auto better = [beats](float a, float b) { return beats(a, b) ? a : b; };
  float best = FirstOf(values);
  if (values.size() < 8) {
    for (const float v : values) best = better(v, best);
    return best;
  }
  std::array<float, 8> bests;
  bests.fill(best);
  const auto step = [&](const float* block) {
    for (std::size_t k = 0; k < 8; ++k) bests[k] = better(block[k], bests[k]);
  };
  const float* const last = values.data() + values.size() - 8;
  for (const float* block = values.data(); block < last; block += 8) step(block);
  step(last);
  return std::accumulate(bests.begin(), bests.end(), best, [&](float a, float b) { return better(b, a); });
}

}  // namespace

BarPlot::BarPlot(ToPict& pane, const BarWindow& bars, Walk walk, bool log, bool reversed)
    : canvas(pane.canvas),
      back(pane.BackColor()),
      area(pane.Coord.GetRect()),
      bars_(bars),
      all_(std::max(bars.count, 0)),
      map_(pane.Coord.Map()),
      log_(log),
      reversed_(reversed) {
  SetBodyWidth(bars.width);
  bars_.count = all_;
  if (walk == kMergedBars && bars.width < 1) bars_.count = std::min(all_, BarWindow::Pixels(canvas.Width()));
}

std::span<const float> BarPlot::Values(const TArrayOfSingle& series, int i) const {
  const int size = static_cast<int>(series.size()), from = std::min(Element(i), size);
  return {series.data() + from, series.data() + std::min(Element(i + 1), size)};
}

float BarPlot::Oldest(const TArrayOfSingle& series, int i) const {
  return FirstOf(std::views::reverse(Values(series, i)));
}
float BarPlot::Newest(const TArrayOfSingle& series, int i) const { return FirstOf(Values(series, i)); }
float BarPlot::Highest(const TArrayOfSingle& series, int i) const { return Extreme(Values(series, i), std::greater()); }
float BarPlot::Lowest(const TArrayOfSingle& series, int i) const { return Extreme(Values(series, i), std::less()); }

void BarPlot::Body(int x, int y1, int y2, ui::Color color, bool hollow) const {
  const ui::Rect r{Left(x), std::min(y1, y2), Right(x), std::max(y1, y2)};
  if (hollow && r.top < r.bottom) {
    canvas.pen = {color};
    canvas.brush = {back};
    canvas.Rectangle(r);
  } else {
    canvas.brush = {color};
    canvas.FillRect({r.left, r.top, r.right, std::max(r.bottom, r.top + 1)});
  }
}

void BarPlot::Stick(int x, int y1, int y2, ui::Color color) const {
  canvas.brush = {color};
  canvas.FillRect({x, std::min(y1, y2), x + 1, std::max({y1, y2, std::min(y1, y2) + 1})});
}
