// The chart's life, its securities and brokers, and the feed.
#include "screens/chart/TfrmFunc0108.h"

#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/pickers/TfrmStkSelect.h"
#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "records/layouts/list_records.h"
#include "screens/base/Screen.h"
#include "screens/base/messages.h"
#include "screens/chart/Tleh0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"
#include "screens/chart/panes/ChartPane.h"

Tlo0108& TfrmFunc0108::Chart() const { return static_cast<Tlo0108&>(*Layout); }
ToLO* TfrmFunc0108::CreateLO() { return ui::New<Tlo0108>(*this); }
std::unique_ptr<ToLEH> TfrmFunc0108::CreateLEH() { return std::make_unique<Tleh0108>(*this, *Layout); }

void TfrmFunc0108::AfterCreate() {
  if (IsBrokerChart()) {  // the child's second id may be left over from a screen of the other kind
    const TarBrokerInfo& all = FuncType == kDealerChartScreen ? KOVA().Dealers() : KOVA().Brokers();
    const auto known = [&](const std::string& code) {
      return std::ranges::count(all, Trim(code), &TrBrokerInfo::Code);
    };
    if (known(Child.SecondID()))
      Broker() = Trim(Child.SecondID());
    else if (!known(Broker()) && !all.empty())
      Broker() = all.front().Code;
  }
  OpenDisplayMode();
}

void TfrmFunc0108::DoReload(Reload) {
  BindPanes();
  Chart().ResetAllPanes();
}

void TfrmFunc0108::DisplayOptionsChanged() {
  FollowOthers([this] {  // lines are called like their criteria
    for (const auto& pane : Chart().Panes()) pane->RecordChanged();
  });
  Chart().ArrangePanes();
}

void TfrmFunc0108::NotesChanged() {
  for (const auto& pane : Chart().Panes()) pane->DataChanged();
}

void TfrmFunc0108::OwnIndicatorChanged(int number, std::intptr_t layout) {
  const bool is_ours = layout != 0 && layout == mode_.Id();
  FollowOthers([&] { ShowOwnIndicator(number, is_ours ? Look::Edited : Look::Kept); });
}

// ---- What others ask

std::optional<ChartLink> TfrmFunc0108::GetChartLink() {
  ChartPane& pane = Chart().Active();
  const PackedDateTime date = pane.CursorBar().Date();
  if (date == kNoValueBits) return {};
  return ChartLink{pane.Code(), 0, date};
}

bool TfrmFunc0108::CheckPeriodAllowed() {
  if (Chart().Active().Record.PeriodIndex == 0) return false;
  ToDlgUtil::ShowNotice(&Child, "只供日線使用", ui::kRed);
  return true;
}

std::vector<RankItem> TfrmFunc0108::CollectRecords() {
  const std::string code = Chart().Active().Code();
  return {{code, FormatRankItem(0, code, KOVA().Groups().GetStkName(code))}};
}

TGxCIS::Set TfrmFunc0108::GetExtraPopupTags() {
  return TGxCIS::SetOf({kPopupIndicators, kPopupDrawing, kPopupLikeness, kPopupRealTime, kPopupAddToGroup});
}

TGxCIS::Set TfrmFunc0108::GetDisabledPopupTags() {
  TGxCIS::Set tags = TfrmFunc::GetDisabledPopupTags();
  TGxCIS::Include(tags, kPopupHelp);
  return tags;
}

// ---- Securities and brokers

std::string& TfrmFunc0108::Broker() { return FuncType == kDealerChartScreen ? Param.laSelfBrk : Param.laBroker; }

void TfrmFunc0108::BindPanes() {
  const auto or_index = [](const std::string& code) {
    return Trim(code).empty() ? std::string(kWeightIndexId) : Trim(code);
  };
  if (Broker().empty()) Broker() = Trim(Chart().Active().Record.BrokerId.str());
  const std::string broker = IsMultiChart() ? "" : Broker();
  const auto name = FuncType == kBrokerChartScreen   ? KOVA().FindBrokerName(broker)
                    : FuncType == kDealerChartScreen ? KOVA().GetDealerName(broker)
                                                     : std::nullopt;
  for (const auto& pane : Chart().Panes()) {
    pane->SetSecurity(or_index(IsMultiChart() ? pane->Code() : Child.StkID()));
    pane->Record.BrokerId.set(broker);
    pane->Record.BrokerName.set(TGxU::StripSpaces(name.value_or("")));
  }
  if (const std::string code = Chart().Active().Code(); code != Param.laStock || code != Child.StkID())
    SetStockId(code);
}

bool TfrmFunc0108::SelectStock(std::string& text) {
  const bool chosen = TfrmStkSelect::Execute(&Child, "選擇股票", text);
  chosen ? LoadStock(text) : DoTypedCommand(text);
  return chosen;
}

void TfrmFunc0108::LoadStock(const std::string& code) {
  Chart().Tools().Disarm();
  Child.Record.Chart.ScaleStep = 0;
  if (IsMultiChart()) Chart().Active().SetSecurity(Trim(code));
  SetStockId(Trim(code));
  BindPanes();
  Chart().Store.Forget(Chart().Active().Code());
  Chart().PanesChanged();
}

void TfrmFunc0108::SelectBrokerByKey(std::string text) {
  const bool dealers = FuncType == kDealerChartScreen;
  const std::string typed = text;
  if (dealers ? Child.SelectDealer(text) : ToDlgUtil::SelectBroker(&Child, text)) {
    dealers ? Child.SecondList.clear() : Child.LoadAllBrokerCodes();
    ChangeBroker(text);
  } else if (text != typed) {  // else it was cancelled
    DoTypedCommand(text);
  }
}

void TfrmFunc0108::ChangeBroker(const std::string& code) {
  TArrayOfString& list = Child.SecondList;
  if (!list.empty() && std::ranges::find(list, code) == list.end())
    list.insert(list.begin() + std::clamp<std::ptrdiff_t>(Child.SecondPosition + 1, 0, std::ssize(list)), code);
  Child.SetSecondID(code);
  Broker() = Trim(code);
  BindPanes();
  Chart().ReloadSeries("");
}

std::string TfrmFunc0108::NextStock(int direction) {
  if (!IsMultiChart() && !Child.StockList.empty()) return StepStock(direction);
  const int count = static_cast<int>(KOVA().Stocks().size()), here = KOVA().Groups().FindStkIndex(Param.laStock);
  return count == 0 ? Param.laStock : KOVA().GetStkRec(here < 0 ? 0 : Wrapped(here + direction, count))->StockID.str();
}

std::string TfrmFunc0108::NextBroker(int direction) {
  if (const int count = static_cast<int>(Child.SecondList.size()))
    return Child.SecondList[Child.SecondPosition = Wrapped(Child.SecondPosition + direction, count)];
  const TarBrokerInfo& all = FuncType == kDealerChartScreen ? KOVA().Dealers() : KOVA().Brokers();
  if (all.empty()) return Broker();
  const auto here = std::ranges::find(all, Broker(), &TrBrokerInfo::Code);
  const int index = here == all.end() ? 0 : static_cast<int>(here - all.begin());
  return all[Wrapped(index + direction, static_cast<int>(all.size()))].Code;
}

// A broker's chart steps through whatever the table that opened it has listed.
void TfrmFunc0108::StepSecurity(int direction) {
  const auto opened_by = [&](std::initializer_list<int> screens) {
    return IsBrokerChart() && std::ranges::count(screens, Child.History().Previous()) > 0;
  };
  const bool all = !Chart().Tools().IsCursorMode();
  if (!IsBrokerChart() || opened_by({10300}) || (all && opened_by({10106, 10301}))) LoadStock(NextStock(direction));
  if (opened_by({10302}) || (all && opened_by({10105, 10106, 10303, 10399}))) ChangeBroker(NextBroker(direction));
}

// ---- The feed

TArrayOfString TfrmFunc0108::GetSubscribeList() {
  TArrayOfString keys;
  for (const std::string& code : Chart().Codes())
    for (const char* key :
         {"@4,%s", "@!,%s", "@6,%s", "@8,%s", "@A,%s", "@I,%s,", "@Q,%s,", "@U,%s,", "@R,%s,", "@S,%s,"})
      keys.push_back(Format(key, code));
  return keys;
}

namespace {
const std::string kNoChange = "0", kNewTrade = "1", kHistoryChanged = "2";  // the argument of an event
}

void TfrmFunc0108::DO_PKT(char letter, const TArrayOfString& fields) {
  Guard(Format("TfrmFunc0108.DO_PKT(%d[%s],Len(par)=%d)", letter, std::string(1, letter), fields.size()), [&] {
    switch (letter) {
      case '4':
      case '6':
      case '8':
      case kReferenceEvent:
        if (!fields.empty()) DO_PKT_I(Trim(fields[0]), kHistoryChanged);
        break;
      case 'I':
      case 'Q':
      case 'U':
      case 'R':
      case 'S':
        if (fields.size() >= 2) DO_PKT_I(Trim(fields[0]), Trim(fields[1]));
        break;
      case 'J':
        if (!EndsMarketClear(letter, fields)) break;
        Chart().Store.Forget("");
        RefreshAll();
        break;
      case 'K':
        DO_PKT_I(Gateway::GetOtcIndexID(), kNewTrade);
        break;
    }
  });
}

// With the cursor on the newest bar its prices follow each trade; the indicators do every few seconds.
void TfrmFunc0108::DO_PKT_I(const std::string& code, const std::string& argument) {
  if (argument == kNoChange || std::ranges::count(Chart().Codes(), code) == 0) return;
  if (argument == kHistoryChanged) {
    Chart().Store.Forget(code);
    return RefreshAll(code);
  }
  Chart().Store.Tick(code);
  if (Chart().Window().first > 0) return;
  const std::int64_t delay = std::int64_t{1000} * KOVA().settings.user.GetInt("F8DisplayDelay", 8);
  if (!last_refresh_ || Clock::Ticks() - *last_refresh_ > delay)
    RefreshAll();
  else if (Chart().Window().cursor <= 0)
    Chart().CutPanes(code);
}

void TfrmFunc0108::RefreshAll(const std::string& code) {
  Chart().ReloadSeries(code);
  last_refresh_ = Clock::Ticks();
}

void TfrmFunc0108::DoTimer() {
  TfrmFunc::DoTimer();
  if (Chart().Store.Outdated()) Chart().CutPanes();
  if (Child.NoSetupDialogOpen() && Gateway::IsConnected() && std::exchange(last_minute_, Time.minute) != Time.minute)
    RefreshAll();
}
