#include "chart/panes/TQDCoord.h"

#include <algorithm>
#include <cstring>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_primitives.h"
#include "chart/renderers/draw_text.h"
#include "foundation/values/TGxNAN.h"

bool TQDCoord::SetWorldRect(float x1, float y1, float x2, float y2) {
  if (TGxNAN::AnyIsNaN(x1, y1, x2, y2)) return false;
  const WorldRect world{std::min(x1, x2), std::min(y1, y2), std::max(x1, x2), std::max(y1, y2)};
  if (std::memcmp(&world, &world_, sizeof world) == 0) return false;
  world_ = world;
  Pane.Fire(PaneEvent::OnCoordChanged);
  return true;
}

ui::Rect TQDCoord::GetRect() const { return Pane.Grid.GetRect(); }
WorldMap TQDCoord::Map() const { return {GetRect(), world_.XMin, world_.YMin, world_.XMax, world_.YMax}; }
float TQDCoord::GetXRange() const { return std::max(0.0f, world_.XMax - world_.XMin); }
float TQDCoord::GetYRange() const { return std::max(0.0f, world_.YMax - world_.YMin); }
double TQDCoord::XPixelsToUnits(double pixels) const {
  const double scale = GetXScale();
  return scale > 0 ? pixels / scale : 0;
}
double TQDCoord::YPixelsToUnits(double pixels) const {
  const double scale = GetYScale();
  return scale > 0 ? pixels / scale : 0;
}

void TQDCoord::SetPen(ui::Color color, int width, ui::PenStyle style, ui::Mode mode) {
  Canvas.pen = {color, width, style, mode};
}
void TQDCoord::SetBrush(ui::Color color, ui::BrushStyle style) { Canvas.brush = {color, style}; }
void TQDCoord::SetPenBrush(ui::Color pen_color, int width, ui::PenStyle pen_style, ui::Mode mode, ui::Color brush_color,
                           ui::BrushStyle brush_style) {
  SetPen(pen_color, width, pen_style, mode);
  SetBrush(brush_color, brush_style);
}

ui::Point TQDCoord::At(double x, double y) const {
  const WorldMap map = Map();
  return {map.XToPixel(x), map.YToPixel(y)};
}

void TQDCoord::MoveToValue(double x, double y) {
  const ui::Point p = At(x, y);
  Canvas.MoveTo(p.x, p.y);
}
void TQDCoord::LineToValue(double x, double y) {
  const ui::Point p = At(x, y);
  Canvas.LineTo(p.x, p.y);
}
void TQDCoord::DrawLine(double x1, double y1, double x2, double y2) {
  MoveToValue(x1, y1);
  LineToValue(x2, y2);
}
void TQDCoord::DrawLineColor(ui::Color color, double x1, double y1, double x2, double y2) {
  Canvas.pen.color = color;
  DrawLine(x1, y1, x2, y2);
}
void TQDCoord::FrameRectValues(double x1, double y1, double x2, double y2) {
  const ui::Point a = At(x1, y1), b = At(x2, y2);
  TGxDRAW::PolyFrame(Canvas, a.x, a.y, b.x, b.y, 1);
}
void TQDCoord::FillRectWorld(ui::Color color, int pen_width, double x1, double y1, double x2, double y2) {
  const ui::Point a = At(x1, y1), b = At(x2, y2);
  Canvas.pen = {color, pen_width};
  Canvas.brush = {color};
  if (a.x == b.x || a.y == b.y)
    Canvas.Line(a.x, a.y, b.x, b.y);
  else
    Canvas.FillRect({std::min(a.x, b.x), std::min(a.y, b.y), std::max(a.x, b.x), std::max(a.y, b.y)});
}
void TQDCoord::DrawDot(int radius, double x, double y) {
  const ui::Point p = At(x, y);
  if (radius > 0)
    Canvas.Ellipse({p.x - radius, p.y - radius, p.x + radius, p.y + radius});
  else
    Canvas.SetPixel(p.x, p.y, Canvas.pen.color);
}

void TQDCoord::DrawTextRect(const TrTextRectInfo& info) { TGxDRAW::DrawTextRectFull(Canvas, info, true); }
void TQDCoord::DrawTextRectRec(const TrTextRectInfo& info) { TGxDRAW::DrawTextRectFull(Canvas, info, false); }
