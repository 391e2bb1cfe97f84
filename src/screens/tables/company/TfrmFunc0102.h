#pragma once
// What the screens about one company have in common: title, help line, and the ways to another stock or screen.
#include "chart/panes/TrDIMRC.h"
#include "screens/base/TfrmFunc.h"
#include "screens/base/ToLEH.h"

class TfrmFunc0102 : public TfrmFunc {
 public:
  TfrmFunc0102(TfrmBaseChild& child, int number);
  // The panes from 3 on, without the progress pane; the grid is 36 by 24.
  virtual TarDIMRC OwnPanes() const = 0;

  ToLO* CreateLO() override;
  void AfterCreate() override { CheckFundScreen(); }
  void DoRefresh() override;
  void DoFuncDataFile_Open() override {}
  void DoRecalc() override;
  void SetStockId(const std::string& id) override;
  bool SelectStock(std::string& text) override;
  void DoKeyDown(int& key, unsigned shift) override;
  void DoMouseWheelDown(unsigned) override;
  void DoMouseWheelUp(unsigned) override;
  TGxCIS::Set GetExtraPopupTags() override { return TGxCIS::SetOf({kPopupAddToGroup}); }
  int GetDefaultSortKey() override { return TrFuncParam::kNoSort; }
  void ExportToChild(int) override {}  // its rows are no securities
  std::vector<RankItem> CollectRecords() override;

 private:
  void CheckFundScreen();
};

class Tleh0102 : public ToLEH {
 public:
  using ToLEH::ToLEH;
  void DrawPane0(ToPict& pane) override;
  void DrawPane1(ToPict& pane) override;
  void CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) override { GetTitleCell(cell, info); }
  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override { FillHelpCell(cell, info); }
  void DoCellMouseDown(PaneEvent& event) override { SetTableItem(event.PaneIndex, event.Item); }
  void DoCellMouseMove(PaneEvent& event) override { DoCellMouseDown(event); }
  void DoDblClick(PaneEvent&) override {}
  std::string GetTitleText(int cell) override;
  ui::Color GetTitleColor(int cell, const std::string& text) override;
  std::string GetHelpLine(int cell) override { return GetCommaItem(cell, "<ESC>離開"); }
};
