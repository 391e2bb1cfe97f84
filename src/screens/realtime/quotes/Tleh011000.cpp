// The panes of a quote list.
#include <set>

#include "chart/renderers/draw_text.h"
#include "dialogs/criteria/TfrmDlgSearchDisplayFieldSetup.h"
#include "dialogs/criteria/criteria_grid.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/base/Temporarily.h"
#include "screens/realtime/quotes/TfrmFunc011000.h"

using namespace quote_rows;

namespace {
constexpr int kMargin = 3;
}

// ---- Columns

const DisplayField& Tleh011000::FieldAt(int column) const {
  static const DisplayField none;
  return column >= 1 && column <= kFields ? Child.QuoteListFields[static_cast<std::size_t>(column - 1)] : none;
}

int Tleh011000::CodeAt(int column) const {
  return column >= 1 && column <= kFields ? list_.filler_.Codes()[static_cast<std::size_t>(column - 1)] : -1;
}

TArrayOfInteger Tleh011000::GetColumnIds(int) {
  list_.filler_ = Filler(Child.QuoteListFields);
  return list_.filler_.Codes();
}

int Tleh011000::GetColumnHeader(int column, std::string& text) {
  text = column == 0 ? list_.ListCaption() : Trim(TGxU::TextBeforeParen(FieldAt(column).caption));
  return kFields + 1;
}

int Tleh011000::GetColumnFlags(int column) { return WithDecimals(FieldAt(column).decimals); }

int Tleh011000::GetCellAlignment(int kind) {
  return kind < 0 || FieldAt(kind + 1).IsStockText() ? align::kLeft : align::kRight;
}

void Tleh011000::CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  GetColumnHeader(cell.Column, info.F_sText);
  info.F_iFontColor = cell.Column % 2 ? ui::kYellow : ui::kLime;
  info.F_bHAlign = cell.Column == 0 ? align::kLeft : align::kRight;
  if (cell.Column > 0) return cell.Pane.FitTextRect(kMargin, info);
  info.F_sText += '\1';  // an arrow: there is something to choose
  info.F_iBackColor = ui::kMaroon;
}

// ---- Rows

void Tleh011000::DrawPane1(ToPict& pane) {
  for (const int row : list_.VisibleRows()) PrepareRecord(*Screen.RecordAt(row));
  pane.Tabular.SetColumns(GetColumnWidthsArray(), 1, false, Screen.RecordCount());
}

void Tleh011000::DoScrolled(PaneEvent& event) {
  if (event.PaneIndex != TfrmFunc011000::kTable) return;
  std::set<std::string> ids;
  for (const int row : list_.VisibleRows()) ids.insert(IdOf(*Screen.RecordAt(row)));
  for (const std::string& id : ids) list_.DO_PKT_I(id);
}

std::string Tleh011000::GetCellText(int item, int column, const TrKovaFile& record, CellUse use) {
  if (column == 0) return item < std::ssize(list_.names_) ? list_.names_[static_cast<std::size_t>(item)] : "";
  if (column > kFields || IsEmptyQuoteValue(CodeAt(column), record.Values[column - 1])) return {};
  return Tleh0110::GetCellText(item, column, record, use);
}

void Tleh011000::GetCellColors(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info,
                               int triple) {
  const auto own = OwnColors(CodeAt(cell.Column), StatusOf(record));
  if (!own) return Tleh0110::GetCellColors(cell, record, info, triple);
  info.F_iFontColor = own->font;
  info.F_iBackColor = own->back.value_or(cell.Pane.BackColor());
}

void Tleh011000::CellTextPane1(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  ToPict& pane = cell.Pane;
  const TrKovaFile* const record = GetRecord(cell.Item);
  if (!record) return;
  const bool heading = record->Info.Market == kMarketUnknown;
  if (cell.Column == 0) {
    info.F_sText = GetCellText(cell.Item, 0, *record, CellUse::Screen);
    info.F_iFontColor = GetStockColor(IdOf(*record), NameStatus(StatusOf(*record)));
    info.F_bHAlign = align::kLeft;
    if (heading) info.F_rRect = pane.Tabular.GetItemRect(cell.Item);
  } else if (heading) {
    info.F_sText = kOwnerDraw;
  } else {
    pane.ClearArea({info.F_rRect.left, info.F_rRect.top + 1, info.F_rRect.right, info.F_rRect.bottom - 1});
    DrawValueCell(cell, *record, info);
    if (info.F_sText.empty() || CodeAt(cell.Column) == code::kMarginMarks) {
      if (info.F_sText.empty()) info.F_sText = kOwnerDraw;
      return;
    }
  }
  if (info.F_sText == kOwnerDraw) return;
  pane.FitTextRect(kMargin, info);
}

void Tleh011000::DrawPane3(ToPict& pane) {
  for (int row = 0; const auto& line : list_.ticker_) {
    if (line) DrawCells(pane, line->Lay(row));
    ++row;
  }
}

// ---- The mouse

void Tleh011000::OpenStockId(const std::string&) {
  const TrKovaFile* const record = Screen.GetCurrentRecord();
  if (record && record->Info.Market != kMarketUnknown) Screen.SetStockId(IdOf(*record));
}

void Tleh011000::DoDblClick(PaneEvent& event) {
  const TrKovaFile* const record = Screen.GetCurrentRecord();
  if (record && record->Info.Market != kMarketUnknown) Tleh0110::DoDblClick(event);
}

void Tleh011000::DoClick(PaneEvent& event) {
  if (event.PaneIndex != TfrmFunc011000::kHeader || Screen.Busy()) return;
  if (const int column = event.Pane.GetTabularCellAtCursor(); column == 0)
    list_.OpenGroupSetup();
  else if (column > 0)
    SpareHookA();
}

void Tleh011000::DoMouseMove(PaneEvent& event) {
  if (event.PaneIndex != TfrmFunc011000::kHeader) return;
  const DisplayField& field = FieldAt(event.Pane.Tabular.HitTest(event.Mouse.x, event.Mouse.y));
  const ToCriGrp* const group =
      field.group_id == ToCriGrp::kBlankId ? nullptr : KOVA().Criteria().FindCriGrp(field.group_id);
  event.Pane.SetHint(group ? group->Name() + "\n" + Trim(TGxU::TextBeforeParen(field.caption)) : "");
}

void Tleh011000::SpareHookA() {
  ToCriGrp* const group = KOVA().Criteria().FindCriGrp(Format("%6.6d", kWatchListScreen));
  if (!group) return;
  TfrmDlgSearchDisplayFieldSetup dialog(&Child, group->DispFields);
  dialog.SetText(dialog.Text() + "-" + Screen.GetTitle());
  dialog.SelectFieldSet(Child.Record.FLDAI011000);
  if (const Temporarily open(Child.SetupDialogOpen, true); dialog.ShowModal() != ui::kOk) return;
  group->DispFields.Assign(dialog.GetDispFields());
  Child.Record.FLDAI011000 = dialog.SelectedFieldSet();
  SaveCriteria(&Child);
  Screen.PostRedraw();  // the quote lists of all windows share the fields
}
