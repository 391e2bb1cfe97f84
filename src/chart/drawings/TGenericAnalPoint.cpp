#include "chart/drawings/TGenericAnalPoint.h"

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_primitives.h"

bool TGenericAnalPoint::MoveToBar(int position, float price) {
  const PackedDateTime when = BarToDate(position);
  if (when == kNoValueBits) return false;
  Point = {when, price};
  return true;
}

int TGenericAnalPoint::GetX() const {
  const std::optional<int> bar = GetBar();
  return bar ? BarToX(*bar) : -1;
}

ui::Rect TGenericAnalPoint::GetRect() const {
  const int x = GetX(), y = GetY(), half = RoundToInteger(GetPane().Coord.GetXScale() * HandleSize / 2);
  return {x - half, y - half, x + half, y + half};
}

std::string TGenericAnalPoint::Line(std::string_view keyword) const {
  return std::string(keyword) + ',' + Point.Text();
}

void TGenericAnalPoint::DrawMarker(const ui::Rect& r) {
  if (MarkerStyle == 0) TGxDRAW::FrameRect(Canvas, r);
  if (MarkerStyle == 1 || MarkerStyle == 2) Canvas.Ellipse(r);
  if (MarkerStyle == 3) {
    Canvas.Line(r.left, r.top, r.right + 1, r.bottom + 1);
    Canvas.Line(r.right, r.top, r.left - 1, r.bottom + 1);
  }
}

void TGenericAnalPoint::Draw() {
  if (!IsShown()) return;
  SetXorPen(GetDrawColor(Color()));
  if (GetPane().Coord.XPixelsToUnits(2) > HandleSize) {
    const int x = GetX(), y = GetY();
    Canvas.Line(x, y, x + 1, y);
  } else {
    DrawMarker(GetRect());
  }
}

ui::Rect TGenericAnalPoint::DrawCross(ui::Color color) {
  const int x = GetX() - 2, y = GetY();  // the wick of a candle stands there
  const ui::Rect cross{x - 4, y - 4, x + 4, y + 4};
  SetXorPen(color);
  DrawMarker(cross);
  return cross;
}
