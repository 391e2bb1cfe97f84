#pragma once
// Rectangles, lines, pens that follow the bold display, pictures, where bars stand, and placing panes.
#include <span>
#include <string>
#include <string_view>

#include "chart/panes/PaneEvent.h"
#include "chart/panes/TrDIMRC.h"
#include "chart/renderers/bar_window.h"
#include "foundation/Series.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Canvas.h"

class ToCharts;

namespace TGxDRAW {

// The first six lines of a likeness sample.
inline constexpr ui::Color kLikenessColors[] = {ui::kYellow, ui::kLime, ui::kRed, ui::kAqua, ui::kFuchsia, ui::kWhite};

int GetPenWidth();                                                                // 2 with the bold display, else 1
void SetPanePenEx(ToPict& pane, ui::Color color, int width, ui::PenStyle style);  // and a brush of the pane's colour
void SetPanePen(ToPict& pane, ui::Color color);
void SetPenBrush(ui::Canvas& canvas, ui::Color pen_color, int width, ui::PenStyle pen_style, ui::Mode mode,
                 ui::Color brush_color, ui::BrushStyle brush_style);  // width -1: GetPenWidth()

constexpr int RectWidth(const ui::Rect& r) { return r.Width() > 0 ? r.Width() : 0; }
constexpr int RectHeight(const ui::Rect& r) { return r.Height() > 0 ? r.Height() : 0; }
constexpr ui::Rect InflateRectCopy(const ui::Rect& r, int dx, int dy) {
  return {r.left - dx, r.top - dy, r.right + dx, r.bottom + dy};
}
constexpr ui::Rect OffsetRectCopy(const ui::Rect& r, int dx, int dy) {
  return {r.left + dx, r.top + dy, r.right + dx, r.bottom + dy};
}
ui::Rect UnionRects(std::span<const ui::Rect> rects);  // empty ones add nothing
inline ui::Rect UnionRect2(const ui::Rect& a, const ui::Rect& b) {
  const ui::Rect both[] = {a, b};
  return UnionRects(both);
}
inline ui::Rect UnionRect3(const ui::Rect& a, const ui::Rect& b, const ui::Rect& c) {
  const ui::Rect all[] = {a, b, c};
  return UnionRects(all);
}
ui::Rect ClientRectToScreen(const ToPict& pane, const ui::Rect& rect);

inline void Line(ui::Canvas& canvas, int x1, int y1, int x2, int y2) { canvas.Line(x1, y1, x2, y2); }
void LineColor(ui::Canvas& canvas, int x1, int y1, int x2, int y2, ui::Color color);
void PolyFrame(ui::Canvas& canvas, int x1, int y1, int x2, int y2, int width);  // an outline, or a line
void FrameRect(ui::Canvas& canvas, const ui::Rect& rect);
void FrameRect1(ui::Canvas& canvas, const ui::Rect& rect);  // filled, with an outline of one pixel
void DrawPicture(ui::Canvas& canvas, const ui::Rect& rect, const ui::Canvas* picture);
void DrawJpeg(ui::Canvas& canvas, const ui::Rect& rect, const Bytes& image);

int GetLeftMargin(int bar_width, int count, const ToPict* pane);
int BarToX(int bar_width, int slot, const ToPict& pane, int count);  // the middle of a slot; 0 is the leftmost
// False, and nothing changed, when there is no value. Equal ones are moved apart by the margin.
bool GetRangeMinMax(float& max, float& min, const TArrayOfSingle& series, int first, int last, bool with_zeros,
                    float margin);

int GetModePaneCount(int display_mode);
std::string ListUsedItems(int display_mode, std::span<const TrDispInfo> panes, std::string_view delimiter);
std::string ListUsedItemNumbers(int display_mode, std::span<const TrDispInfo> panes, std::string_view delimiter);
inline TrCellTextEvent MakeCellEvent(ToPict& pane, int item, int block, int row, int column) {
  return {pane, item, block, row, column};
}
void SetColumnWidths(ToPict& pane, std::string_view texts);  // one column for each item, as wide as its text

void PlacePaneEx(ToCharts& layout, ToPict& pane, float left, float top, float width, float height, bool cross_hair,
                 bool border, ui::Color border_color);
void PlacePaneGrid(ToCharts& layout, ToPict& pane, float left, float top, float width, float height, float cols,
                   float rows, bool cross_hair, bool border, ui::Color border_color);
inline void PlacePane(ToCharts& layout, ToPict& pane, const TrDIMRC& row, bool cross_hair, bool border,
                      ui::Color border_color) {
  PlacePaneGrid(layout, pane, row.Left, row.Top, row.Width, row.Height, row.Cols, row.Rows, cross_hair, border,
                border_color);
}

}  // namespace TGxDRAW
