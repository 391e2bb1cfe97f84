#include "screens/realtime/base/TfrmFunc0110.h"

#include <algorithm>
#include <utility>

#include "application/warnings/TolWarnStk.h"
#include "foundation/Guard.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "screens/base/Screen.h"

// ---- The layout

PaneRole TLo0110::RoleOf(int pane) const {
  return pane >= 0 && pane < GetPaneCount() ? Panes()[static_cast<std::size_t>(pane)].role : PaneRole::Own;
}

ToPict* TLo0110::PaneOf(PaneRole role) {
  for (int i = 0; i < GetPaneCount(); ++i)
    if (RoleOf(i) == role) return GetPane(i);
  return nullptr;
}

TarDIMRC TLo0110::GetLayoutTable() const {
  TarDIMRC table;
  for (const PaneRow& row : Panes()) table.push_back(row.place);
  return table;
}

void TLo0110::SetTableBorders() {
  int index = 0;
  for (const PaneRow& row : Panes()) {
    ToPict* const pane = GetPane(index++);
    if (!pane || row.role == PaneRole::Progress) continue;
    pane->Border.SetStyle(row.frame);
    pane->SetBackColor(row.color);
    if (row.role == PaneRole::Chart) pane->VertLine.SetVisible(true);
    pane->SetCursor(row.hand || row.role == PaneRole::Connection ? ui::Cursor::Hand : ui::Cursor::Default);
  }
}

TloWithStatusLine::TloWithStatusLine(TfrmFunc& screen, ui::Size grid, std::vector<PaneRow> own,
                                     std::optional<PaneRole> label)
    : TLo0110(screen), panes_(std::move(own)), grid_(grid) {
  float left = 0, top = 0;
  for (const PaneRow& row : panes_) top = std::max(top, row.place.Top + row.place.Height);
  const auto add = [&](PaneRole role, float width) {
    panes_.push_back(
        {{left, top, width, static_cast<float>(grid.height) - top, width, 1}, role, TQDBorder::Single, kBarColor});
    left += width;
  };
  add(PaneRole::Connection, 3);
  add(PaneRole::Clock, 4);
  add(PaneRole::Information, static_cast<float>(grid.width - (label ? 13 : 10)));
  if (label) add(*label, 3);
  add(PaneRole::Picture, 3);
}

// ---- The handler

void Tleh0110::handler_DrawPicture(PaneEvent& event) {
  ToPict& pane = event.Pane;
  switch (static_cast<TLo0110&>(Layout).RoleOf(event.PaneIndex)) {
    case PaneRole::Own:
    case PaneRole::Chart:
    case PaneRole::ReadOut:
      return ToLEH::handler_DrawPicture(event);
    case PaneRole::IndexHeader:
      header_.Refresh(Market());
      return DrawCells(pane, header_.Lay(pane.Grid.Cols()));
    case PaneRole::Connection:
      return DrawConnectionState(pane);
    case PaneRole::Clock:
      return DrawClock(pane);
    case PaneRole::Title:
      return DrawStockTitle(pane);
    case PaneRole::Picture:
      return DrawPanePicture(pane);
    case PaneRole::Information:
      return DrawWarning(pane, KOVA().Warnings ? KOVA().Warnings->NewestLine() : "");
    case PaneRole::Progress:
      break;
  }
}

void Tleh0110::SetDisplayOption(int request) {
  const int position = request < 0 ? std::max(0, NewestPosition()) : request > LastPosition() ? 0 : request;
  if (std::exchange(position_, position) != position) PositionChanged();
}

// ---- The screen

namespace {

int ScreenOfKey(int key, const TrChildForm::RealTimeState& last) {
  const int screens[] = {last.LAST_VK_F1_FT, kHotStocksScreen, kWatchListScreen, last.LAST_VK_F4_FT, kTrendScreen,
                         last.LAST_VK_F6_FT, kOptionsScreen,   kChartScreen,     kCrossRatesScreen};
  return key >= ui::kF1 && key <= ui::kF9 ? screens[key - ui::kF1] : 0;
}

int MinuteOf(const Civil& time) { return time.hour * 60 + time.minute; }

}  // namespace

TfrmFunc0110::TfrmFunc0110(TfrmBaseChild& child, int number)
    : TfrmFunc(child, number), minute_(MinuteOf(Clock::Split(Clock::Now()))) {
  LinkScreen = DoubleClickScreen = kTrendScreen;
  rounds_.OnTimer = [this] { RunRound(); };
  rounds_.SetEnabled(false);
}

void TfrmFunc0110::DoKeyDown(int& key, unsigned shift) {
  if (key == 0) return;
  if (key == GetOwnKey()) {
    char32_t next = U'*';
    key = 0;
    return TfrmFunc::DoKeyPress(next);
  }
  if (const int screen = ScreenOfKey(key, Child.Record.RealTime)) {
    key = 0;
    return Child.PtySet_iActiveFuncType(screen);
  }
  if (GetRealKind() && (key == ui::kEnd || key == ui::kHome || key == ui::kLeft || key == ui::kRight)) {
    const int step = key == ui::kLeft ? -1 : 1;
    Leh().SetDisplayOption(key == ui::kEnd ? Tleh0110::kNewest : key == ui::kHome ? 0 : Leh().Position() + step);
    key = 0;
    return;
  }
  TfrmFunc::DoKeyDown(key, shift);
}

TGxCIS::Set TfrmFunc0110::GetExtraPopupTags() { return TGxCIS::SetOf({kPopupRealTime, kPopupFindStock, kPopupPrint}); }

int TfrmFunc0110::GetSortKey() { return TGxSortTypeOP::kUnsorted; }

void TfrmFunc0110::DoRecalc() {
  Leh().ClearIndexHeaderValues();
  TfrmFunc::DoRecalc();
}

void TfrmFunc0110::RefreshAllButInformation() {
  for (int i = 0; i < Layout->GetPaneCount(); ++i)
    if (Lo().RoleOf(i) != PaneRole::Information) Layout->RefreshPanes({i});
}

void TfrmFunc0110::DoTimer() {
  TfrmFunc::DoTimer();
  for (int i = 0; i < Layout->GetPaneCount(); ++i)
    if (const PaneRole role = Lo().RoleOf(i); role == PaneRole::Connection || role == PaneRole::Clock)
      Layout->RefreshPanes({i});
  const bool new_minute = std::exchange(minute_, MinuteOf(Time)) != MinuteOf(Time);  // a timer can skip second 0
  if (new_minute && !Busy() && Child.NoSetupDialogOpen() && Gateway::IsConnected()) DoMinute();
}

void TfrmFunc0110::DO_PKT(char letter, const TArrayOfString& fields) {
  Guard("TfrmFunc.DO_PKT", [&](std::string& step) {
    step = Format("(%d[%s],Len(par)=%d)", int{letter}, std::string(1, letter), fields.size());
    if (EndsMarketClear(letter, fields)) {
      due_ = Due::Recalc;
      StartRounds();
    } else if (const ToPict* const header = Lo().PaneOf(PaneRole::IndexHeader)) {
      if (Leh().Market().Concerns(letter, fields)) MarkPane(header->tag);
    }
    DoEvent(letter, fields);
  });
}

void TfrmFunc0110::MarkReload() {
  due_ = std::max(due_, Due::Reload);
  StartRounds();
}

void TfrmFunc0110::MarkPane(int pane) {
  Mark("#" + std::to_string(pane), [this, pane] {
    if (ToPict* const found = Layout->GetPane(pane)) found->Repaint();
  });
}

void TfrmFunc0110::Mark(const std::string& key, std::function<void()> work) {
  marks_.Add(key, std::move(work));
  StartRounds();
}

void TfrmFunc0110::StartRounds() {
  if (rounds_.Enabled()) return;
  rounds_.SetInterval(Marks::kPauseMs);
  rounds_.SetEnabled(true);
}

// The pause after a round is at least as long as the round: keys, mouse and paints get half of the time or more.
void TfrmFunc0110::RunRound() {
  if (Child.Screen() != this) return rounds_.SetEnabled(false);
  if (Busy() || KOVA().clearing) return;
  constexpr std::int64_t kLongestPause = 10'000;  // the computer may have slept during the round
  const std::int64_t start = Clock::Ticks();
  if (const Due due = std::exchange(due_, Due::Nothing); due != Due::Nothing) {
    marks_.Clear();
    Guard("TfrmFunc.DoReload", [&] { due == Due::Recalc ? DoRecalc() : DoReload(); });
  } else {
    marks_.RunRound();
  }
  const std::int64_t took = Clock::Ticks() - start;
  rounds_.SetInterval(static_cast<int>(std::clamp<std::int64_t>(took, Marks::kPauseMs, kLongestPause)));
  rounds_.SetEnabled(due_ != Due::Nothing || !marks_.Empty());
}
