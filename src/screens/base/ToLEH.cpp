// The handler's titles, header, columns and choices. Its cells are in cell_drawing.cpp.
#include "screens/base/ToLEH.h"

#include <algorithm>

#include "application/TolStkGrpMgr.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "screens/base/Screen.h"

namespace {
bool Has(const TGxCIS::Set& set, int member) {
  return member >= 0 && member <= 255 && TGxCIS::InSet(static_cast<std::uint8_t>(member), set);
}
bool IsShown(float width) { return HasValue(width) && width > 0; }
constexpr int kTextMargin = 4;
}  // namespace

ToLEH::ToLEH(TfrmFunc& screen, ToLO& layout) : ToBaseLEH(&screen, layout), Screen(screen), Child(screen.Child) {}

// ---- Title and help line

std::string ToLEH::GetPaneSettingsText(int pane) {
  if (pane == 0)
    return Format(",%s,%s,,%s", PatternGroupName(Screen.FuncType), Screen.GetTitle(),
                  FormatDataDate(Screen.Param.DateEnd));
  return pane == 1 ? "<INS>設定,　<F5>重新計算,　<ESC>離開,　　　　　　　　　　　　　　　　　　　　" : "";
}

ui::Color ToLEH::GetTitleColor(int cell, const std::string& text) {
  if (cell == 0 || cell == 1 || cell == 3) return ui::kYellow;
  return text.find("股本") != std::string::npos ? ui::kRed : ui::kWhite;
}

void ToLEH::GetTitleCell(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  std::string text = GetTitleText(cell.Column);
  if (text.empty()) return;
  info.F_iFontColor = GetTitleColor(cell.Column, text);
  info.F_sText = std::move(text);
  if (cell.Column == 2) return;
  info.F_bHAlign = cell.Column < 2 ? align::kLeft : align::kRight;
  info.F_rRect = TGxDRAW::InflateRectCopy(info.F_rRect, -kTextMargin, 0);
}

std::string ToLEH::GetSettingsSummary() {
  TArrayOfString texts;
  for (const int cell : {2, 0, 1, 3, 4})
    if (std::string text = GetTitleText(cell); !text.empty()) texts.push_back(std::move(text));
  return Join(texts, "　");
}

void ToLEH::FillHelpCell(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  info.F_sText = GetHelpLine(cell.Column);
  info.F_iFontColor = ui::kSilver;
  info.F_bHAlign = align::kLeft;
  if (cell.Column == 0) info.F_rRect.left += kTextMargin;
}

// ---- Columns and their header

int ToLEH::GetColumnField(int column) { return Screen.MapColumn(column); }

int ToLEH::FieldOf(int kind) const {
  return kind >= 0 && kind < std::ssize(Screen.ColumnIds) ? Screen.ColumnIds[static_cast<std::size_t>(kind)] : -1;
}

std::string ToLEH::ApplyColumnWidthText() { return Screen.GetColumnWidths(); }

const TArrayOfSingle& ToLEH::LoadColumnWidths() {
  if (std::string text = ApplyColumnWidthText(); text != width_text_) {
    width_text_ = std::move(text);
    widths_.clear();
    if (!width_text_.empty())
      for (const std::string& item : Split(width_text_, ",")) widths_.push_back(TGxU::TextToFloat(Trim(item)));
  }
  return widths_;
}

void ToLEH::ApplyColumnWidths(ToPict& pane) {
  pane.Tabular.SetColumns(GetColumnWidthsArray(), 1, false, pane.Grid.Rows());
}

bool ToLEH::IsHeaderPane(int pane) { return Has(GetHeaderPanes(), pane); }

void ToLEH::DrawHeaderRow(ToPict& pane, TrTextRectInfo& info, int column) {
  DrawColumnHeader(pane, 1, info, column, true);
  info.F_iBackColor = pane.BackColor();
  info.F_iFontColor = GetHeaderColor(pane, column);
  info.F_bHAlign = static_cast<std::uint8_t>(GetHeaderAlignment(column));
}

ui::Color ToLEH::GetHeaderColor(ToPict&, int column) {
  return column == HotItem() ? ui::kRed : column == GetCurrentColumn() ? ui::kFuchsia : ui::kAqua;
}

TArrayOfString ToLEH::GetHeaderLineText() {
  std::string text;
  TArrayOfString captions(static_cast<std::size_t>(std::max(0, GetColumnHeader(0, text))));
  for (int column = 0; std::string & caption : captions) GetColumnHeader(column++, caption);
  return captions;
}

void ToLEH::DrawGridLines(ToPict& pane) {
  if (Has(GetGridLinePanes(), pane.tag)) pane.Tabular.DrawColumnLines(ui::kGreen, false);
}

bool ToLEH::IsSortEnabled() { return Screen.Param.Market != kMarketOtc; }

// ---- Rows

void ToLEH::SetupTabular(ToPict& pane) {
  const int count = Screen.RecordCount();
  if (count < 1) return pane.Tabular.SetItemCountQuiet(0);
  if (!Has(Screen.FreshTables, pane.tag)) return pane.Tabular.SetColumns(GetColumnWidthsArray(), 1, false, count);

  int item = Screen.CFR_ItemIndex;
  if (item < 0 || item >= count)
    item = 0;
  else if (Screen.ActiveTable > 0)
    item = count - 1 - item;
  Screen.FreshTables[static_cast<std::size_t>(pane.tag / 8)] &= static_cast<std::uint8_t>(~(1 << pane.tag % 8));
  if (Screen.FreshTables == TGxCIS::Set{}) Screen.CFR_ItemIndex = -1;
  const int page = std::max(1, pane.Grid.Rows());
  pane.Tabular.SetColumns(GetColumnWidthsArray(), 1, false, count, TQDTabular::ToPage, item / page, item % page);
}

TrKovaFile* ToLEH::GetRecord(int index) { return Screen.RecordAt(index); }

// ---- Choosing rows

void ToLEH::SetTableItem(int pane, int item) {
  for (int i = 0, count = Layout.GetPaneCount(); i < count; ++i)
    if ((pane == kEveryTable || pane == i) && Screen.TablePosition(i) >= 0)
      Layout.GetPane(i)->Tabular.SetItemIndex(item);
}

void ToLEH::SelectTableItem(int pane, int item) {
  const int position = Screen.TablePosition(pane);
  if (position < 0) return;
  Screen.SetActiveTable(position);
  SetTableItem(pane, item);
}

void ToLEH::DoCellClick(ToPict& pane, int item) {
  if (Screen.TablePosition(pane.tag) < 0) return;
  SelectTableItem(pane.tag, item);
  if (const TrKovaFile* const record = GetRecord(Screen.RecordIndexOf(pane, item)))
    OpenStockId(record->Info.Code.str());
}

void ToLEH::OpenStockId(const std::string& id) {
  if (!KOVA().Groups().GetStkName(id).empty() || KOVA().Groups().CheckIsOptionObj(id)) Screen.SetStockId(id);
}

void ToLEH::DoDblClick(PaneEvent& event) {
  ToPict& pane = event.Pane;
  if (!Screen.Result || Screen.TablePosition(pane.tag) < 0 || pane.Tabular.GetItemCount() < 1) return;
  const TrKovaFile* const record = GetRecord(Screen.RecordIndexOf(pane, pane.Tabular.GetItemIndex()));
  if (!record) return;
  const std::string id = record->Info.Code.str();
  Screen.GotoRecord(pane);
  OpenStockId(id);
  if (Screen.Param.Market != kMarketUnknown) Child.PostMain({kOpenScreen, kHomeChild, Screen.DoubleClickScreen});
}

void ToLEH::DoMouseDown(PaneEvent& event) {
  if (event.Mouse.button != ui::kLeftButton) return;
  if (event.PaneIndex != connection_pane_)
    Child.StartDragByClient();
  else if (!(event.Mouse.shift & ui::kDouble))  // that would take back the first click
    Child.PostMain({kToggleConnection});
}

void ToLEH::DoMouseMove(PaneEvent& event) {
  if (!IsHeaderPane(event.PaneIndex)) return;
  const int column = event.Pane.Tabular.HitTest(event.Mouse.x, event.Mouse.y);
  const DisplayField* const field = column < 0 ? nullptr : FindDisplayField(GetColumnField(column));
  event.Pane.SetHint(field ? field->caption : "");
}

// ---- Choosing columns

void ToLEH::SetHotItem(int column) {
  ToBaseLEH::SetHotItem(column);
  if (Screen.Result && column >= 0 && column != Screen.SortColumn())
    Screen.SetSortColumn(column, Screen.GetSortDirection());
}

void ToLEH::SortByColumn(int column) {
  if (!Screen.Result || Screen.GetSortKey() == TGxSortTypeOP::kUnsorted) return;
  Screen.SetSortColumn(column, column == Screen.SortColumn() && !Screen.GetSortDirection());
}

void ToLEH::DoClick(PaneEvent& event) {
  if (!IsHeaderPane(event.PaneIndex) && &event.Pane != GetMainPane()) return;
  if (const int column = event.Pane.GetTabularCellAtCursor(); Has(GetLinkColumns(), column)) SortByColumn(column);
}

void ToLEH::DoEnterKey() {
  const int column = GetCurrentColumn();
  if (Has(GetLinkColumns(), column) && column != HotItem()) {
    SortByColumn(column);
  } else if (ToPict* const pane = Screen.GetMainTabular()) {
    PaneEvent event{{*pane}, PaneEvent::OnDblClick, pane->tag};
    DoDblClick(event);
  }
  SetCurrentColumn(-1);
}

void ToLEH::MoveColumn(int key) {
  const TArrayOfSingle widths = GetColumnWidthsArray();
  const int count = static_cast<int>(widths.size()), step = key == ui::kLeft ? -1 : 1;
  int column = GetCurrentColumn();
  for (int tried = 0; tried < count; ++tried) {
    column = Wrapped(column + step, count);
    if (Has(GetLinkColumns(), column) && IsShown(widths[static_cast<std::size_t>(column)]))
      return SetCurrentColumn(column);
  }
}

// ---- Display fields

const DisplayFields& ToLEH::GetDisplayFieldList() {
  if (!display_fields_) {
    display_fields_.emplace();  // the loader may ask for them
    display_fields_ = LoadDisplayFields();
  }
  return *display_fields_;
}

const DisplayField* ToLEH::FindDisplayField(int number) {
  const DisplayFields& fields = GetDisplayFieldList();
  const auto found = std::ranges::find(fields, number, &DisplayField::number);
  return found == fields.end() ? nullptr : &*found;
}

DisplayFields ToLEH::GetDisplayFieldCodes() {
  return {PlainDisplayField(0, code::kClose, 2), PlainDisplayField(1, code::kVolume, 0)};
}
