#include "chart/panes/TQDTabular.h"

#include <algorithm>
#include <numeric>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_text.h"
#include "foundation/Guard.h"

TQDTabular::TQDTabular(ToPict& pane) : ToGraphic(pane) { color_ = 0; }

int TQDTabular::GetRowCount() const { return Pane.Grid.Rows(); }
int TQDTabular::GetItemCount() const { return block_mode_ ? state_.blocks : state_.items; }

TablePages TQDTabular::Pages() const {
  TablePages pages = state_;
  pages.rows = GetRowCount();
  pages.items = GetItemCount();
  return pages;
}

float TQDTabular::Offset(int column) const {
  return std::accumulate(widths_.begin(), widths_.begin() + column, 0.0f,
                         [](float sum, float width) { return HasValue(width) ? sum + width : sum; });
}

void TQDTabular::SetColumns(const TArrayOfSingle& widths, int blocks, bool block_mode, int item_count, int scroll,
                            int page, int item, bool repaint) {
  if (widths.empty()) return;
  widths_ = widths;
  block_mode_ = block_mode;
  state_.items = item_count;
  state_.blocks = blocks < 0 ? 1 : blocks;

  TablePages now = Pages();
  if (scroll == ToFirst) now.top = 0;
  if (scroll == ToLast || scroll == ToLastItem) now.top = now.LastTop();
  if (scroll == ToPage && page != -1) now.top = page * now.Size();
  now.top = std::clamp(now.top, 0, now.LastTop());  // there may be fewer items than before
  if (scroll == ToPage && item != -1) now.position = item;
  if (scroll == ToLastItem) now.position = now.Size();
  state_.top = now.top;
  state_.position = std::clamp(now.position, 0, now.Filled(now.top) - 1);

  const int cells = ToInteger(GetTotalWidth() * static_cast<float>(state_.blocks) + 0.9f);
  if (Pane.Painting())
    Pane.Grid.SetSize(cells, Pane.Grid.Rows());  // this paint already shows it
  else
    Pane.Grid.SetColCount(cells);
  if (repaint) PaintAll();
}

// ---- Moving

void TQDTabular::Show(const TablePages::Place& place) {
  const int old_top = std::exchange(state_.top, place.top),
            old_position = std::exchange(state_.position, place.position);
  if (old_top != place.top) {
    Pane.ClearGrid();
    PaintAll();
    Pane.Fire(PaneEvent::OnScrolled);
  } else if (old_position != place.position) {
    if (!SilentMove) {
      PaintItem(old_top + old_position);
      PaintItem(GetItemIndex());
    }
    UpdateIndicator();
  }
}

void TQDTabular::SetTopIndex(int top) { Show(Pages().ForTop(top)); }
void TQDTabular::SetPagePosition(int position) { Show({state_.top, Pages().PositionFor(position)}); }
void TQDTabular::SetItemIndex(int item) {
  if (item != GetItemIndex()) Show(Pages().ForItem(item));
}
void TQDTabular::ResetScroll(bool select_first) {
  if (select_first) state_.position = 0;
  SetTopIndex(0);
}

bool TQDTabular::KeyDown(int key) {
  const auto place = Pages().Key(key);
  if (place) Show(*place);
  return place.has_value();
}

void TQDTabular::UpdateIndicator() {
  const ui::Rect r = GetItemRect(GetItemIndex());
  Pane.Marker.MoveTo(r.left, r.right, r.bottom - 1);
  PaneEvent event{{Pane}, PaneEvent::OnCurrentChanged};
  event.Position = state_.position;
  Pane.Fire(event);
}

// ---- Places

TablePages::Cell TQDTabular::CellOf(int item) const {
  const TablePages pages = Pages();
  return pages.CellAt(pages.OnPage(item));
}

// Boxes begin behind a single frame. A cell that is painted on its own must not cover the second line of a double one.
ui::Rect TQDTabular::BoxInLine(float left, int row, float width) const {
  const ui::Rect box = Pane.Grid.GetBoxRect(left, static_cast<float>(row), width, 1), area = Pane.Grid.GetRect();
  return {std::max(box.left, area.left), std::max(box.top, area.top), box.right, box.bottom};
}

ui::Rect TQDTabular::GetItemRect(int item) const {
  const TablePages::Cell cell = CellOf(item);
  if (cell.block < 0) return {};
  const float width = GetTotalWidth();
  return BoxInLine(width * static_cast<float>(cell.block), cell.row, width);
}

ui::Rect TQDTabular::CellBox(const TablePages::Cell& cell, int column) const {
  if (cell.block < 0 || column < 0 || column >= GetColCount()) return {};
  const float left = GetTotalWidth() * static_cast<float>(cell.block) + Offset(column);
  const ui::Rect box = BoxInLine(left, cell.row, widths_[static_cast<std::size_t>(column)]);
  if (GetRowCount() <= 1 && !Pane.Marker.Visible())  // a single line has no neighbour to keep clear of
    return {box.left, box.top, box.right, Pane.Grid.GetRect().bottom};
  const int above = box.Height() > TGxDRAW::kReadableFont + 1 ? 1 : 0;  // a low row has no pixel to spare
  return {box.left, box.top + above, box.right, box.bottom - 1};
}
ui::Rect TQDTabular::GetCellRect(int item, int column) const { return CellBox(CellOf(item), column); }

int TQDTabular::HitTest(int x, int y) const {
  for (int column = 0; column < GetColCount(); ++column)
    if (GetCellRect(0, column).Contains({x, y})) return column;
  return -1;
}

int TQDTabular::ItemOnPageAt(ui::Point p) const {
  for (int item = state_.top; item <= GetLastOnPage(); ++item)
    if (GetItemRect(item).Contains(p)) return item;
  return -1;
}

bool TQDTabular::PointInCell(ui::Point screen, int item, int column) const {
  return GetCellRect(item, column).Contains(Pane.ToClient(screen));
}

// Only the page is searched: an item of another page would answer for the one that stands in its place.
bool TQDTabular::HitTestPoint(ui::Point screen, int& item, int& column) const {
  const ui::Point p = Pane.ToClient(screen);
  for (item = state_.top; item <= GetLastVisible(); ++item)
    for (column = 0; column < GetColCount(); ++column)
      if (GetCellRect(item, column).Contains(p)) return true;
  item = column = -1;
  return false;
}

bool TQDTabular::ItemAtPoint(ui::Point screen, int& item) const {
  const ui::Point p = Pane.ToClient(screen);
  for (item = state_.top; item <= GetLastVisible(); ++item) {
    const ui::Rect r = GetItemRect(item);
    if (ui::Rect{0, r.top, Pane.ClientRect().right, r.bottom}.Contains(p)) return true;
  }
  item = -1;
  return false;
}

// ---- Painting

void TQDTabular::PaintAll() {
  if (Pane.Freeing()) return;
  Pane.Fire(PaneEvent::OnBeforeCells);
  Pane.SetCanvasFontHeight(1);
  for (int item = state_.top; item <= GetLastOnPage(); ++item) PaintItem(item);
  Pane.Fire(PaneEvent::OnCellsDrawn);
  UpdateIndicator();
}

void TQDTabular::PaintItem(int item) {
  if (!IsOnPage(item)) return;
  if (item >= GetItemCount()) return Pane.ClearArea(GetItemRect(item));
  const TablePages::Cell cell = CellOf(item);
  for (int column = 0; column < GetColCount(); ++column) PaintCell(item, cell.block, column, cell.row);
}

void TQDTabular::PaintCell(int item, int block, int column, int row) {
  if (!IsOnPage(item) || column < 0 || column >= GetColCount()) return;
  const float width = widths_[static_cast<std::size_t>(column)];
  if (!HasValue(width) || width <= 0) return;
  if (item >= GetItemCount()) return Pane.ClearArea(GetItemRect(item));
  Guard("TQDTabular.PaintCell: ", [&] {  // one bad cell leaves the others
    Pane.SetCanvasFontHeight(1);
    TrTextRectInfo info = Pane.MakePaneTextRectInfo(CellBox({block, row}, column), {}, Pane.GetFont().color);
    PaneEvent event{{Pane, item, block, row, column}, PaneEvent::OnCellText};
    event.Info = &info;
    Pane.Fire(event);
    DrawCellText(info);
  });
}

void TQDTabular::PaintCells(int item, std::span<const int> columns) {
  const TablePages::Cell cell = CellOf(item);
  for (const int column : columns) PaintCell(item, cell.block, column, cell.row);
}

void TQDTabular::DrawCellText(const TrTextRectInfo& info) {
  if (info.F_sText != "OwnerDraw") Pane.Coord.DrawTextRect(info);
}

void TQDTabular::DrawColumnLines(ui::Color color, bool last_only) {
  for (int block = 0; block < state_.blocks; ++block) DrawBlockColumnLines(block, color, last_only);
}

void TQDTabular::DrawBlockColumnLines(int block, ui::Color color, bool last_only) {
  Canvas.pen = {color};
  Canvas.brush = {Pane.BackColor()};
  const int last = GetColCount() - 1;
  for (int column = last_only ? last : 0; column <= last; ++column) {
    const ui::Rect r = CellBox({block, 0}, column);
    if (r.Width() <= 1) continue;
    const int x = column == last ? r.right : r.right - 1;
    Canvas.Line(x, 1, x, Pane.ClientRect().bottom - 1);
  }
}
