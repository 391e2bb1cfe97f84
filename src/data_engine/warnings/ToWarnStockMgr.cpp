#include "data_engine/warnings/ToWarnStockMgr.h"

#include <algorithm>

#include "foundation/text/Text.h"

namespace {

constexpr std::size_t kWarningIdLength = 8;
constexpr std::string_view kAllWarnings = "FFFFFFFF", kTicker = "00000000";

std::string_view HeadOf(std::string_view key) {  // "": it is no key
  key = key.substr(0, key.find('|'));
  return key.size() > kWarningIdLength + 1 ? key : "";
}
std::string_view UserOf(std::string_view head) { return head.substr(kWarningIdLength); }
std::string OwnerOf(std::string_view head) { return std::string(UserOf(head)) + '|'; }

}  // namespace

ToWarnStockMgr::ToWarnStockMgr(Market market)
    : market_(std::move(market)),
      pending_([this](const ToCalcSoc& calculation) { DoCalcSocD2ThrdMgr(calculation); },
               [this](const std::string& id) { Check(Searches::kFormulas, "", id); }) {}

void ToWarnStockMgr::OpenWarnStk(std::string_view formula, int period_value, std::string_view key,
                                 std::string_view comma_ids) {
  const std::string head(HeadOf(key));
  if (head.empty()) return;
  const std::lock_guard lock(mutex_);
  if (head.starts_with(kAllWarnings)) {
    pending_.CancelCalc(OwnerOf(head));
    std::erase_if(searches_, [&](const auto& search) { return UserOf(search.first) == UserOf(head); });
  } else if (formula.empty()) {
    pending_.CancelSearch(head);
    searches_.erase(head);
  } else {
    ToWarnStk& search = searches_[head];
    search.Define(formula, period_value % 100, comma_ids, ++revision_);  // the hundreds are the application's
    if (search.Revision() == revision_) pending_.CancelSearch(head);     // it has changed
  }
  has_searches_ = !searches_.empty();
  has_tickers_ = std::ranges::any_of(searches_, [](const auto& search) { return search.first.starts_with(kTicker); });
}

void ToWarnStockMgr::ProcessWarnStk(std::string_view id, Trades trades) {
  if (has_tickers_ && trades == kNewOfStock)
    Check(Searches::kTickers, "", std::string(id));  // now: the next trade will have another volume
  if (has_searches_) pending_.NoteTrade(id);
}

bool ToWarnStockMgr::ProcessWarnObj(std::string_view key, std::string_view id_lines) {
  const std::string_view head = HeadOf(key);
  if (head.empty()) return false;
  pending_.QueueTrades();  // they came first
  bool any = false;
  for (const std::string& id : SplitLines(id_lines)) any |= Check(Searches::kAll, head, Trim(id));
  return any;
}

bool ToWarnStockMgr::Check(Searches which, std::string_view only_key, const std::string& id) {
  const std::optional<Trade> last = market_.last_trade(id);
  if (!last) return false;
  bool any = false;
  TArrayOfString changed;
  {
    const std::lock_guard lock(mutex_);
    for (auto& [key, search] : searches_) {
      const bool ticker = key.starts_with(kTicker);
      if (which == (ticker ? Searches::kFormulas : Searches::kTickers)) continue;
      if ((!only_key.empty() && key != only_key) || !search.Watches(id, last->of_stock)) continue;
      any = true;
      if (ticker) {
        const int threshold = search.VolumeThreshold();
        if (threshold >= 1 && search.SetHit(id, last->volume >= static_cast<float>(threshold))) changed.push_back(key);
      } else {
        const std::string owner = (only_key.empty() ? "S" : "") + OwnerOf(key);
        pending_.AddCalcSocObj({key, search.Formula(), id, search.Period(), owner, search.Revision()});
      }
    }
  }
  for (const std::string& key : changed) Announce(key);
  return any;
}

void ToWarnStockMgr::DoCalcSocD2ThrdMgr(const ToCalcSoc& calculation) {
  const float value = market_.calculate(calculation);
  const bool holds = HasValue(value) && value != 0;  // what has become unknown is no hit any more
  {
    const std::lock_guard lock(mutex_);
    const auto search = searches_.find(calculation.key);
    if (search == searches_.end() || search->second.Revision() != calculation.revision) return;
    if (!search->second.SetHit(calculation.id, holds)) return;
  }
  Announce(calculation.key);
}

void ToWarnStockMgr::Announce(std::string_view key) const {
  market_.post_event(Format("#,%s,%s", UserOf(key), key.substr(0, kWarningIdLength)));
}

std::optional<std::string> ToWarnStockMgr::GetWarnStkRetStkList(std::string_view key) {
  const std::lock_guard lock(mutex_);
  const auto search = searches_.find(HeadOf(key));
  if (search == searches_.end()) return {};
  std::string hits = search->second.HitsText();
  if (key.starts_with(kTicker)) search->second.ForgetHits();
  return hits;
}

void ToWarnStockMgr::doClrGloWarnStkList() {
  const std::lock_guard lock(mutex_);
  pending_.CancelCalc("");
  for (auto& [key, search] : searches_) search.ClearResult(++revision_);
}
