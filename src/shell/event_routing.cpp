// The switchboard: what the screens subscribe to, what the kernel answers, and the messages between the windows.
#include <set>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/warnings/TolWarnStk.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/popups/TfrmSplash.h"
#include "foundation/Guard.h"
#include "foundation/files/Files.h"
#include "screens/base/TfrmBaseChild.h"
#include "screens/base/TfrmFunc.h"
#include "shell/TfrmMain.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "shell/event_lines.h"

// ---- The connection

TfrmDlgConnection& TfrmMain::Connection() {
  if (!connection_) {
    connection_ = ui::New<TfrmDlgConnection>(*this);
    // While lines are waiting, the kernel keeps the new ones and merges those that are alike.
    connection_->OnGatherKeys = [this] { return events_.empty() ? GatherKeys() : std::string(); };
    connection_->OnEvents = [this](const std::string& lines) { DO_PROCESS_EVENT_LIST(lines); };
  }
  return *connection_;
}

void TfrmMain::ToggleConnection() {
  if (!Connection().IsActive())
    Connection().SetIsActive(true);
  else if (ToDlgUtil::Confirm(&DialogOwner(), "確定離線?"))
    Connection().SetIsActive(false);
}

// ---- Event lines

std::string TfrmMain::GatherKeys() {
  std::set<std::string> keys;
  for (const TfrmBaseChild* child : ChildWindows())
    if (child->GetChildType() == kHomeChild && child->Screen())
      for (std::string& key : child->Screen()->GetSubscribeList()) keys.insert(std::move(key));
  keys.erase("");
  keys.insert("@#," + settings_.USER_GLOBAL_ID + ",");  // also when no screen asks for anything
  std::string text;
  for (const std::string& key : keys) text += key + "\r\n";
  return text;
}

void TfrmMain::DO_PROCESS_EVENT_LIST(const std::string& text) {
  if (!kova_) return;
  std::set<std::string> seen;
  for (const std::string& line : SplitLines(text))
    if (const auto [trimmed, is_new] = seen.insert(Trim(line)); is_new) events_.push_back(*trimmed);
  RouteEvents();
}

// Nothing pumps here: a dialog that the user opened inside such a pump would hold up all quotes until it closed.
void TfrmMain::RouteEvents() {
  constexpr int kSlice = 20;
  if (std::exchange(routing_, true)) return;
  for (const auto end = Clock::Ticks() + kSlice; !events_.empty() && !closing_ && Clock::Ticks() < end;) {
    const std::string line = std::move(events_.front());
    events_.pop_front();
    RouteEvent(line);
  }
  routing_ = false;
  if (closing_) events_.clear();
  if (!tmrEvents_.OnTimer) tmrEvents_.OnTimer = [this] { RouteEvents(); };
  tmrEvents_.SetEnabled(!events_.empty());
}

void TfrmMain::RouteEvent(const std::string& line) {
  auto event = ParseEventLine(line);
  if (!event) return;
  const auto guarded = [&](const char* step, auto work) {
    Guard("TfrmMain.DO_PROCESS_EVENT_LIST: ERR_S=", [&](std::string& mark) {
      mark = std::string(step) + " S=" + line;
      work();
    });
  };
  switch (event->kind) {
    case KernelEvent::ListsRebuilt:
      if (connection_) connection_->AddListBoxMsg("重載股名檔...");
      guarded("1", [&] {
        kova_->ReloadStkTable();
        kova_->ReloadTables();
        FollowWatchLists();
      });
      break;
    case KernelEvent::WarningFired:
      return ui::Post(Id(), {kWarningHits, ParseInt(event->fields[1], -1)});
    case KernelEvent::MarketClear:
      guarded("2", [&] { MarketClear(event->fields[0]); });
      break;
    case KernelEvent::DayLost:
      return guarded("5", [&] { TellOfLostDay(static_cast<TrDateW>(ParseInt(event->fields[0], 0))); });
    case KernelEvent::OptionProducts:
      guarded("3", [&] {
        Gateway::Update_PID_OBJLIST();
        FollowWatchLists();
      });
      break;
    case KernelEvent::ForScreens:
      break;
  }
  ForEachChild([&](TfrmBaseChild& child) { guarded("4", [&] { child.RelayEvent(event->letter, event->fields); }); });
}

void TfrmMain::MarketClear(std::string& stage) {
  stage = MarketClearStage(stage, kova_->TradingDate());
  if (stage == kClearBegins) {
    if (connection_) connection_->AddListBoxMsg("清盤...");
    kova_->clearing = true;
    clear_began_ = Clock::Ticks();
    ShowSplash("KOVA_CLEAR.JPG", {765, 534});
  } else if (stage == kClearDone) {
    if (connection_) connection_->AddListBoxMsg("清盤...OK");
    Guard("TfrmMain.DO_PROCESS_EVENT_LIST: ERR_S=2 S=@J,999", [&] {
      kova_->GetTradingDate();
      kova_->ClearCachedSeries();
      kova_->ClearLiveValues();
      ClearWarningHits();
    });
    // A wrong date had cleared the day, which is back and comes from the hosts again.
    if (lost_day_ && kova_->TradingDate() <= lost_date_) lost_day_->Close();
    EndMarketClear();
  }
}

void TfrmMain::EndMarketClear() {
  CloseSplash();
  kova_->clearing = false;
}

// A window and no question: the feed and all screens go on while it waits for the user, perhaps for days.
void TfrmMain::TellOfLostDay(TrDateW day) {
  lost_date_ = day;
  lost_day_ = std::make_unique<ui::Form>(this, "LostDay", "盤後資料下載");
  lost_day_->Build({{ui::Label("lblText", Format("截至 %s 的盤後資料尚未下載完整。\n"
                                                 "昨收、均線等數值將不正確,請執行「盤後資料下載」。",
                                                 TGxUnionDate::FormatDate(day, 2)))},
                    {ui::Button("btnOK", "確定", [this] { lost_day_->Close(); })}});
  lost_day_->Show();
}

// ---- Window messages

void TfrmMain::PassOn(const ui::Message& message) {
  for (const ui::ChildForm* child : Children()) ui::Post(child->Id(), message);
}

bool TfrmMain::DeletePatternResults(int cell, int screen) {
  if (cell < 0 || (screen != kOwnCandlePatternScreen && screen != kOwnPricePatternScreen)) return false;
  const std::string ending = cell == kAllPatterns ? "" : Format("%2.2d", cell);
  for (int group = 0; group < kova_->Groups().GetCount(); ++group) {
    const std::string folder = kova_->GetFuncDataPath(screen, kova_->Groups().GetGroupID(group));
    for (const std::string& file : kova_->ListOldDataFiles(folder, ToKOVA::FileAge::Any))
      if (file.ends_with(ending)) Files::Delete(file);
  }
  return true;
}

void TfrmMain::Receive(const ui::Message& message) {
  if (!kova_ || closing_) return;
  const int w = static_cast<int>(message.w), l = static_cast<int>(message.l);
  switch (message.number) {
    case kOpenScreen:
      return OpenScreen(w, l);
    case kToggleConnection:
      return ToggleConnection();
    case kWarningHits:
      if (w == kEveryWarning) break;
      if (kova_->Warnings) kova_->Warnings->FetchHits(w);
      return;
    case kGroupEdited:
    case kGroupMembersChanged:
      if (w < 0) return;
      ToKOVA::DeleteTempFiles(Format("G%6.6d", w));
      FollowWatchLists();
      break;
    case kReloadData:
    case kReloadDataNow:
    case kReloadAll:
    case kRedraw:
      ReloadWarnList();
      break;
    case kPatternChanged:
      if (!DeletePatternResults(w, l)) return;
      break;
  }
  PassOn(message);
}
