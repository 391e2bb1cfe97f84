#include "chart/bar_plot.h"

#include <array>
#include <functional>

namespace {

// Eight at a time, as one step of the processor. A missing value is neither above nor below anything.
template <class Beats>
float Extreme(const float* from, const float* to, float best, Beats beats) {
  std::array<float, 8> bests;
  bests.fill(best);
  for (; to - from >= 8; from += 8)
    for (std::size_t k = 0; k < 8; ++k) bests[k] = beats(from[k], bests[k]) ? from[k] : bests[k];
  for (; from < to; ++from) best = beats(*from, best) ? *from : best;
  for (const float b : bests) best = beats(b, best) ? b : best;
  return best;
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

const TArrayOfSingle& BarPlot::Of(const TArrayOfSingle& series, Pick pick) {
  if (!Merged()) return series;
  TArrayOfSingle& result = merged_.emplace_back(static_cast<std::size_t>(bars_.count), kNoValue);
  const int size = static_cast<int>(series.size());
  const float* const values = series.data();
  for (int i = 0; i < bars_.count; ++i) {
    const float *from = values + std::min(First(i), size), *to = values + std::min(First(i + 1), size);
    float& best = result[static_cast<std::size_t>(i)];
    if (pick == kOldest) {
      while (to > from && !HasValue(best)) best = *--to;
      continue;
    }
    while (from < to && !HasValue(best)) best = *from++;
    if (pick == kNewest) continue;
    best = pick == kHighest ? Extreme(from, to, best, std::greater()) : Extreme(from, to, best, std::less());
  }
  return result;
}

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
