#include "screens/tables/company/TfrmFunc010213.h"

#include "application/TolStkGrpMgr.h"
#include "foundation/files/Files.h"
#include "foundation/market/calc_codes.h"
#include "screens/base/Screen.h"
#include "screens/tables/company/statement_charts.h"

namespace {

constexpr int kHeaderPane = 3, kTablePane = 4, kUnitPane = 7, kFirstChart = 8;

bool HasAddress(const Statement& table) { return table.cells.back().code == code::kMeetingAddress; }
int HeaderLines(const Statement& table) { return HasAddress(table) ? 1 : table.Lines(); }

class Tleh010213 : public Tleh0102 {
 public:
  Tleh010213(TfrmFunc010213& screen, ToLO& layout) : Tleh0102(screen, layout), table_(screen.Table) {}

  TArrayOfSingle GetColumnWidthsArray() override { return table_.widths; }
  TGxCIS::Set GetLinkColumns() override { return {}; }
  TGxCIS::Set GetGridLinePanes() override {
    return HasAddress(table_) ? TGxCIS::SetOf({kHeaderPane, kUnitPane})
                              : TGxCIS::SetOf({kHeaderPane, kTablePane, kUnitPane});
  }

  // Of a report: all cells of a record stand in one row.
  int GetColumnHeader(int column, std::string& text) override {
    const int count = static_cast<int>(table_.cells.size());
    text = column >= 0 && column < count ? table_.cells[column].caption : "";
    return count;
  }
  std::string GetCellText(int, int column, const TrKovaFile& record, CellUse use) override {
    return column < std::ssize(table_.cells) ? table_.Text(record, column, use == CellUse::Report) : "";
  }

  void DrawPane3(ToPict& pane) override { ApplyColumnWidths(pane); }
  void DrawPane7(ToPict& pane) override { ApplyColumnWidths(pane); }
  void CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    Label(cell, &StatementCell::caption, ui::kAqua, info);
  }
  void CellTextPane7(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    Label(cell, &StatementCell::unit, ui::kWhite, info);
  }

  void DrawPane4(ToPict& pane) override {
    pane.Tabular.SetColumns(table_.widths, 1, false, Screen.RecordCount() * table_.Lines());
  }
  void CellTextPane4(const TrCellTextEvent& cell, TrTextRectInfo& info) override {
    const TrKovaFile* const row = Screen.RecordAt(cell.Item / table_.Lines());
    const int line = cell.Item % table_.Lines(), slot = table_.SlotAt(line, cell.Column);
    if (!row || slot < 0) return void(info.F_sText = line > 0 ? kOwnerDraw : "");  // the address reaches over these
    info.F_sText = table_.Text(*row, slot);
    info.F_iFontColor = table_.Ink(*row, slot, cell.Row);
    info.F_bHAlign = slot == 0 ? align::kCentre : align::kRight;
    if (table_.cells[slot].code == code::kMeetingAddress) {
      info.F_sText.insert(0, " ");
      info.F_rRect.right = cell.Pane.Tabular.GetItemRect(cell.Item).right;
      info.F_bHAlign = align::kLeft;
    }
    cell.Pane.FitTextRect(2, info);
  }

  void DoCellsDrawn(PaneEvent& event) override {
    Tleh0102::DoCellsDrawn(event);
    if (event.PaneIndex != kTablePane || table_.Lines() == 1) return;
    ToPict& pane = event.Pane;
    pane.canvas.pen = {pane.Border.Color()};
    for (int item = pane.Tabular.GetTopIndex() | 1; item <= pane.Tabular.GetLastVisible(); item += 2) {
      const ui::Rect line = pane.Tabular.GetItemRect(item);
      pane.canvas.Line(line.left, line.bottom - 1, line.right, line.bottom - 1);
    }
  }

  void DrawPane8(ToPict& pane) override { DrawChart(pane); }
  void DrawPane9(ToPict& pane) override { DrawChart(pane); }
  void DrawPane10(ToPict& pane) override { DrawChart(pane); }
  void DoCurrentChanged(PaneEvent& event) override {
    for (int chart = 0; event.PaneIndex == kTablePane && chart < std::ssize(table_.charts); ++chart)
      MarkCurrentRow(*Layout.GetPane(kFirstChart + chart));
    Tleh0102::DoCurrentChanged(event);
  }

 private:
  void Label(const TrCellTextEvent& cell, const char* StatementCell::*text, ui::Color color,
             TrTextRectInfo& info) const {
    const int slot = table_.SlotAt(cell.Item, cell.Column);
    if (slot < 0) return;
    info.F_sText = table_.cells[slot].*text;
    info.F_iFontColor = color;
    info.F_bHAlign = slot == 0 ? align::kCentre : align::kRight;
    cell.Pane.FitTextRect(2, info);
  }

  int ChartRows() const { return Screen.RecordCount() ? Screen.Result->IndexOfYearsBack(table_.chart_years) + 1 : 0; }

  void DrawChart(ToPict& pane) {
    if (pane.tag - kFirstChart >= std::ssize(table_.charts)) return;  // the progress pane
    TarKovaFile rows = RowsOf(Screen.Result);
    rows.resize(ChartRows());
    DrawStatementChart(pane, table_.charts[pane.tag - kFirstChart], rows);
    MarkCurrentRow(pane);
  }

  void MarkCurrentRow(ToPict& chart) {
    const int row = Layout.GetPane(kTablePane)->Tabular.GetItemIndex();
    if (row < ChartRows())
      chart.SetCrossX(ChartSlots(ChartRows()) - row - 0.5);
    else
      chart.VertLine.SetPosition(-1);
  }

  const Statement& table_;
};

}  // namespace

TfrmFunc010213::TfrmFunc010213(TfrmBaseChild& child, int number)
    : TfrmFunc0102(child, number), Table(StatementOf(number)) {}

TarDIMRC TfrmFunc010213::OwnPanes() const {
  const auto header = static_cast<float>(HeaderLines(Table)), charts = static_cast<float>(Table.charts.size());
  const float rows = 22 - 2 * header - (charts > 0 ? 6 : 0), units = 1 + header + rows;
  TarDIMRC panes{
      {0, 1, 36, header, 36, header}, {0, 1 + header, 36, rows, 36, rows}, {}, {}, {0, units, 36, header, 36, header}};
  for (float i = 0; i < charts; ++i) panes.push_back({i * 36 / charts, units + 1, 36 / charts, 6, 72 / charts, 12});
  return panes;
}

std::unique_ptr<ToLEH> TfrmFunc010213::CreateLEH() { return std::make_unique<Tleh010213>(*this, *Layout); }

TGxCIS::Set TfrmFunc010213::GetTablePanes() { return TGxCIS::SetOf({kTablePane}); }

TGxCIS::Set TfrmFunc010213::GetSortableColumns() {
  TGxCIS::Set panes{};
  for (std::size_t i = 0; i < Table.charts.size(); ++i)
    TGxCIS::Include(panes, static_cast<std::uint8_t>(kFirstChart + i));
  return panes;
}

void TfrmFunc010213::DoFuncDataFile_Open() {
  Result = nullptr;
  const std::string& id = Param.laStock;
  const bool company = KOVA().Groups().IsStock(id) && !KOVA().Groups().IsWarrant(id) && Files::NameOf(id) == id;
  const TrFUNDDATA* const fund = company ? Child.GetStkInfoSection() : nullptr;
  const TarKovaFile rows = fund ? Table.Rows(*fund) : TarKovaFile();
  if (rows.empty()) return;
  Result = MakeResult({}, rows);
  // Made anew at each visit, so it need not wait for the disk.
  Files::Rewrite(Files::Combine(GetDataFolder(), Format("%s.%6.6d", id, FuncType)), Result->AsGenericFile()->Buffer());
}

void TfrmFunc010213::DoKeyDown(int& key, unsigned shift) {
  key = key == ui::kLeft ? ui::kDown : key == ui::kRight ? ui::kUp : key;  // as in the charts, older is to the left
  TfrmFunc0102::DoKeyDown(key, shift);
}

std::vector<RankItem> TfrmFunc010213::CollectRecords() {
  if (RecordCount() == 0) return TfrmFunc0102::CollectRecords();
  std::vector<RankItem> items;
  for (int i = 0; const TrKovaFile* const row = RecordAt(i); ++i)
    items.push_back({Param.laStock, FormatRankItem(i, Table.Text(*row, 0), {})});
  return items;
}
