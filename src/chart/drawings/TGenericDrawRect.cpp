#include "chart/drawings/TGenericDrawRect.h"

#include <algorithm>
#include <limits>

#include "chart/renderers/draw_primitives.h"
#include "indicators/formulas/TrCalcParam.h"

namespace {
constexpr int kUnknown = std::numeric_limits<int>::max();
}

void TGenericDrawRect::MoveTo(GraphPoint& corner, int position) {
  const PackedDateTime when = BarToDate(position);
  if (when != kNoValueBits) Set(corner, {when, corner.Price});
}

int TGenericDrawRect::XOf(std::optional<int> bar) const { return bar ? BarToX(*bar) : kUnknown; }

ui::Rect TGenericDrawRect::GetRect() const {
  const auto [left, right] = std::minmax({GetX1(), GetX2()});
  const auto [top, bottom] = std::minmax({GetY1(), GetY2()});
  return {left, top, right, bottom};
}

ui::Rect TGenericCtrlF8Box::GetRect() const {
  const ui::Rect r = TGenericDrawRect::GetRect();
  return r.right == kUnknown ? r : TGxDRAW::InflateRectCopy(r, Env.GetBarWidth() / 2, 0);
}

std::optional<std::pair<float, float>> TGenericDrawRect::GetPriceRange() const {
  if (!HasValue(first_.Price) || !HasValue(second_.Price)) return std::nullopt;
  return std::pair(std::max(first_.Price, second_.Price), std::min(first_.Price, second_.Price));
}

int TGenericDrawRect::CountOfBars() const {
  const std::optional<int> first = GetBar1(), second = GetBar2();
  return first && second ? std::max(0, *second - *first + 1) : 0;
}

TGenericDrawRect::Sum TGenericDrawRect::SumOfBars(int code) const {
  const TrDispInfo* const pane = Env.GetPaneParams();
  Sum sum;
  if (!pane || CountOfBars() == 0) return sum;
  TrCalcParam request;
  FillCalcParam(code, pane->PeriodIndex, pane->Shown(), static_cast<PackedDateTime>(*GetBar1()),
                static_cast<PackedDateTime>(*GetBar2()), -1, "", nullptr, request);
  TArrayOfSingle series;
  if (!Env.CalcSeries(series, request)) return sum;
  for (const float value : series)
    if (HasValue(value)) sum.total += value, ++sum.values;
  return sum;
}

float TGenericDrawRect::CalcAverage() const { return static_cast<float>(SumOfBars(4).Mean()); }

float TGenericDrawRect::CalcAverageVolume() const {
  const int bars = CountOfBars();
  return bars > 0 ? static_cast<float>(SumOfBars(6).total / bars) : 0;
}

std::string TGenericDrawRect::SaveToString() const {
  return keyword_.empty() ? "" : std::string(keyword_) + ',' + first_.Text() + ',' + second_.Text();
}

void TGenericDrawRect::LoadFromString(const std::string& line) {
  const GraphLine fields(line);
  first_ = fields.Point(1);
  second_ = fields.Point(4);
}

void TGenericDrawRect::Draw() {
  if (!AreCornersShown()) return;
  SetXorPen(GetDrawColor(Color()));
  TGxDRAW::FrameRect(Canvas, GetRect());
}

void TGenericSegment::Draw() {
  if (!AreCornersShown()) return;
  SetXorPen(GetDrawColor(Color()));
  Canvas.Line(GetX1() - 1, GetY1(), GetX2() - 1, GetY2() - 1);
}
