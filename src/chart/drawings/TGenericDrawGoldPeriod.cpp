#include "chart/drawings/TGenericDrawGoldPeriod.h"

#include "chart/drawings/GraphLabels.h"
#include "chart/drawings/gold_section.h"
#include "foundation/TGxU.h"
#include "foundation/market/TGxSTKPRC.h"

namespace {

constexpr int kEllipses = 11, kLevels = 21;  // there are more levels of price than periods

std::string PriceText(double price, TGxSTKPRC::Grid grid) {
  return TGxU::FloatToText(2, true, TGxSTKPRC::StepPrice(0, static_cast<float>(price), grid));
}

}  // namespace

bool TGenericDrawGoldPeriod::SetPeriod(ui::Color color, int style, int position, float price, float handle) {
  if (!MoveToBar(position, price)) return false;
  color_ = color;
  MarkerStyle = style;
  HandleSize = handle;
  return true;
}

void TGenericDrawGoldPeriod::LoadFromString(const std::string& line) {
  Point = GraphLine(line).Point(1);
  HandleSize = 0.8f;
}

std::optional<ui::Rect> TGenericDrawGoldPeriod::GetLineRect(int i) const {
  const std::optional<int> bar = GetBar();
  if (!bar || !(Point.Price > 0) || i < 0 || i >= gold::kPeriodCount) return std::nullopt;
  const gold::Band band = gold::PeriodBand(Point.Price, i, IsLogScale());
  return ui::Rect{BarToX(*bar + gold::kPeriods[i]), PriceToY(static_cast<float>(band.upper)),
                  BarToX(*bar - gold::kPeriods[i]), PriceToY(static_cast<float>(band.lower))};
}

void TGenericDrawGoldPeriod::Draw() {
  TGenericAnalPoint::Draw();
  const int x = GetX(), y = GetY();
  if (!IsShown() || !(Point.Price > 0) || !GetPaneRect().Contains({x, y})) return;
  ui::Rect r;
  SetXorPen(GetDrawColor(ui::kLime));
  for (int i = 0; i < kEllipses; ++i) Canvas.Ellipse(r = *GetLineRect(i));
  SetXorPen(GetDrawColor(ui::kGreen), ui::PenStyle::Dot);
  Canvas.Line(r.left, y, r.right, y);
  Canvas.Line(x - 2, r.top, x - 2, r.bottom);

  GraphLabels labels(*this, GraphLabels::HeightFor(*this, 3));
  for (int i = 0; i < kEllipses; ++i) {
    const gold::Band band = gold::PeriodBand(Point.Price, i, IsLogScale());
    r = *GetLineRect(i);
    labels.Draw(PriceText(band.upper, Env.GetPriceGrid()), GetDrawColor(ui::kYellow), x, r.top, GraphLabels::Around,
                GraphLabels::Before);
    if (i == 0) continue;
    if (band.lower > 0)
      labels.Draw(PriceText(band.lower, Env.GetPriceGrid()), GetDrawColor(ui::kYellow), x, r.bottom,
                  GraphLabels::Around, GraphLabels::After);
    labels.Draw(std::to_string(gold::kPeriods[i]), GetDrawColor(ui::kOlive), r.right, y, GraphLabels::After,
                GraphLabels::After);
  }
}

void TGenericDrawGoldPeriod2::Draw() {
  const int x = GetX(), y = GetY();
  const ui::Rect pane = GetPaneRect();
  if (!IsShown() || !(Point.Price > 0) || !pane.Contains({x, y})) return;
  const ui::Color yellow = GetDrawColor(ui::kYellow), olive = GetDrawColor(ui::kOlive);
  GraphLabels labels(*this, GraphLabels::HeightFor(*this, 3));
  const auto level = [&](double price, int i) {
    const int at = PriceToY(static_cast<float>(price));
    if (!(price > 0) || at < 0 || at >= pane.bottom) return;
    SetXorPen(olive, i == 0 ? ui::PenStyle::Solid : ui::PenStyle::Dot);
    Canvas.Line(i == 0 ? x : x + 1, at, pane.right - 1, at);
    labels.Draw(PriceText(price, Env.GetPriceGrid()), yellow, x - 1, at, GraphLabels::Before, GraphLabels::Around);
  };
  for (int i = 0; i < kLevels; ++i) {
    const gold::Band band = gold::PeriodBand(Point.Price, i, IsLogScale());
    level(band.upper, i);
    if (i > 0) level(band.lower, i);
  }
  for (int i = 0; i < gold::kPeriodCount; ++i) {
    const int right = GetLineRect(i)->right;
    if (right >= pane.right) break;
    SetXorPen(olive, i == 0 ? ui::PenStyle::Solid : ui::PenStyle::Dot);
    Canvas.Line(right - 2, 1, right - 2, pane.bottom - 1);
    if (i > 0)
      labels.Draw(std::to_string(gold::kPeriods[i]), yellow, right + 1, y, GraphLabels::After, GraphLabels::After);
  }
}
