#pragma once
// The smallest table screen: close, change and volume of a watch list on the newest day. In its second display mode a
// second table, which counts from the end, faces the first.
#include "chart/renderers/draw_primitives.h"
#include "foundation/time/TGxDTU.h"
#include "screens/base/Screen.h"

struct TLoExample : ToLO {
  using ToLO::ToLO;
  int GetLayoutCount() const override { return 2; }
  TarDIMRC GetLayoutTable() const override {
    const bool facing = Screen.GetDisplayModeIndex() == 1;
    const float width = facing ? 20 : 40;
    TarDIMRC table = {{0, 0, 40, 1, 40, 1},
                      {0, 24, 36, 1, 36, 1},
                      {36, 24, 4, 1, 4, 1},
                      {0, 1, width, 1, width, 1},
                      {0, 2, width, 22, width, 22}};
    if (facing) table.insert(table.end(), {{20, 1, 20, 1, 20, 1}, {20, 2, 20, 22, 20, 22}});
    table.push_back({12.5, 10, 15, 4, 15, 3});  // progress
    return table;
  }
  void SetTableBorders() override {
    ToLO::SetTableBorders();
    for (const int pane : {0, 1}) GetPane(pane)->SetBackColor(kBarColor);
    for (int pane = 4; pane < GetPaneCount() - 1; pane += 2) GetPane(pane)->Marker.SetVisible(true);
  }
};

struct TlehExample : ToLEH {
  using ToLEH::ToLEH;
  static constexpr char kCaptions[] = "編號,證券名,代碼,收盤,漲跌,成交量";
  TArrayOfInteger GetColumnIds(int) override { return {4, 5, 6, 10, 11, 12}; }
  int GetColumnFlags(int column) override { return column == 5 ? kNoDecimals : kTwoDecimals; }
  int GetColumnHeader(int column, std::string& text) override {
    text = GetCommaItem(column, kCaptions);
    return static_cast<int>(Split(kCaptions, ",").size());
  }
  std::string GetTitleText(int cell) override {
    return cell == 2 ? Screen.GetTitle() : cell == 4 ? FormatDataDate(Screen.Param.DateEnd) : "";
  }
  std::string GetHelpLine(int cell) override { return GetCommaItem(cell, GetPaneSettingsText(1)); }
  ToPict* GetMainPane() override { return Layout.GetPane(3); }
  TGxCIS::Set GetHeaderPanes() override { return TGxCIS::SetOf({3, 5}); }
  TGxCIS::Set GetGridLinePanes() override { return TGxCIS::SetFromTo(3, 6); }

  void DrawPane0(ToPict& pane) override { pane.Tabular.SetColumns({0, 12, 16, 4, 8}, 1, true, 0); }
  void CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) override { GetTitleCell(cell, info); }
  void DrawPane1(ToPict& pane) override { TGxDRAW::SetColumnWidths(pane, GetHelpLine(-1)); }
  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override { FillHelpCell(cell, info); }
  void DrawPane2(ToPict& pane) override { DrawClock(pane); }
  void DrawPane3(ToPict& pane) override { ApplyColumnWidths(pane); }
  void CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    DrawHeaderRow(cell.Pane, info, cell.Column);
  }
  void DrawPane4(ToPict& pane) override { SetupTabular(pane); }
  void DrawPane5(ToPict& pane) override { DrawPane3(pane); }
  void CellTextPane5(const TrCellTextEvent& cell, TrTextRectInfo& info) override { CellTextPane3(cell, info); }
  void DrawPane6(ToPict& pane) override { SetupTabular(pane); }
  void CellTextPane6(const TrCellTextEvent& cell, TrTextRectInfo& info) override { FillRecordCell(cell, info); }
};

struct ExampleTable : TfrmFunc {
  using TfrmFunc::TfrmFunc;
  ToLO* CreateLO() override { return ui::New<TLoExample>(*this); }
  std::unique_ptr<ToLEH> CreateLEH() override { return std::make_unique<TlehExample>(*this, *Layout); }
  void InitDefaultParams() override {
    Param.DateStart = Param.DateEnd = TGxDTU::PackDateTime(KOVA().LastDataDate(), 0);
  }
  std::string GetFuncDataFileName(const TrFuncParam& given) override {
    TrFuncParam par = given;
    par.laStock.clear();  // else each row that is chosen would rename the result
    return GetCriteriaDataFileName(par, Gateway::GetWeightIndexID());
  }
  ResultFile OpenFuncDataFile() override { return OpenOrCompute(); }
  void RestoreSelection() override { RestoreCurrentRecord(); }
  int GetValueColumnCount() override { return 3; }
  std::string GetColumnWidths() override { return GetDisplayModeIndex() == 1 ? "2,4,3,3.5,3.5,4" : "4,8,6,7,7,8"; }
  TGxCIS::Set GetTablePanes() override {
    return GetDisplayModeIndex() == 1 ? TGxCIS::SetOf({4, 6}) : TGxCIS::SetOf({4});
  }
};
