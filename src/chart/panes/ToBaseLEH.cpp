#include "chart/panes/ToBaseLEH.h"

#include <algorithm>
#include <utility>

#include "chart/panes/ToBaseLO.h"
#include "chart/panes/color_scheme.h"
#include "foundation/Guard.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/Text.h"

namespace {
bool IsIn(const TGxCIS::Set& set, int column) {
  return column >= 0 && column <= 255 && TGxCIS::InSet(static_cast<std::uint8_t>(column), set);
}
}  // namespace

void ToBaseLEH::Handle(PaneEvent& event) {
  static constexpr void (ToBaseLEH::*kHooks[])(PaneEvent&) = {
      // in the order of PaneEvent::Kind
      &ToBaseLEH::DoBeforePaint, &ToBaseLEH::DoBackground,     &ToBaseLEH::handler_DrawPicture,
      &ToBaseLEH::DoAfterDraw,   &ToBaseLEH::DoAfterPaint,     &ToBaseLEH::DoCellText,
      &ToBaseLEH::DoCellsDrawn,  &ToBaseLEH::DoCellMouseDown,  &ToBaseLEH::DoCellMouseMove,
      &ToBaseLEH::DoCellMouseUp, &ToBaseLEH::DoCurrentChanged, &ToBaseLEH::DoScrolled,
      &ToBaseLEH::DoClick,       &ToBaseLEH::DoDblClick,       &ToBaseLEH::DoMouseDown,
      &ToBaseLEH::DoMouseMove,   &ToBaseLEH::DoMouseUp,        &ToBaseLEH::DoMouseEnter,
      &ToBaseLEH::DoMouseLeave,  &ToBaseLEH::DoResize,
  };
  static_assert(std::size(kHooks) == PaneEvent::kRelayed);
  if (event.kind < PaneEvent::kRelayed) (this->*kHooks[event.kind])(event);
}

// A drawing that fails leaves its pane as it is; the others go on.
void ToBaseLEH::handler_DrawPicture(PaneEvent& event) {
  static constexpr void (ToBaseLEH::*kHooks[])(ToPict&) = {
      &ToBaseLEH::DrawPane0, &ToBaseLEH::DrawPane1, &ToBaseLEH::DrawPane2, &ToBaseLEH::DrawPane3,
      &ToBaseLEH::DrawPane4, &ToBaseLEH::DrawPane5, &ToBaseLEH::DrawPane6, &ToBaseLEH::DrawPane7,
      &ToBaseLEH::DrawPane8, &ToBaseLEH::DrawPane9, &ToBaseLEH::DrawPane10};
  const int pane = event.PaneIndex;
  if (pane < 0 || pane >= Layout.GetPaneCount()) return;
  Guard(Format("ToBaseLEH.handler_DrawPicture: Index=%d ", pane), [&] {
    if (pane < std::ssize(kHooks))
      (this->*kHooks[pane])(event.Pane);
    else
      DrawPaneN(event.Pane);
  });
}

void ToBaseLEH::DoCellText(PaneEvent& event) {
  static constexpr void (ToBaseLEH::*kHooks[])(const TrCellTextEvent&, TrTextRectInfo&) = {
      &ToBaseLEH::CellTextPane0, &ToBaseLEH::CellTextPane1, &ToBaseLEH::CellTextPane2, &ToBaseLEH::CellTextPane3,
      &ToBaseLEH::CellTextPane4, &ToBaseLEH::CellTextPane5, &ToBaseLEH::CellTextPane6, &ToBaseLEH::CellTextPane7,
      &ToBaseLEH::CellTextPane8, &ToBaseLEH::CellTextPane9, &ToBaseLEH::CellTextPane10};
  const int pane = event.PaneIndex;
  if (pane < 0 || pane >= Layout.GetPaneCount() || !event.Info) return;
  if (pane < std::ssize(kHooks))
    (this->*kHooks[pane])(event, *event.Info);
  else
    CellTextPaneN(event, *event.Info);
}

// ---- Settings

const StringList* ToBaseLEH::GetPaneSettings(int pane) {
  if (pane < 0) return nullptr;
  return &(pane_settings_[pane] = ToSplitList(GetPaneSettingsText(pane), ","));
}

const StringList& ToBaseLEH::GetLayoutSettings() {
  if (!layout_settings_) layout_settings_ = ToSplitList(GetLayoutSettingsText(), ",");
  return *layout_settings_;
}

// ---- The header

void ToBaseLEH::SetHotItem(int item) { Mark(hot_, item); }
void ToBaseLEH::SetCurrentColumn(int column) { Mark(column_, column); }

// Only the two items or header cells that change are painted again.
void ToBaseLEH::Mark(int& stored, int value) {
  ToPict* const pane = GetMainPane();
  if (!pane || stored == value) return;
  const int changed[] = {std::exchange(stored, value), value};
  if (!MarkRows) return pane->Tabular.PaintCells(0, changed);
  for (const int item : changed) pane->Tabular.PaintItem(item);
}

int ToBaseLEH::GetColumnState(int column) {
  if (!IsIn(GetLinkColumns(), column)) return -1;
  return column == hot_ ? 0 : column == GetCurrentColumn() ? 1 : 2;
}

void ToBaseLEH::DrawColumnHeader(ToPict& pane, int pen_width, TrTextRectInfo& info, int column, bool framed) {
  const int count = GetColumnHeader(column, info.F_sText);
  if (column >= 0 && column < count) DrawHeaderCell(pane, pen_width, info, column, framed);
}

void ToBaseLEH::DrawHeaderCell(ToPict& pane, int pen_width, TrTextRectInfo& info, int column, bool framed) {
  constexpr int kLeastFramedHeader = 16;  // pixels; below them the caption needs all
  const int state = GetColumnState(column);
  const bool hot = state == 0 || state == 1;
  ui::Rect& r = info.F_rRect;
  const ui::Rect area = pane.Grid.GetRect();
  r = {r.left + 1, std::max(r.top - 1, area.top), r.right - 1, std::min(r.bottom + 1, area.bottom)};
  const bool low = r.Height() < kLeastFramedHeader;
  if (framed && !low && state != -1) {
    pane.canvas.pen = {hot ? SchemeHeaderFrameColorHot() : SchemeHeaderFrameColor(), pen_width};
    pane.canvas.brush = {pane.BackColor()};
    pane.canvas.Rectangle(r);
  }
  info.F_iFontColor = hot          ? SchemeHeaderTextColorHot()
                      : state == 2 ? SchemeHeaderTextColor()
                                   : SchemeHeaderPlainColor();
  info.F_iBackColor = hot ? SchemeHeaderBackColorHot() : pane.BackColor();
  info.F_bHAlign = 1;
  if (low) return pane.SetCanvasFontHeight(1);
  r = {r.left + 2, r.top + 1, r.right - 2, r.bottom - 1};
  pane.SetCanvasFontHeight(framed ? -2 : -1);
}

int ToBaseLEH::UpdateLinkCursor(ToPict& pane, const TGxCIS::Set& link_columns) {
  const int column = pane.GetTabularCellAtCursor();
  pane.SetCursor(IsIn(link_columns, column) ? ui::Cursor::Hand : ui::Cursor::Default);
  return column;
}
