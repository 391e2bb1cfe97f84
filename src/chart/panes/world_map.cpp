#include "chart/panes/world_map.h"

#include <algorithm>
#include <cmath>

#include "foundation/Series.h"

namespace {

constexpr double kFar = 1 << 30;
constexpr double kLeastRange = 0.0001, kLeastPrice = 0.0001;

double Scale(int pixels, double range) { return range > kLeastRange ? std::max(pixels, 0) / range : 0; }
int Pixel(int from, double distance) {
  return ToInteger(std::clamp(from + std::nearbyint(distance), -kFar, kFar));  // a NaN gives 0
}

}  // namespace

WorldMap::WorldMap(const ui::Rect& area, float x_min, float y_min, float x_max, float y_max)
    : area_(area),
      x_min_(x_min),
      y_max_(y_max),
      x_scale_(Scale(area.Width(), static_cast<double>(x_max) - x_min)),
      y_scale_(Scale(area.Height(), static_cast<double>(y_max) - y_min)) {}

int WorldMap::XToPixel(double x) const { return Pixel(area_.left, x_scale_ * (x - x_min_)); }

double WorldMap::PixelToX(int x) const { return x_scale_ > 0 ? (x - area_.left) / x_scale_ + x_min_ : 0; }

int WorldMap::YToPixel(double y, bool log, bool reversed) const {
  if (std::isnan(y)) return 0;
  const double down = y_scale_ * (y_max_ - (log ? std::log(std::max(y, kLeastPrice)) : y));
  return reversed ? Pixel(area_.bottom, -down) : Pixel(area_.top, down);
}

double WorldMap::PixelToY(int y, bool log, bool reversed) const {
  if (!(y_scale_ > 0)) return -1;
  const double value = y_max_ - (reversed ? area_.bottom - y : y - area_.top) / y_scale_;
  return log ? std::exp(value) : value;
}
