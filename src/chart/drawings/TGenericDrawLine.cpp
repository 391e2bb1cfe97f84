#include "chart/drawings/TGenericDrawLine.h"

#include <cmath>

#include "chart/panes/ToPict.h"

namespace {
bool IsUpright(float slope) { return !HasValue(slope) || std::fabs(slope) >= TGenericDrawLine::kUpright / 2; }
}  // namespace

TGenericDrawLine::Slopes TGenericDrawLine::Slopes::Between(float price, float older_price, int bars,
                                                           bool on_log_scale) {
  if (bars == 0) return kUpright;
  Slopes slopes((older_price - price) / static_cast<float>(bars));
  if (price > 0 && older_price > 0) slopes.log = static_cast<float>(std::log(1.0 * older_price / price) / bars);
  slopes.drawn = on_log_scale ? slopes.log : slopes.linear;
  return slopes;
}

double TGenericDrawLine::ValueAt(int bars_back) const {
  return (IsLogScale() ? std::log(Point.Price) : Point.Price) + static_cast<double>(bars_back) * Slope();
}

bool TGenericDrawLine::MoveTo(int x, const Slopes& slopes, float price) {
  const int position = Env.XToBar(x);
  if (!MoveToBar(position, price)) return false;
  slopes_ = slopes;
  const bool log = IsLogScale();
  if (position < 0 && !IsUpright(slopes.drawn) && (price > 0 || !log)) {  // the same line, from the newest bar on
    const double value = ValueAt(-position);
    Point.Price = static_cast<float>(log ? std::exp(value) : value);
  }
  return true;
}

std::string TGenericDrawLine::SaveToString() const {
  const std::string line = Line(kKeyword) + ',' + GraphNumber(GetSlope());
  if (slopes_ == Slopes(slopes_.drawn) || IsUpright(slopes_.drawn)) return line;
  return line + ',' + GraphNumber(slopes_.linear) + ',' + GraphNumber(slopes_.log);
}

void TGenericDrawLine::LoadFromString(const std::string& line) {
  const GraphLine fields(line);
  Point = fields.Point(1);
  slopes_ = fields.Number(4);
  if (fields.Text(6).empty()) return;  // an older line has the one slope on both scales
  slopes_.linear = fields.Number(5);
  slopes_.log = fields.Number(6);
}

std::optional<ui::Rect> TGenericDrawLine::Ends() const {
  if (!HasValue(Point.Price)) return {};
  const bool upright = IsUpright(slopes_.drawn);
  // A level needs no bar: it stays when its day has left the history.
  const std::optional<int> bar = !upright && Slope() == 0 ? 0 : GetBar();
  if (!bar || (!upright && IsLogScale() && !(Point.Price > 0))) return {};
  if (upright) {
    const int x = BarToX(*bar) - 2;
    return ui::Rect{x, 1, x, GetPaneRect().bottom - 1};
  }
  const int left = Env.GetLeftPosition(), right = Env.GetFirstIndex();
  const TQDCoord& coord = GetPane().Coord;
  return ui::Rect{BarToX(left), coord.YToPixel(ValueAt(left - *bar)), BarToX(right),
                  coord.YToPixel(ValueAt(right - *bar))};
}

bool TGenericDrawLine::LooksLike(const TGenericAnalDG& other) const {
  const auto* const line = dynamic_cast<const TGenericDrawLine*>(&other);
  return line && line->Ends() == Ends();
}

void TGenericDrawLine::Draw() {
  const std::optional<ui::Rect> ends = Ends();
  if (!ends) return;
  SetXorPen(GetDrawColor(ui::kWhite));
  Canvas.Line(ends->left, ends->top, ends->right, ends->bottom);
}
