#pragma once
// The table screen: it asks, computes, caches and shows what its TableDescription says. A screen that is only a
// description is a TableScreen<ThatFunction>; one with keys, state or panes of its own is a subclass.
#include "screens/base/TfrmFunc.h"
#include "screens/base/ToLEH.h"
#include "screens/base/ToLO.h"
#include "screens/tables/base/TableDescription.h"

class TfrmFunc010400 : public TfrmFunc {
 public:
  using TfrmFunc::TfrmFunc;

  // Asked before each opening of a result and at a change of display mode. The first times there is no Handler yet.
  virtual tables::TableDescription Describe(const tables::TableArgs& args) = 0;
  const tables::TableDescription& Description() const { return description_; }
  void Redescribe();
  const tables::Column* ColumnAt(int column) const;  // the fixed ones count; null: none

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void InitDefaultParams() override;
  void DoRefresh() override;  // the dialog first, unless the user has come back to the screen
  void RestoreSelection() override { RestoreCurrentRecord(); }
  void SetStockId(const std::string& id) override;  // a table of one security reloads
  void ChangeStock();                               // asks for it
  std::optional<ChartLink> GetChartLink() override;
  std::unique_ptr<TfrmDlgKova> CreateSetupDialog() override;
  void DoSetup(const std::string& start = {}, const std::string& end = {}) override;
  void OnRecordSelected(TrFuncParam& confirmed) override;

  std::string GetFuncDataFileName(const TrFuncParam& par) override;
  void DoFuncDataFile_Open() override;
  ResultFile OpenFuncDataFile() override;
  // Both know the stamp: a screen that makes its result by itself takes the header from InitFuncDataHeader.
  bool CheckResultFile(const ResultFile& cached) override;
  void FillFuncDataHeader(TrResultHeader& header, const TrCalcFilePar& par) override;

  TArrayOfString Func_GetActiveStockIdList() override;
  void CalcInputStocks(TarKovaFile&, const TArrayOfString&) override {}
  std::string GetBrokerName(const TrFuncParam&) override { return {}; }
  void AdjustRecord(TrCalcFilePar& par) override;
  TGxCIS::Set GetCalcOptions() override;
  bool UsesAdjustedPrices() override;
  int MapCalcIndex(int period) override { return description_.last_day_period.value_or(period); }
  TArrayOfString GetHeaderTexts(const TrFuncParam&) override;
  void PostProcessRecords(std::span<TrKovaFile> rows, const TrCalcFilePar&) override;
  bool DoWriteFuncData(const TrCalcFilePar& par, ResultFile& file) override;

  int GetFixedColumnCount() override { return static_cast<int>(description_.lead.size()); }
  int GetValueColumnCount() override;
  TArrayOfInteger InitColumnMap() override;
  TGxCIS::Set GetTablePanes() override;
  void SetActiveTable(int position) override;

 private:
  TrDateW NewestDay();  // that the values are of
  std::uint32_t Stamp();
  tables::TableDescription description_;
  std::uint64_t history_stamp_ = 0;  // as it was before the result was opened or computed
  bool asked_anew_ = false;          // while the set-up runs
};

template <tables::Description describe>
struct TableScreen : TfrmFunc010400 {
  using TfrmFunc010400::TfrmFunc010400;
  tables::TableDescription Describe(const tables::TableArgs& args) override { return describe(args); }
};

class TLo010400 : public ToLO {
 public:
  explicit TLo010400(TfrmFunc010400& screen) : ToLO(screen), table_(screen) {}
  int GetLayoutCount() const override { return table_.Description().display_modes; }
  TarDIMRC GetLayoutTable() const override;
  void SetTableBorders() override;
  void ShowMarkers();  // only the active table has one

 private:
  TfrmFunc010400& table_;
};

class Tleh010400 : public ToLEH {
 public:
  Tleh010400(TfrmFunc010400& screen, ToLO& layout) : ToLEH(screen, layout), Table(screen) {}
  TfrmFunc010400& Table;

  std::string GetTitleText(int cell) override;  // cell 3 of a criteria screen counts its matches
  std::string GetHelpLine(int cell) override;
  ToPict* GetMainPane() override;
  TGxCIS::Set GetHeaderPanes() override;
  TGxCIS::Set GetGridLinePanes() override;

  TArrayOfInteger GetColumnIds(int calc_mode) override;
  int GetColumnHeader(int column, std::string& text) override;
  TArrayOfSingle GetColumnWidthsArray() override;
  int GetColumnFlags(int column) override;
  int GetHeaderAlignment(int column) override;
  std::string GetCellText(int item, int column, const TrKovaFile& record, CellUse use) override;
  void GetCellColors(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info, int triple) override;

  void DrawPane0(ToPict& pane) override;
  void DrawPane1(ToPict& pane) override;
  void DrawPane3(ToPict& pane) override { ApplyColumnWidths(pane); }
  void DrawPane4(ToPict& pane) override { SetupTabular(pane); }
  void DrawPane5(ToPict& pane) override { ApplyColumnWidths(pane); }
  void DrawPane6(ToPict& pane) override;
  void CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) override { GetTitleCell(cell, info); }
  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override { FillHelpCell(cell, info); }
  void CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) override;
  void CellTextPane5(const TrCellTextEvent& cell, TrTextRectInfo& info) override;
  void CellTextPane6(const TrCellTextEvent& cell, TrTextRectInfo& info) override;

 private:
  bool Facing() const { return Table.Description().frame == tables::Frame::Facing; }
};
