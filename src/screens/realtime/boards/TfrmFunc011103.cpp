#include "screens/realtime/boards/TfrmFunc011103.h"

#include <algorithm>

#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "indicators/series/TGxCALC.h"
#include "screens/base/Screen.h"
#include "screens/base/cells/session_scales.h"
#include "screens/realtime/boards/TfrmDlg011111.h"
#include "screens/realtime/boards/board_values.h"
#include "screens/realtime/boards/built_in_layouts.h"

// ---- The layout

namespace {

PaneRow RowOf(const BoardPanel& panel) {
  constexpr std::pair<PanelKind, PaneRole> kStatusRow[] = {{PanelKind::Connection, PaneRole::Connection},
                                                           {PanelKind::Clock, PaneRole::Clock},
                                                           {PanelKind::Prompt, PaneRole::Information},
                                                           {PanelKind::StockCode, PaneRole::Title},
                                                           {PanelKind::Logo, PaneRole::Picture}};
  PaneRow row{panel.place};
  for (const auto& [kind, role] : kStatusRow)
    if (panel.kind == kind) row.role = role, row.color = kBarColor;
  if (panel.kind == PanelKind::MarketSummary) row.role = PaneRole::IndexHeader;
  if (panel.kind == PanelKind::Progress) row.role = PaneRole::Progress;
  if (Has(panel, PanelType::kFrameless)) row.frame = TQDBorder::None;
  row.hand = Has(panel, PanelType::kRanked);
  return row;
}

}  // namespace

Tlo011103::Tlo011103(TfrmFunc011103& board) : TLo0110(board) {
  Guard("Tlo011103.Create:", [&] {
    const std::string version = board.GetLayoutVersion();
    StringList lines;
    TGxU::LoadVersionedText(lines,
                            Files::Combine(Files::Combine(TGxPATH::MainPath(), "KOVADOC"), board.GetLayoutFileName()),
                            (version.empty() ? "" : version + "\r") + board.GetDefaultLayoutText(), version);
    Face = ParseLayout(lines.Text());
  });
  for (const BoardPanel& panel : Face.panels) rows_.push_back(RowOf(panel));
}

void Tlo011103::SetTableBorders() {
  TLo0110::SetTableBorders();
  int index = 0;
  for (const BoardPanel& panel : Face.panels) {
    ToPict& pane = *GetPane(index++);
    pane.VertLine.SetVisible(Has(panel, PanelType::kCursorLine));
    pane.HorzLine.SetVisible(panel.kind == PanelKind::LeadingIndex);
    if (panel.kind == PanelKind::Progress) pane.SetVisible(false);
  }
}

// ---- The handler

namespace {

int RowAt(const ToPict& pane, int y) {
  return ToInteger(std::floor(static_cast<float>(y - pane.Grid.GetRect().top) / pane.Grid.GetCellHeight()));
}

// The listed stock at that height; "": none. A ranking has its title above them, the others have two rows for each.
std::string StockAt(const BoardPanel& panel, const ToPict& pane, int y) {
  const int row = RowAt(pane, y), item = panel.kind == PanelKind::Ranking ? row - 1 : row / 2;
  return row >= 0 && item >= 0 && item < std::ssize(panel.ids) ? panel.ids[item] : "";
}

}  // namespace

BoardPanel* Tleh011103::PanelOf(const PaneEvent& event) const {
  const auto index = static_cast<std::size_t>(event.PaneIndex);
  return index < board_.Panels().size() ? &board_.Panels()[index] : nullptr;
}

void Tleh011103::handler_DrawPicture(PaneEvent& event) {
  BoardPanel* const panel = PanelOf(event);
  if (!panel) return;
  const PanelType& type = TypeOf(panel->kind);
  if (!type.draw && !type.cells) return Tleh0110::handler_DrawPicture(event);
  const PanelView view = board_.ViewOf(*panel);
  if (type.cells) DrawCells(event.Pane, type.cells(view));
  if (type.draw) type.draw(event.Pane, view);
}

void Tleh011103::DoMouseDown(PaneEvent& event) {
  Tleh0110::DoMouseDown(event);
  const BoardPanel* const panel = PanelOf(event);
  if (!panel) return;
  if (!(event.Mouse.shift & ui::kDouble)) {
    pressed_ = StockAt(*panel, event.Pane, event.Mouse.y);
    if (!pressed_.empty()) board_.SetStockId(pressed_);
  }
  if (event.Mouse.button != ui::kLeftButton) return;
  if (panel->kind == PanelKind::Ranking && RowAt(event.Pane, event.Mouse.y) == 0)
    board_.RunHotStockDialog(panel->Slot());
  else
    DoMouseMove(event);
}

// Beside the bars of the day the line stops at their ends: only the keys go round.
void Tleh011103::DoMouseMove(PaneEvent& event) {
  const BoardPanel* const panel = PanelOf(event);
  if (panel && Has(*panel, PanelType::kCursorLine) && event.Mouse.shift & ui::kLeftButton)
    SetDisplayOption(std::clamp(RoundToInteger(event.Pane.Coord.PixelToX(event.Mouse.x)), 0, LastPosition()));
}

void Tleh011103::DoDblClick(PaneEvent& event) {
  const BoardPanel* const panel = PanelOf(event);
  if (!panel) return;
  const bool index = panel->kind == PanelKind::IndexChart && KOVA().Groups().FindIndexNameRec(panel->Argument(0));
  const std::string id = index ? panel->Argument(0) : pressed_;
  if (id.empty()) return;
  Child.SetStkID(id);
  Child.PostMain({kOpenScreen, kHomeChild, kTrendScreen});
}

void Tleh011103::PositionChanged() { board_.RefreshPanels(PanelType::kPosition); }

int Tleh011103::LastPosition() {
  constexpr int kStep = 5;
  return std::min(TGxCALC::BarsOfToday(kOpeningMinute, kMinutesOfStocks, KOVA().TradingDate(), kStep),
                  kLastMinute / kStep);
}

int Tleh011105::LastPosition() {
  const int minutes = TGxCALC::BarsOfToday(kOpeningMinute, kMinutesOfStocks, KOVA().TradingDate(), 1);
  return minutes >= kLastMinute ? kLastMinute : std::max(0, minutes - IsTodayDataDay());
}

// ---- The screen

TfrmFunc011103::TfrmFunc011103(TfrmBaseChild& child, int number) : TfrmFunc0110(child, number) {
  ScreenCycle = {11102, 11103, 11104, 11105, 11107, 11106, 11108};
}

std::string TfrmFunc011103::GetDefaultLayoutText() const { return OtcSectorsLayout(); }
std::string TfrmFunc011103::GetLayoutFileName() const { return Format("LO%6.6d.TXT", FuncType); }
ToLO* TfrmFunc011103::CreateLO() { return ui::New<Tlo011103>(*this); }
std::unique_ptr<ToLEH> TfrmFunc011103::CreateLEH() { return std::make_unique<Tleh011103>(*this); }
void TfrmFunc011103::InitDefaultParams() { sort_types_ = LoadSortTypes(Child.Record.RealTime.SortTypes); }
void TfrmFunc011103::RegisterWithChild() { Child.Record.RealTime.LAST_VK_F4_FT = FuncType; }

std::vector<BoardPanel>& TfrmFunc011103::Panels() const { return static_cast<Tlo011103&>(*Layout).Face.panels; }

const BoardPanel* TfrmFunc011103::FindPanel(PanelKind kind) const {
  const auto found = std::ranges::find(Panels(), kind, &BoardPanel::kind);
  return found == Panels().end() ? nullptr : &*found;
}

PanelView TfrmFunc011103::ViewOf(BoardPanel& panel) {
  int sort_type = panel.kind == PanelKind::InstantVolumes ? kInstantVolume : -1;
  if (panel.kind == PanelKind::Ranking)
    if (const auto slot = static_cast<std::size_t>(panel.Slot()); slot < sort_types_.size())
      sort_type = sort_types_[slot];
  return {panel, *this, std::max(0, Leh().Position()), sort_type};
}

void TfrmFunc011103::RefreshPanels(unsigned traits) {
  int pane = 0;
  for (const BoardPanel& panel : Panels()) {
    if (Has(panel, traits)) Layout->RefreshPanes({pane});
    ++pane;
  }
}

void TfrmFunc011103::SetStockId(const std::string& id) {
  TfrmFunc0110::SetStockId(id);
  if (!Layout) return;
  for (BoardPanel& panel : Panels()) panel.list = {};
  Layout->RefreshPanes();
}

void TfrmFunc011103::DoReload(Reload how) {
  if (Leh().Position() == Tleh0110::kNoPosition) Leh().SetDisplayOption(Tleh0110::kNewest);
  TfrmFunc0110::DoReload(how);
}

void TfrmFunc011103::DoRecalc() {  // there may be a new day
  Leh().SetDisplayOption(Tleh0110::kNewest);
  for (BoardPanel& panel : Panels()) panel.list = {};
  TfrmFunc0110::DoRecalc();
}

// ---- Keys and settings

void TfrmFunc011103::DoKeyDown(int& key, unsigned shift) {
  switch (key) {
    case ui::kEnter:
      for (BoardPanel& panel : Panels()) ++panel.step;
      break;
    case ui::kUp:
    case ui::kDown:
      if (!(shift & ui::kCtrl))
        SetStockId(StepStock(key == ui::kUp ? -1 : 1));
      else if (FindPanel(PanelKind::MinuteChart))
        Child.Record.RealTime.Enlarged = !Child.Record.RealTime.Enlarged;
      break;
    case ui::kPageUp:
    case ui::kPageDown:
      PageLists(key);
      break;
    case ui::kHome:
    case ui::kEnd:
      PageLists(key);
      RefreshPanels(PanelType::kSecurity);
      [[fallthrough]];
    default:
      return TfrmFunc0110::DoKeyDown(key, shift);
  }
  RefreshPanels(PanelType::kSecurity);
  key = ui::kNoKey;
}

void TfrmFunc011103::PageLists(int key) {
  for (BoardPanel& panel : Panels()) {
    if (panel.kind != PanelKind::PagedTicks) continue;
    if (key == ui::kHome || key == ui::kEnd)
      panel.list.last = key == ui::kHome ? panel.CellCount() - 1 : ListPosition::kNewest;
    else
      panel.list.Turn(key == ui::kPageUp ? -1 : 1, panel.CellCount());
  }
}

void TfrmFunc011103::DoSetup(const std::string&, const std::string&) {
  if (const BoardPanel* const first = FindPanel(PanelKind::Ranking)) RunHotStockDialog(first->Slot());
}

void TfrmFunc011103::RunHotStockDialog(int slot) {
  if (slot < 0 || slot >= std::ssize(sort_types_)) return;
  TfrmDlg011111 dialog(&Child, sort_types_, slot);
  if (dialog.ShowModal() != ui::kOk) return;
  if (!SaveSortTypes(dialog.Types, sort_types_)) ToDlgUtil::ReportFailedSave(&Child, SortTypesFile());
  sort_types_ = dialog.Types;
  RefreshPanels(PanelType::kRanked);
}

// ---- Following the market

TArrayOfString TfrmFunc011103::GetSubscribeList() {
  TArrayOfString keys;
  for (BoardPanel& panel : Panels()) {
    const TArrayOfString own =
        panel.kind == PanelKind::MarketSummary ? Leh().Market().Keys() : BuildPanelSubscriptions(ViewOf(panel));
    keys.insert(keys.end(), own.begin(), own.end());
  }
  std::ranges::sort(keys);
  keys.erase(std::unique(keys.begin(), keys.end()), keys.end());
  return keys;
}

void TfrmFunc011103::DoEvent(char letter, const TArrayOfString& fields) {
  if (letter == 'J') return MarkAll();
  for (BoardPanel& panel : Panels()) {
    if (!AcceptsEvent(ViewOf(panel), letter, fields)) continue;
    if (letter == 'I' && Has(panel, PanelType::kAnyTrade))
      MarkOncePerSecond(panel);
    else
      MarkPanel(panel);
  }
}

void TfrmFunc011103::DoTimer() {
  TfrmFunc0110::DoTimer();
  for (BoardPanel& panel : Panels())
    if (panel.stale) MarkOncePerSecond(panel);
}

void TfrmFunc011103::DoMinute() {
  Leh().SetDisplayOption(Tleh0110::kNewest);
  for (BoardPanel& panel : Panels())
    if (Has(panel, PanelType::kPosition | PanelType::kAnyTrade)) MarkPanel(panel);
}

void TfrmFunc011103::MarkPanel(BoardPanel& panel) { MarkPane(static_cast<int>(&panel - Panels().data())); }

void TfrmFunc011103::MarkOncePerSecond(BoardPanel& panel) {
  constexpr int kSecond = 1000;
  panel.stale = Clock::Ticks() < panel.next_refresh;
  if (panel.stale) return;
  panel.next_refresh = Clock::Ticks() + kSecond;
  MarkPanel(panel);
}

void TfrmFunc011103::MarkAll() {
  for (BoardPanel& panel : Panels()) MarkPanel(panel);
}
