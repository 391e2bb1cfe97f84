#include "chart/renderers/draw_primitives.h"

#include <algorithm>
#include <limits>
#include <set>

#include "chart/panes/ToCharts.h"
#include "chart/renderers/draw_text.h"
#include "foundation/TGxU.h"
#include "foundation/market/TGxSTKPRC.h"
#include "indicators/catalogue/ToChartTypeMgr.h"

// ---- Pens and brushes

int TGxDRAW::GetPenWidth() { return display.bold ? 2 : 1; }

void TGxDRAW::SetPanePenEx(ToPict& pane, ui::Color color, int width, ui::PenStyle style) {
  pane.canvas.pen = {color, width, style};
  pane.canvas.brush = {pane.BackColor()};
}

void TGxDRAW::SetPanePen(ToPict& pane, ui::Color color) {
  SetPanePenEx(pane, color, GetPenWidth(), ui::PenStyle::Solid);
}

void TGxDRAW::SetPenBrush(ui::Canvas& canvas, ui::Color pen_color, int width, ui::PenStyle pen_style, ui::Mode mode,
                          ui::Color brush_color, ui::BrushStyle brush_style) {
  canvas.pen = {pen_color, width == -1 ? GetPenWidth() : width, pen_style, mode};
  canvas.brush = {brush_color, brush_style};
}

// ---- Rectangles and lines

ui::Rect TGxDRAW::UnionRects(std::span<const ui::Rect> rects) {
  ui::Rect all;
  for (const ui::Rect& r : rects) {
    if (r.left >= r.right || r.top >= r.bottom) continue;
    all = all == ui::Rect{} ? r
                            : ui::Rect{std::min(all.left, r.left), std::min(all.top, r.top),
                                       std::max(all.right, r.right), std::max(all.bottom, r.bottom)};
  }
  return all;
}

ui::Rect TGxDRAW::ClientRectToScreen(const ToPict& pane, const ui::Rect& rect) {
  const ui::Point a = pane.ToScreen({rect.left, rect.top}), b = pane.ToScreen({rect.right, rect.bottom});
  return {a.x, a.y, b.x, b.y};
}

void TGxDRAW::LineColor(ui::Canvas& canvas, int x1, int y1, int x2, int y2, ui::Color color) {
  canvas.pen.color = color;
  canvas.Line(x1, y1, x2, y2);
}

void TGxDRAW::PolyFrame(ui::Canvas& canvas, int x1, int y1, int x2, int y2, int width) {
  canvas.pen.width = width;
  if (x1 == x2 || y1 == y2) return canvas.Line(x1, y1, x2, y2);
  const ui::Point corners[] = {{x1, y1}, {x2, y1}, {x2, y2}, {x1, y2}, {x1, y1}};
  canvas.Polyline(corners);
}

void TGxDRAW::FrameRect(ui::Canvas& canvas, const ui::Rect& rect) {
  PolyFrame(canvas, rect.left, rect.top, rect.right - 1, rect.bottom - 1, 1);
}

void TGxDRAW::FrameRect1(ui::Canvas& canvas, const ui::Rect& rect) {
  const int width = canvas.pen.width;
  canvas.pen.width = 1;
  canvas.Rectangle(rect);
  canvas.pen.width = width;
}

void TGxDRAW::DrawPicture(ui::Canvas& canvas, const ui::Rect& rect, const ui::Canvas* picture) {
  if (picture) canvas.Draw(rect, *picture);
}

void TGxDRAW::DrawJpeg(ui::Canvas& canvas, const ui::Rect& rect, const Bytes& image) {
  ui::Canvas picture;
  if (picture.Decode(image)) DrawPicture(canvas, rect, &picture);
}

// ---- Bars

int TGxDRAW::GetLeftMargin(int bar_width, int count, const ToPict* pane) {
  return pane ? BarWindow{bar_width, 0, count}.LeftMargin(pane->canvas.Width()) : BarWindow::kMargin;
}

int TGxDRAW::BarToX(int bar_width, int slot, const ToPict& pane, int count) {
  return BarWindow{bar_width, 0, count}.SlotToX(slot, pane.canvas.Width());
}

bool TGxDRAW::GetRangeMinMax(float& max, float& min, const TArrayOfSingle& series, int first, int last, bool with_zeros,
                             float margin) {
  constexpr float kFar = std::numeric_limits<float>::infinity();
  float high = -kFar, low = kFar;
  last = std::min(last, static_cast<int>(std::ssize(series)) - 1);
  for (int i = std::max(first, 0); i <= last; ++i) {
    const float v = series[static_cast<std::size_t>(i)];
    if (!HasValue(v) || (v == 0 && !with_zeros)) continue;
    high = std::max(high, v);
    low = std::min(low, v);
  }
  if (high < low) return false;
  const float apart = high == low ? margin : 0;
  max = high + apart;
  min = low - apart;
  return true;
}

// ---- Panes

int TGxDRAW::GetModePaneCount(int display_mode) { return (TGxU::MarkSizeOf(display_mode) - 2) / 3; }

namespace {

// The distinct numbers that `collect` finds in the panes in use, in the order of their texts.
template <class Collect>
std::string ListNumbers(int display_mode, std::span<const TrDispInfo> panes, std::string_view delimiter,
                        Collect collect) {
  std::set<std::string> numbers;
  const auto used = static_cast<std::size_t>(TGxDRAW::GetModePaneCount(display_mode));
  for (const TrDispInfo& pane : panes.first(std::min(used, panes.size())))
    collect(pane, [&](int number) { numbers.insert(std::to_string(number)); });
  return TGxU::JoinArray({numbers.begin(), numbers.end()}, delimiter);
}

}  // namespace

std::string TGxDRAW::ListUsedItems(int display_mode, std::span<const TrDispInfo> panes, std::string_view delimiter) {
  return ListNumbers(display_mode, panes, delimiter, [](const TrDispInfo& pane, auto add) {
    for (const int type : pane.IdxChartTypes)
      if (type >= 0 && type < 256) add(type);
    for (const int basic : {GT_KLINE, GT_OHLC, GT_DUAL_BAR, GT_DUAL_BAND})
      if (IsInFamily(pane.MainChartType, basic)) add(pane.MainChartType);
  });
}

std::string TGxDRAW::ListUsedItemNumbers(int display_mode, std::span<const TrDispInfo> panes,
                                         std::string_view delimiter) {
  return ListNumbers(display_mode, panes, delimiter, [](const TrDispInfo& pane, auto add) { add(pane.IdxNumber); });
}

void TGxDRAW::SetColumnWidths(ToPict& pane, std::string_view texts) {
  pane.Tabular.SetColumns(TGxU::ItemWidths(texts), 1, true, 0);
}

void TGxDRAW::PlacePaneEx(ToCharts& layout, ToPict& pane, float left, float top, float width, float height,
                          bool cross_hair, bool border, ui::Color border_color) {
  PlacePaneGrid(layout, pane, left, top, width, height, width, height, cross_hair, border, border_color);
}

void TGxDRAW::PlacePaneGrid(ToCharts& layout, ToPict& pane, float left, float top, float width, float height,
                            float cols, float rows, bool cross_hair, bool border, ui::Color border_color) {
  pane.SetBounds(layout.Grid.GetBoxRect(left, top, width, height));
  pane.VertLine.SetVisible(cross_hair);
  pane.Border.SetVisible(border);
  pane.Border.SetColor(border_color);
  pane.Grid.SetSize(static_cast<int>(TGxSTKPRC::RoundHalfUp(cols)), static_cast<int>(TGxSTKPRC::RoundHalfUp(rows)));
}
