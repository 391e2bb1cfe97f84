// How a table screen looks: its panes and their cells.
#include <algorithm>

#include "chart/renderers/draw_primitives.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/TfrmFunc010400.h"

using namespace tables;

// ---- Panes

TarDIMRC TLo010400::GetLayoutTable() const {
  const TableDescription& table = table_.Description();
  TarDIMRC panes = {{0, 0, 40, 1, 40, 1}, {0, 24, 37, 1, 37, 1}, {37, 24, 3, 1, 3, 1}};
  const auto add_line = [&](float top, float height) { panes.push_back({0, top, 40, height, 40, height}); };
  const auto add_table = [&](float top, float bottom) {
    add_line(top, 1);
    add_line(top + 1, bottom - top - 1);
  };
  const auto add_unused = [&] { panes.push_back({0, 0, 0, 0, 40, 1}); };
  switch (table.frame) {
    case Frame::Plain:
      add_table(1, 24);
      if (table.display_modes > 1) add_unused(), add_unused();  // those of the other mode's second table
      break;
    case Frame::Facing:
      for (const auto grid = static_cast<float>(table.facing_grid); const float left : {0.0f, 20.0f})
        panes.insert(panes.end(), {{left, 1, 20, 1, grid, 1}, {left, 2, 20, 22, grid, 22}});
      break;
    case Frame::Summary: {
      const auto columns = static_cast<float>(table.summary_grid.width),
                 rows = static_cast<float>(table.summary_grid.height);
      add_table(1 + rows, 24);
      add_unused(), add_unused();
      panes.push_back({0, 1, 40, rows, columns, rows});
      break;
    }
    case Frame::Units:
      add_table(table.information.empty() ? 1 : 2, 23);
      add_line(23, 1);
      table.information.empty() ? add_unused() : add_line(1, 1);
      break;
  }
  panes.push_back(kProgressPlace);
  return panes;
}

void TLo010400::SetTableBorders() {
  FrameAsTable();
  for (int i = 0, count = GetPaneCount(); Screen.Handler && i < count; ++i)
    if (Screen.Handler->IsHeaderPane(i)) GetPane(i)->SetCursor(ui::Cursor::Hand);
}

void TLo010400::ShowMarkers() {
  for (int i = 0, count = GetPaneCount(); i < count - 1; ++i)
    if (ToPict* const pane = GetPane(i)) pane->Marker.SetVisible(Screen.TablePosition(i) == Screen.ActiveTable);
}

ToPict* Tleh010400::GetMainPane() { return Layout.GetPane(Facing() && Screen.ActiveTable == 1 ? 5 : 3); }
TGxCIS::Set Tleh010400::GetHeaderPanes() { return Facing() ? TGxCIS::SetOf({3, 5}) : TGxCIS::SetOf({3}); }
TGxCIS::Set Tleh010400::GetGridLinePanes() {
  return TGxCIS::SetFromTo(3, Facing() ? 6 : Table.Description().frame == Frame::Units ? 5 : 4);
}

// ---- Title, help and information

void Tleh010400::DrawPane0(ToPict& pane) {
  const float code = Table.Description().code.empty() ? 0 : 3;
  const float count = Screen.IsCriteriaScreen() ? 6 : 2;
  pane.Tabular.SetColumns({code, 14 - code, 15, count, 14 - count}, 1, true, 0);
}

std::string Tleh010400::GetTitleText(int cell) {
  const TableDescription& table = Table.Description();
  switch (cell) {
    case 0:
      return table.code;
    case 1:
      return table.heading;
    case 2:
      return Screen.GetTitle();
    case 3:
      return Screen.IsCriteriaScreen() ? Format("合格家數:%d", Screen.MatchCount()) : "";
    case 4:
      return table.date_text.empty() ? Gateway::DateRangeText(Screen.Param.DateStart, Screen.Param.DateEnd)
                                     : table.date_text;
    default:
      return {};
  }
}

void Tleh010400::DrawPane1(ToPict& pane) { TGxDRAW::SetColumnWidths(pane, GetHelpLine(-1)); }

std::string Tleh010400::GetHelpLine(int cell) {
  const TableDescription& table = Table.Description();
  if (!table.help.empty()) return GetCommaItem(cell, table.help);
  return GetCommaItem(cell, table.display_modes > 1
                                ? "<INS>設定,　<DEL>切換顯示,　<F5>重新計算,　<ESC>離開,　　　　　　　　　　　　"
                                : GetPaneSettingsText(1));
}

void Tleh010400::DrawPane6(ToPict& pane) {
  if (Facing()) return SetupTabular(pane);
  TArrayOfSingle widths;
  for (const InfoCell& cell : Table.Description().information) widths.push_back(cell.width);
  pane.Tabular.SetColumns(widths, 1, false, widths.empty() ? 0 : 1);
}

void Tleh010400::CellTextPane6(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  if (Facing()) return FillRecordCell(cell, info);
  const std::vector<InfoCell>& cells = Table.Description().information;
  if (cell.Column < 0 || cell.Column >= std::ssize(cells)) return;
  cell.Pane.canvas.pen = {ui::kGreen};
  cell.Pane.canvas.brush = {cell.Pane.BackColor()};
  cell.Pane.canvas.Rectangle(info.F_rRect);
  info.F_sText = cells[static_cast<std::size_t>(cell.Column)].text;
  info.F_iFontColor = ui::kWhite;
  info.F_bHAlign = align::kCentre;
  cell.Pane.FitTextRect(2, info);
}

// ---- Columns

TArrayOfInteger Tleh010400::GetColumnIds(int) {
  TArrayOfInteger codes;
  for (const Slot& slot : Table.Description().slots) codes.push_back(slot.code);
  return codes;
}

int Tleh010400::GetColumnHeader(int column, std::string& text) {
  const Column* const found = Table.ColumnAt(column);
  text = found ? found->caption : "";
  return static_cast<int>(Table.Description().lead.size() + Table.Description().columns.size());
}

TArrayOfSingle Tleh010400::GetColumnWidthsArray() {
  TArrayOfSingle widths;
  for (int i = 0; const Column* const column = Table.ColumnAt(i); ++i) widths.push_back(column->width);
  return widths;
}

int Tleh010400::GetColumnFlags(int column) {
  const Column* const found = Table.ColumnAt(column);
  return found ? found->format : kTwoDecimals;
}

int Tleh010400::GetHeaderAlignment(int column) { return GetCellAlignment(GetColumnField(column)); }

void Tleh010400::CellTextPane3(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  DrawHeaderRow(cell.Pane, info, cell.Column);
}

void Tleh010400::CellTextPane5(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  if (Facing()) return CellTextPane3(cell, info);
  const Column* const column = Table.ColumnAt(cell.Column);
  if (!column || column->unit.empty()) return;
  info.F_sText = column->unit;
  info.F_iFontColor = ui::kSilver;
  info.F_bHAlign = align::kRight;
  cell.Pane.FitTextRect(2, info);
}

// ---- Rows

std::string Tleh010400::GetCellText(int item, int column, const TrKovaFile& record, CellUse use) {
  const Column* const found = Table.ColumnAt(column);
  return found && found->text ? found->text(record) : ToLEH::GetCellText(item, column, record, use);
}

void Tleh010400::GetCellColors(const TrCellTextEvent& cell, const TrKovaFile& record, TrTextRectInfo& info,
                               int triple) {
  const Column* const column = Table.ColumnAt(cell.Column);
  if (!column || !column->ink) return ToLEH::GetCellColors(cell, record, info, triple);
  const CellColors colors = column->ink(record, GetRecordValue(record, column->slot).value_or(kNoValue));
  info.F_iFontColor = colors.font;
  info.F_iBackColor = colors.back.value_or(cell.Pane.BackColor());
}
