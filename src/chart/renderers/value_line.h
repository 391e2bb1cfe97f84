#pragma once
// A line through the values of a series. It may change its colour from bar to bar; each stretch of one colour is one
// call to the canvas. A gap is passed over at the height before it.
#include <vector>

#include "chart/renderers/bar_plot.h"

class PixelLine {
 public:
  PixelLine(ui::Canvas& canvas, int width) : canvas_(canvas) { canvas.pen = {ui::kBlack, width}; }
  ~PixelLine();  // with the last pixel, unless a gap follows it
  PixelLine(const PixelLine&) = delete;
  PixelLine& operator=(const PixelLine&) = delete;
  void To(ui::Point p, ui::Color color);
  void Skip(int x);

 private:
  void Show();
  ui::Canvas& canvas_;
  std::vector<ui::Point> points_;
  bool ended_ = false;
};

// `inside` tells whether a height belongs to the line; `color` is asked with each value and the one before it.
template <class Inside, class Color>
void DrawValueLine(const BarPlot& plot, const TArrayOfSingle& series, int width, int dx, Inside inside, Color color) {
  float before = kNoValue;
  PixelLine line(plot.canvas, width);
  plot.EachBar([&](int i, int x) {
    const float value = plot.Newest(series, i);
    const int y = plot.Y(value);
    const bool shown = IsNear(value) && inside(y);
    if (shown) {
      const ui::Color c = color(value, before);
      if (plot.Merged()) {  // all heights on the shortest way, so that the picture is that of every bar
        const float from = plot.Oldest(series, i), high = plot.Highest(series, i), low = plot.Lowest(series, i);
        for (const float v : {from, from < value ? low : high, from < value ? high : low})
          line.To({x + dx, plot.Y(v)}, c);
      }
      line.To({x + dx, y}, c);
    } else {
      line.Skip(x + dx);
    }
    before = shown ? value : kNoValue;
  });
}
