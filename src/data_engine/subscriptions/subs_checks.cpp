// The checks of the subscription manager, and their hit records.
#include "data_engine/DataService.h"
#include "data_engine/subscriptions/ToSubsMgr.h"
#include "data_engine/subscriptions/conditions.h"
#include "feed/ToKernel.h"
#include "foundation/Guard.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"

namespace {

// For trying out a client while the market is closed: with this file a stock is checked without having traded again,
// and the ids in it take turns in the check cycle.
constexpr char kTestFile[] = "TESTWASH";
constexpr int kLongestCycle = 500, kLongestPass = 30'000;  // milliseconds

std::string TimeText(const SubsQuote& q) { return Format("%2.2d%2.2d%2.2d%3.3d", q.hour, q.minute, q.second, q.stamp); }

TArrayOfString RecordOf(const std::string& id, const SubsQuote& quote, const TArrayOfString& hits) {
  if (hits.empty()) return {};
  return {Format("%s,%s,%s,%s", TimeText(quote), id, TGxU::TrimTrailingZeros(Format("%.2f", quote.last)),
                 JoinDelimited(hits, ','))};
}

void Append(TArrayOfString& records, const TArrayOfString& more) {
  records.insert(records.end(), more.begin(), more.end());
}

// The stock's entry, if it has criteria and has traded since its last check.
const ToSubsStk* TakeNews(TolSubsStk& stocks, const SubsView& stock, bool testing) {
  const auto found = stocks.find(stock.id);
  if (found == stocks.end() || found->second.F_olSubsCri.empty() || stock.quote.volume < 1) return nullptr;
  const int volume = RoundToInteger(stock.quote.volume);
  if (volume <= found->second.F_TickCount && !testing) return nullptr;
  found->second.F_TickCount = volume;
  return &found->second;
}

// As it was before the end of the five-minute bar that the day has reached.
SubsQuote QuoteAtEndOfBar(const SubsView& stock) {
  const int bars = TGxDTU::TimeWordOf(TGxDTU::BarsSoFarToday(Period::kFiveMinutes, stock.date));
  const bool closed = bars == TGxPRD::StepsPerDay(Period::kFiveMinutes);
  const int end = kOpeningMinute + bars * TGxPRD::MinutesPerBar(Period::kFiveMinutes);
  const std::vector<TrTick> trades = stock.Trades();
  const auto last = std::find_if(trades.rbegin(), trades.rend(),
                                 [&](const TrTick& trade) { return closed || MinuteOf(trade) < end; });
  return last == trades.rend() ? stock.quote : WithTrade(stock.quote, *last);
}

std::string TestIdOfSecond(int second) {
  constexpr int kLeastIds = 3;
  StringList ids;
  TGxU::LoadLines(ids, kTestFile);
  while (ids.Count() < kLeastIds) ids.Add("2330");
  return Trim(ids[second % ids.Count()]);
}

}  // namespace

std::optional<SubsView> ToSubsMgr::View(const std::string& id) {
  const ToKernel& kernel = *service_.Kernel();
  if (kernel.DuringClearMarket()) return {};
  std::shared_ptr<ToSecu> security = kernel.FindSecurityObject(kStockSecu, id);
  if (!security) security = kernel.FindSecurityObject(kFutureSecu, id);
  if (!security) return {};
  SubsView view{.date = kernel.GetClearDate(), .now = Clock::Split(Clock::Now()), .load = [this, id] {
                  return service_.RawData()->FindSecuData(id);
                }};
  view.Read(security);
  return view;
}

bool ToSubsMgr::IsTradingDay() { return service_.Kernel()->GetClearDate() == TGxUnionDate::Today(); }

// ---- The queues

void ToSubsMgr::AddToCheckIdList(const std::string& id) {
  if (!has_subscriptions_) return;
  const std::lock_guard lock(queue_mutex_);
  if (traded_index_.insert(id).second) traded_.push_back(id);
}

void ToSubsMgr::Push(const TArrayOfString& records) {
  const std::lock_guard lock(queue_mutex_);
  for (const std::string& record : records) (hits_ += record) += '\r';
}

std::string ToSubsMgr::GetCheckWarnList() {
  const std::lock_guard lock(queue_mutex_);
  return std::exchange(hits_, {});
}

// ---- On every trade

void ToSubsMgr::GetCheckIdList() {
  const std::unique_lock busy(cycle_mutex_, std::try_to_lock);
  if (!busy) return;
  if (cursor_ >= batch_.size()) {  // without news the last batch is gone through again
    const std::lock_guard lock(queue_mutex_);
    if (!traded_.empty()) batch_ = std::exchange(traded_, {}), traded_index_.clear();
    cursor_ = 0;
  }
  const bool testing = Files::Exists(kTestFile);
  if (const int second = Clock::Split(Clock::Now()).second; testing && std::exchange(test_second_, second) != second)
    batch_.push_back(TestIdOfSecond(second));
  for (const std::int64_t start = Clock::Ticks(); cursor_ < batch_.size() && Clock::Ticks() - start <= kLongestCycle;)
    if (const std::string& id = batch_[cursor_++]; IsTradingDay()) Push(Check(id, testing));
}

TArrayOfString ToSubsMgr::DoCheckWarn(const TArrayOfString& ids) {
  const bool testing = Files::Exists(kTestFile);
  TArrayOfString records;
  for (const std::string& id : ids) Append(records, Check(NumericFutureId(id), testing));
  return records;
}

TArrayOfString ToSubsMgr::Check(const std::string& id, bool testing) {
  const std::lock_guard lock(mutex_);
  TArrayOfString records;
  Guard("ToSubsMgr.DoCheckWarn", [&] {
    const std::optional<SubsView> security = View(id);
    if (!security) return;
    if (security->future) return Append(records, ChkWarnFut(*security));
    TraceCounts(security->now);
    Append(records, ChkWarnStk(*security, DueMode::kEveryTrade, testing));
    Append(records, ChkWarnStkComp(*security, testing));
  });
  return records;
}

void ToSubsMgr::TraceCounts(const Civil& now) {
  constexpr int kFirstHour = 8, kLastHour = 16, kLinesKept = 1000;
  if (now.hour < kFirstHour || now.hour > kLastHour || std::exchange(traced_minute_, now.minute) == now.minute) return;
  TGxDEBUG::WriteLog("CRICNT.TXT", Format("ChkWarnStk=%d", singles_.criteria.size()), true, kLinesKept);
  TGxDEBUG::WriteLog("CRICNTCO.TXT", Format("ChkWarnStkComp=%d", composites_.criteria.size()), true, kLinesKept);
}

TArrayOfString ToSubsMgr::ChkWarnStk(const SubsView& stock, DueMode mode, bool testing) {
  const ToSubsStk* entry =
      TakeNews(mode == DueMode::kEveryTrade ? singles_.every_trade : singles_.periodic, stock, testing);
  if (!entry) return {};
  TArrayOfString hits;
  float value = stock.quote.volume;
  for (const std::string& text : entry->F_olSubsCri)
    if (ToSubsCri* criterion = singles_.Find(text);
        criterion && criterion->IsDue(stock.now, mode) && criterion->Fires(stock, value))
      criterion->AddHits(hits, stock.id, value);
  return RecordOf(stock.id, stock.quote, hits);
}

TArrayOfString ToSubsMgr::ChkWarnStkComp(const SubsView& stock, bool testing) {
  const ToSubsStk* entry = TakeNews(composites_.every_trade, stock, testing);
  if (!entry) return {};
  TArrayOfString hits;
  for (const std::string& text : entry->F_olSubsCri)
    if (const ToSubsCriComp* criterion = composites_.Find(text); criterion && criterion->Holds(stock))
      criterion->AddHits(hits, stock.id, stock.quote.volume);
  return RecordOf(stock.id, stock.quote, hits);
}

TArrayOfString ToSubsMgr::ChkWarnFut(const SubsView& contract) {
  const auto entry = singles_.every_trade.find(contract.id);
  if (entry == singles_.every_trade.end() || contract.trade_count == 0) return {};
  int index = std::max(std::exchange(entry->second.F_TickCount, contract.trade_count), 0);
  TArrayOfString records;
  for (const TrTick& trade : contract.LastTrades(contract.trade_count - index)) {
    TArrayOfString hits;
    for (auto& [text, criterion] : singles_.criteria)
      if (VolumeOf(trade) >= 1 && FutureItemsHold(criterion.items, contract, trade, index))
        for (const Subscription& one : criterion.subscriptions)
          if (one.ids.contains(contract.id)) hits.push_back(one.text);
    if (!hits.empty())
      records.push_back(Format("%s,%s,%s", TimeText(WithTrade({}, trade)), DisplayFutureId(contract.id, contract.now),
                               JoinDelimited(hits, ',')));
    ++index;
  }
  return records;
}

// ---- At the end of a period

void ToSubsMgr::ProcessSubsCalcPeriod(Pass pass) {
  const bool testing = Files::Exists(kTestFile);
  if ((!testing && !IsTradingDay()) || service_.Kernel()->DuringClearMarket()) return;
  const std::int64_t start = Clock::Ticks();
  std::int64_t next = next_pass_;
  if ((next != 0 && start < next) || !next_pass_.compare_exchange_strong(next, start + kLongestPass)) return;
  Guard("ProcessSubsCalcPeriod", [&] {
    const TArrayOfString records = CheckPeriodicSingles(testing);
    {
      const Civil now = Clock::Split(Clock::Now());
      const int minute = now.hour * 60 + now.minute;
      const std::lock_guard lock(mutex_);
      if (now.hour == 0 && last_periodic_minute_ >= 60) last_periodic_minute_ = 0;
      if (pass == Pass::kDue && minute <= last_periodic_minute_) return;  // a minute is reported once
      last_periodic_minute_ = minute;
    }
    Push(records);
    CheckPeriodicComposites(pass);
  });
  next_pass_ = 0;
}

TArrayOfString ToSubsMgr::CheckPeriodicSingles(bool testing) {
  TArrayOfString ids, records;
  {
    const std::lock_guard lock(mutex_);
    for (const auto& [id, stock] : singles_.periodic) ids.push_back(id);
  }
  for (const std::string& id : ids) {
    const std::lock_guard lock(mutex_);
    const DueMode mode = id == ids.back() ? DueMode::kAdvance : DueMode::kTest;  // a mark moves on behind the last
    if (const std::optional<SubsView> stock = View(id); stock && !stock->future)
      Append(records, ChkWarnStk(*stock, mode, testing));
  }
  return records;
}

void ToSubsMgr::CheckPeriodicComposites(Pass pass) {
  const DateTime start = Clock::Now();
  std::vector<ToSubsCriComp> due;  // copies: they have no state, and are calculated without the lock
  {
    const std::lock_guard lock(mutex_);
    for (auto& [text, criterion] : composites_.criteria)
      if (pass == Pass::kWash || criterion.IsDue(Clock::Split(start), DueMode::kAdvance)) due.push_back(criterion);
  }
  int matches = 0;
  std::size_t total = 0;
  for (const ToSubsCriComp& criterion : due) {
    total += criterion.subscriptions.size();
    matches += Guard("ToSubsMgr.ChkWarnStkCompBatch", 0, [&] { return ChkWarnStkCompBatch(criterion); });
  }
  if (total > 0) TGxDEBUG::LogExcept(Format("MATCH:%d/%d", matches, total));
  if (pass != Pass::kWash) return;
  const DateTime end = Clock::Now();
  Push({"WASH START:" + Clock::Format(start, "hh:nn:ss.zzz"), "WASH END  :" + Clock::Format(end, "hh:nn:ss.zzz"),
        "TIME SPEND:" + Clock::Format(std::chrono::floor<std::chrono::days>(end) + (end - start), "nn:ss.zzz"),
        Format("MATCH     :%d/%d", matches, total)});
}

int ToSubsMgr::ChkWarnStkCompBatch(const ToSubsCriComp& criterion) {
  int matches = 0;
  for (const std::string& id : criterion.Ids()) {
    const std::optional<SubsView> stock = View(id);
    if (!stock || stock->future || stock->quote.volume < 1 || !criterion.Holds(*stock)) continue;
    const SubsQuote quote = QuoteAtEndOfBar(*stock);
    TArrayOfString hits;
    criterion.AddHits(hits, id, quote.volume);
    matches += static_cast<int>(hits.size());
    Push(RecordOf(id, quote, hits));
  }
  return matches;
}
