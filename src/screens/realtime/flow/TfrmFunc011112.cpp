#include "screens/realtime/flow/TfrmFunc011112.h"

#include <algorithm>

#include "screens/base/Screen.h"
#include "toolkit/StringGrid.h"

namespace {

constexpr int kPageRows = 10;

class Tleh011112 : public Tleh0110 {
 public:
  explicit Tleh011112(TfrmFunc011112& screen) : Tleh0110(screen, *screen.Layout), table_(screen.Table()) {}

  void DrawPane0(ToPict& pane) override { DrawCells(pane, table_.CaptionCells()); }
  void DrawPane1(ToPict& pane) override { table_.DrawPage(pane); }
  void DrawPane2(ToPict& pane) override { DrawCells(pane, table_.LatestCells()); }

  TArrayOfString GetHeaderLineText() override { return StatsTable::ReportCaptions(); }
  int GetCellAlignment(int) override { return Cell::kRight; }

 private:
  const StatsTable& table_;
};

}  // namespace

ToLO* TfrmFunc011112::CreateLO() {
  return ui::New<TloWithStatusLine>(*this, ui::Size{40, 24}, StatsTable::Panes(1.1f, kPageRows));
}

std::unique_ptr<ToLEH> TfrmFunc011112::CreateLEH() {
  table_.emplace(GetStatMarket(), kPageRows);
  return std::make_unique<Tleh011112>(*this);
}

void TfrmFunc011112::DoKeyDown(int& key, unsigned shift) {
  if (!table_->KeyDown(key)) return TfrmFuncFlow::DoKeyDown(key, shift);
  key = ui::kNoKey;
  RefreshAllButInformation();
}

TGxCIS::Set TfrmFunc011112::GetDisabledPopupTags() {  // its rows are no securities
  return TGxCIS::SetOf({kPopupSetup, kPopupAddToGroup, kPopupExportStocks});
}

std::vector<RankItem> TfrmFunc011112::CollectRecords() {
  std::vector<RankItem> items;
  for (int record = 0; record < table_->RecordCount(); ++record)
    items.push_back({{}, FormatRankItem(record, table_->ReportRow(record).front(), {})});
  return items;
}

void TfrmFunc011112::FillGrid(ui::StringGrid& grid, int first, int last) {
  if (first > last) std::swap(first, last);
  if (first < 0) return;
  grid.SetSize(static_cast<int>(StatsTable::ReportCaptions().size()), last - first + 2);
  for (int record = first; record <= last; ++record)
    for (int column = 0; const std::string& text : table_->ReportRow(record))
      grid.Set(column++, record - first + 1, text);
}
