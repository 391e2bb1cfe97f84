#pragma once
// Answers the events of a screen's panes. As it stands it shows the screen's result as a table in pane 4: a screen
// names its panes and columns and calls the operations below from its DrawPaneN and CellTextPaneN. Items are the lines
// of a table pane; in the second table pane they count from the end of the result.
#include <optional>
#include <string>

#include "chart/panes/ToBaseLEH.h"
#include "foundation/Series.h"
#include "screens/base/cells/cell_text.h"
#include "screens/base/results/display_fields.h"

class TfrmBaseChild;
class TfrmFunc;
class ToLO;

enum class CellUse { Screen, Report };

class ToLEH : public ToBaseLEH {
 public:
  ToLEH(TfrmFunc& screen, ToLO& layout);
  virtual void Created() {}  // it is bound to its layout; the panes have no size yet
  TfrmFunc& Screen;
  TfrmBaseChild& Child;

  // ---- Events
  TGxCIS::Set GetLinkColumns() override { return TGxCIS::SetFromTo(1, 24); }
  std::string GetPaneSettingsText(int pane) override;  // 0: the cells of a title line, 1: of a help line
  void DrawPane2(ToPict& pane) override { DrawPanePicture(pane); }
  void CellTextPane4(const TrCellTextEvent& cell, TrTextRectInfo& info) override { FillRecordCell(cell, info); }
  void DoCellsDrawn(PaneEvent& event) override { DrawGridLines(event.Pane); }
  void DoCurrentChanged(PaneEvent& event) override { DrawGridLines(event.Pane); }
  void DoCellMouseDown(PaneEvent& event) override { DoCellClick(event.Pane, event.Item); }
  void DoCellMouseMove(PaneEvent& event) override { DoCellClick(event.Pane, event.Item); }
  void DoClick(PaneEvent& event) override;      // on the main pane, which is the header: sorts
  void DoDblClick(PaneEvent& event) override;   // on a table pane: opens the row in the double-click screen
  void DoMouseDown(PaneEvent& event) override;  // drags the child in move mode; toggles the connection on its pane
  void DoMouseMove(PaneEvent& event) override;  // a header's hint names its display field
  void DoMouseLeave(PaneEvent&) override {}
  void SetHotItem(int column) override;  // the hot column is the one by which the table is sorted

  // ---- Title and help line
  virtual std::string GetTitleText(int /*cell*/) { return {}; }
  virtual ui::Color GetTitleColor(int cell, const std::string& text);
  virtual void GetTitleCell(const TrCellTextEvent& cell, TrTextRectInfo& info);
  std::string GetSettingsSummary();                             // all title texts in one line
  virtual std::string GetHelpLine(int /*cell*/) { return {}; }  // -1: all cells, with commas
  void FillHelpCell(const TrCellTextEvent& cell, TrTextRectInfo& info);

  // ---- Columns and their header. The captions come from GetColumnHeader.
  virtual TArrayOfInteger GetColumnIds(int /*calc_mode*/) { return {}; }  // the code of each value slot; < 0: none
  virtual int GetColumnField(int column);                                 // its kind: cell_text.h
  virtual int GetColumnFlags(int /*column*/) { return kTwoDecimals; }
  virtual int GetCellAlignment(int kind) { return kind < 0 ? align::kCentre : align::kRight; }
  virtual std::string ApplyColumnWidthText();  // the screen's GetColumnWidths
  virtual TArrayOfSingle GetColumnWidthsArray() { return LoadColumnWidths(); }
  const TArrayOfSingle& LoadColumnWidths();      // that text, parsed when it has changed
  virtual void ApplyColumnWidths(ToPict& pane);  // in the DrawPaneN of a header
  virtual TGxCIS::Set GetHeaderPanes() { return {}; }
  virtual bool IsHeaderPane(int pane);
  virtual void DrawHeaderRow(ToPict& pane, TrTextRectInfo& info, int column);  // in its CellTextPaneN
  virtual ui::Color GetHeaderColor(ToPict& pane, int column);
  virtual int GetHeaderAlignment(int column) { return column < 3 ? align::kCentre : align::kRight; }
  virtual TArrayOfString GetHeaderLineText();  // the captions of a report
  virtual TGxCIS::Set GetGridLinePanes() { return {}; }
  virtual void DrawGridLines(ToPict& pane);
  virtual bool IsSortEnabled();  // false while the screen's security is traded over the counter

  // ---- Rows
  virtual void SetupTabular(ToPict& pane);   // in the DrawPaneN of a table
  virtual TrKovaFile* GetRecord(int index);  // in the order shown; null: none
  virtual bool SkipCell(const TrCellTextEvent& /*cell*/, TrKovaFile& /*record*/, TrTextRectInfo&) { return false; }
  void FillRecordCell(const TrCellTextEvent& cell, TrTextRectInfo& info);  // through DrawValueCell
  virtual void DrawValueCell(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info);
  virtual std::string GetCellText(int item, int column, const TrKovaFile& record, CellUse use);
  virtual void GetCellColors(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info, int triple);
  virtual void PrepareRecord(TrKovaFile&) {}  // before its cells go into a report
  // For the name of a security; "": the screen's. A status of 1 to 7, from a quote's status word, has its own colour.
  ui::Color GetStockColor(const std::string& id, int status = 0);
  void DrawTextLineCell(const TrCellTextEvent& cell, TrTextRectInfo& info);  // column 1 shows Screen.TextLines

  // ---- Choosing rows and columns
  static constexpr int kEveryTable = -1;
  void SetTableItem(int pane, int item);
  void SelectTableItem(int pane, int item);         // and that table becomes the active one
  void DoCellClick(ToPict& pane, int item);         // on a table pane: selects the row and makes its stock current
  virtual void OpenStockId(const std::string& id);  // a known security becomes the screen's
  void DoEnterKey();
  void MoveColumn(int key);  // left or right

  // ---- Display fields. They are loaded when asked for, and again after the result was closed.
  virtual DisplayFields LoadDisplayFields() { return {}; }
  const DisplayFields& GetDisplayFieldList();
  void ReloadDisplayFields() { display_fields_.reset(); }
  const DisplayField* FindDisplayField(int number);
  static DisplayFields GetDisplayFieldCodes();  // close and volume, for a set without fields
  bool DrawDisplayFieldCell(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info);  // a text?
  virtual void SpareHookA() {}  // the pop-up menu's 欄位設定
  virtual void SpareHookB() {}  // its choice of a category

  // ---- Whole panes
  void DrawConnectionState(ToPict& pane);  // from then on a press on this pane toggles the connection
  void DrawClock(ToPict& pane);
  void DrawPanePicture(ToPict& pane);
  void DrawStockTitle(ToPict& pane);
  void DrawWarning(ToPict& pane, const std::string& line);

 private:
  void SortByColumn(int column);
  void FitCell(ToPict& pane, TrTextRectInfo& info);
  int FieldOf(int kind) const;  // the calculation code that a column of this kind shows; -1: none
  std::optional<DisplayFields> display_fields_;
  std::string width_text_;
  TArrayOfSingle widths_;
  int connection_pane_ = -1;
};
