#include "chart/drawings/TGenericDrawLine.h"

#include <cmath>

#include "chart/panes/ToPict.h"

namespace {
bool IsUpright(float slope) { return !HasValue(slope) || std::fabs(slope) >= TGenericDrawLine::kUpright / 2; }
}  // namespace

double TGenericDrawLine::ValueAt(int bars_back, bool log) const {
  return (log ? std::log(Point.Price) : Point.Price) + static_cast<double>(bars_back) * slope_;
}

bool TGenericDrawLine::MoveTo(int x, float slope, float price) {
  const int position = Env.XToBar(x);
  if (!MoveToBar(position, price)) return false;
  slope_ = slope;
  const bool log = IsLogScale();
  if (position < 0 && !IsUpright(slope) && (price > 0 || !log)) {  // the same line, from the newest bar on
    const double value = ValueAt(-position, log);
    Point.Price = static_cast<float>(log ? std::exp(value) : value);
  }
  return true;
}

void TGenericDrawLine::LoadFromString(const std::string& line) {
  const GraphLine fields(line);
  Point = fields.Point(1);
  slope_ = fields.Number(4);
}

void TGenericDrawLine::Draw() {
  const std::optional<int> bar = GetBar();
  const bool log = IsLogScale();
  if (!bar || !HasValue(Point.Price)) return;
  SetXorPen(GetDrawColor(ui::kWhite));
  if (IsUpright(slope_)) {
    const int x = BarToX(*bar) - 2;
    Canvas.Line(x, 1, x, GetPaneRect().bottom - 1);
  } else if (!log || Point.Price > 0) {
    const int left = Env.GetLeftPosition(), right = Env.GetFirstIndex();
    const TQDCoord& coord = GetPane().Coord;
    Canvas.Line(BarToX(left), coord.YToPixel(ValueAt(left - *bar, log)), BarToX(right),
                coord.YToPixel(ValueAt(right - *bar, log)));
  }
}
