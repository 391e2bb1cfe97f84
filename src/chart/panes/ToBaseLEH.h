#pragma once
// What a screen does with its panes: it overrides hooks. Made for a layout and given to it, which owns it from then on:
//   layout->BindLEH(std::make_unique<ToLEH>(screen, *layout));
#include <map>
#include <optional>
#include <string>

#include "chart/panes/PaneEvent.h"
#include "chart/renderers/TrTextRectInfo.h"
#include "foundation/text/StringList.h"
#include "foundation/values/TGxCIS.h"
#include "toolkit/Component.h"

class ToBaseLO;

class ToBaseLEH {
 public:
  ToBaseLEH(ui::Component* form, ToBaseLO& layout) : Layout(layout), Form(form) {}
  virtual ~ToBaseLEH() = default;
  ToBaseLEH(const ToBaseLEH&) = delete;
  ToBaseLEH& operator=(const ToBaseLEH&) = delete;

  ToBaseLO& Layout;
  ui::Component* const Form;  // the screen
  bool MarkRows = false;      // hot item and current column mark whole items, else cells of the header

  void Handle(PaneEvent& event);  // calls the hook of its kind

  // One hook for each kind of event. A cell's text and the drawing go on to the hooks of the pane's number.
  virtual void DoBeforePaint(PaneEvent&) {}
  virtual void DoBackground(PaneEvent&) {}
  virtual void handler_DrawPicture(PaneEvent& event);
  virtual void DoAfterDraw(PaneEvent&) {}
  virtual void DoAfterPaint(PaneEvent&) {}
  virtual void DoCellText(PaneEvent& event);
  virtual void DoCellsDrawn(PaneEvent&) {}
  virtual void DoCellMouseDown(PaneEvent&) {}
  virtual void DoCellMouseMove(PaneEvent&) {}
  virtual void DoCellMouseUp(PaneEvent&) {}
  virtual void DoCurrentChanged(PaneEvent&) {}
  virtual void DoScrolled(PaneEvent&) {}
  virtual void DoClick(PaneEvent&) {}
  virtual void DoDblClick(PaneEvent&) {}
  virtual void DoMouseDown(PaneEvent&) {}
  virtual void DoMouseMove(PaneEvent&) {}
  virtual void DoMouseUp(PaneEvent&) {}
  virtual void DoMouseEnter(PaneEvent&) {}
  virtual void DoMouseLeave(PaneEvent&) { SetHotItem(-1); }
  virtual void DoResize(PaneEvent&) {}

  virtual void DrawPane0(ToPict&) {}
  virtual void DrawPane1(ToPict&) {}
  virtual void DrawPane2(ToPict&) {}
  virtual void DrawPane3(ToPict&) {}
  virtual void DrawPane4(ToPict&) {}
  virtual void DrawPane5(ToPict&) {}
  virtual void DrawPane6(ToPict&) {}
  virtual void DrawPane7(ToPict&) {}
  virtual void DrawPane8(ToPict&) {}
  virtual void DrawPane9(ToPict&) {}
  virtual void DrawPane10(ToPict&) {}
  virtual void DrawPaneN(ToPict&) {}  // from 11 on; the pane's tag tells which

  virtual void CellTextPane0(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane1(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane2(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane3(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane4(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane5(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane6(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane7(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane8(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane9(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPane10(const TrCellTextEvent&, TrTextRectInfo&) {}
  virtual void CellTextPaneN(const TrCellTextEvent&, TrTextRectInfo&) {}

  // Settings are comma texts. Those of a pane are read again at every call, those of the layout once.
  virtual std::string GetPaneSettingsText(int /*pane*/) { return {}; }
  virtual const StringList* GetPaneSettings(int pane);  // null for a pane below 0
  virtual std::string GetLayoutSettingsText() { return {}; }
  virtual const StringList& GetLayoutSettings();

  // The header of a table. Link columns are those that can be clicked.
  virtual ToPict* GetMainPane() { return nullptr; }  // whose table has the hot item and the current column
  virtual TGxCIS::Set GetLinkColumns() { return {}; }
  virtual int GetColumnHeader(int /*column*/, std::string& /*text*/) { return 0; }  // how many there are
  int HotItem() const { return hot_; }                                              // under the mouse, -1: none
  virtual void SetHotItem(int item);
  int GetCurrentColumn() const { return column_ == -1 ? hot_ : column_; }
  void SetCurrentColumn(int column);
  int GetColumnState(int column);  // -1 no link column, 0 hot, 1 current, 2 neither
  void DrawColumnHeader(ToPict& pane, int pen_width, TrTextRectInfo& info, int column, bool framed);
  void DrawHeaderCell(ToPict& pane, int pen_width, TrTextRectInfo& info, int column, bool framed);
  int UpdateLinkCursor(ToPict& pane, const TGxCIS::Set& link_columns);  // the column under the mouse, -1: none

 private:
  void Mark(int& stored, int value);
  std::map<int, StringList> pane_settings_;
  std::optional<StringList> layout_settings_;
  int hot_ = -1, column_ = 0;
};
