#pragma once
// From the values of a chart to pixels and back: x is a bar or a time, y a price or an indicator's value. Renderers
// take one for a whole series. Pixels are held within 2^30, so that sums of two never overflow.
#include "toolkit/Types.h"

class WorldMap {
 public:
  WorldMap(const ui::Rect& area, float x_min, float y_min, float x_max, float y_max);

  double XScale() const { return x_scale_; }  // pixels per unit; 0 for a range of 0.0001 and less
  double YScale() const { return y_scale_; }
  int XToPixel(double x) const;
  double PixelToX(int x) const;  // 0 without a scale
  // 0 for a missing value. On a logarithmic scale the range is given in natural logarithms, and values below 0.0001
  // count as that. Reversed: larger values stand lower.
  int YToPixel(double y, bool log = false, bool reversed = false) const;
  double PixelToY(int y, bool log = false, bool reversed = false) const;  // -1 without a scale

 private:
  ui::Rect area_;
  double x_min_, y_max_, x_scale_, y_scale_;
};
