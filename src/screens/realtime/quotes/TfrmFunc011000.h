#pragma once
// The live quotes of a watch list, and the base of the lists of categories. Only the page that is seen is subscribed
// and computed, so that all stocks cost no more than twenty.
#include <optional>
#include <utility>
#include <vector>

#include "screens/realtime/base/TfrmFunc0110.h"
#include "screens/realtime/quotes/quote_rows.h"

class TfrmFunc011000 : public TfrmFunc0110 {
 public:
  enum Pane { kHeader = 0, kTable = 1, kTicker = 3 };
  using TfrmFunc0110::TfrmFunc0110;

  ToLO* CreateLO() override;
  std::unique_ptr<ToLEH> CreateLEH() override;
  void ResetGroupId() override;
  void BeforeReplace() override;
  void FreeScreenData() override { GiveGroupBack(); }
  void RestoreSelection() override { RestoreCurrentRecord(); }
  void SetStockId(const std::string& id) override;
  void DoKeyDown(int& key, unsigned shift) override;
  void DoSetup(const std::string&, const std::string&) override {}

  TArrayOfString Func_GetActiveStockIdList() override;
  virtual int GetCategoryId() { return 0; }
  virtual std::string ListCaption();
  virtual void OpenGroupSetup();
  std::string GetFuncDataFileName(const TrFuncParam& par) override;
  ResultFile OpenFuncDataFile() override;
  void DoFileOpened() override;
  void DoReload(Reload how = Reload::Keep) override;
  void DoRecalc() override;

  TArrayOfString GetSubscribeList() override;
  void DoEvent(char letter, const TArrayOfString& fields) override;
  void DoTimer() override;
  void DO_PKT_I(const std::string& id) { Renew(id, &quote_rows::Filler::Fill); }
  void ShowWarningText(const TArrayOfString& hits) override;

  int GetDefaultSortKey() override { return GetSortKey(); }
  int GetFixedColumnCount() override { return 1; }
  std::string GetColumnWidths() override { return "3.4,3,3,3,3,3,3,3,3,3,3,3"; }
  TGxCIS::Set GetTablePanes() override { return TGxCIS::SetOf({kTable}); }
  void ExportToChild(int index) override;
  std::vector<RankItem> CollectRecords() override;
  std::optional<ChartLink> GetChartLink() override;
  std::optional<ChartLink> GetChartLinkB() override;
  std::optional<ChartLink> GetChartLinkC() override;

 protected:
  std::pair<std::string, int> shown_;  // the watch list and category that the table shows, or showed when it was left

 private:
  friend class Tleh011000;
  TQDTabular& Table() const { return Layout->GetPane(kTable)->Tabular; }
  std::vector<int> VisibleRows() const;
  TArrayOfString Ids();
  bool HasNewSecurity();
  // Its rows on the page; of those the cells that have changed are painted.
  void Renew(const std::string& id, void (quote_rows::Filler::*fill)(TrKovaFile&) const);
  std::optional<ChartLink> LinkOn(TrDateW date);
  void GiveGroupBack();

  quote_rows::Filler filler_;
  int seconds_ = 0;       // since the calculated fields were renewed
  TArrayOfString names_;  // of the rows
  std::string previous_group_;
  std::vector<std::optional<quote_rows::TickerLine>> ticker_;  // by row
  std::size_t ticker_row_ = 0;
};

class Tleh011000 : public Tleh0110 {
 public:
  Tleh011000(TfrmFunc011000& list, ToLO& layout) : Tleh0110(list, layout), list_(list) {}

  void DrawPane0(ToPict& pane) override { ApplyColumnWidths(pane); }
  void DrawPane1(ToPict& pane) override;
  void DrawPane3(ToPict& pane) override;
  void CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) override;
  void CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) override;
  void DoScrolled(PaneEvent& event) override;
  void DoClick(PaneEvent& event) override;
  void DoDblClick(PaneEvent& event) override;
  void DoMouseMove(PaneEvent& event) override;
  void OpenStockId(const std::string&) override;
  void SpareHookA() override;  // the dialog of the display fields
  void SpareHookB() override { list_.OpenGroupSetup(); }

  bool IsSortEnabled() override { return true; }
  TGxCIS::Set GetLinkColumns() override { return {}; }
  TArrayOfInteger GetColumnIds(int) override;
  int GetColumnHeader(int column, std::string& text) override;
  int GetColumnFlags(int column) override;
  int GetCellAlignment(int kind) override;
  std::string GetCellText(int item, int column, const TrKovaFile& record, CellUse use) override;
  void GetCellColors(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info, int triple) override;
  void PrepareRecord(TrKovaFile& record) override { list_.filler_.Fill(record); }

 private:
  const DisplayField& FieldAt(int column) const;
  int CodeAt(int column) const;
  TfrmFunc011000& list_;
};
