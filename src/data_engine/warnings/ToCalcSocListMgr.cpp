#include "data_engine/warnings/ToCalcSocListMgr.h"

#include <utility>

#include "foundation/Guard.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/Text.h"

namespace {

// Waking a thread costs more than decoding a trade. So while the market trades the worker looks for itself.
constexpr std::chrono::milliseconds kNap(20);
constexpr int kNapsBeforeSleep = 250;

std::string CheckKey(const ToCalcSoc& c) { return Format("%-6s%2.2d%s", c.id, c.period, c.key); }

}  // namespace

ToCalcSocListMgr::ToCalcSocListMgr(Work work, Traded traded) : work_(std::move(work)), traded_(std::move(traded)) {
  worker_ = std::thread([this] {
    while (const std::optional<ToCalcSoc> calculation = GetCalcSocD2ObjInfo())
      Guard("ToCalcWarnStkThrd.Execute", [&] { work_(*calculation); });
  });
}

ToCalcSocListMgr::~ToCalcSocListMgr() {
  JoinWorker();
  StringList keys, ids;
  for (const std::string& key : check_keys_) keys.Add(key);
  for (const ToCalcSoc& calculation : queue_) ids.Add(calculation.id);
  TGxSLU::SaveAndFree(keys, "WarnChk.TXT");
  TGxSLU::SaveAndFree(ids, "WarnLst.TXT");
}

void ToCalcSocListMgr::NoteTrade(std::string_view id) {
  const std::lock_guard lock(mutex_);
  if (stopped_) return;
  trades_.emplace_back(id);
  quiet_naps_ = 0;
  if (std::exchange(asleep_, false)) wake_.notify_one();
}

void ToCalcSocListMgr::QueueTrades() {
  const std::lock_guard one_at_a_time(handing_over_);
  std::unique_lock lock(mutex_);
  const std::vector<std::string> ids(trades_.begin(), trades_.end());
  trades_.clear();  // it keeps its room
  lock.unlock();
  for (std::set<std::string_view> seen; const std::string& id : ids)
    if (seen.insert(id).second) Guard("ToCalcWarnStkThrd.Execute", [&] { traded_(id); });
}

void ToCalcSocListMgr::AddCalcSocObj(ToCalcSoc calculation) {
  std::string key = CheckKey(calculation);
  const std::lock_guard lock(mutex_);
  if (!check_keys_.insert(std::move(key)).second) return;
  queue_.push_back(std::move(calculation));
  wake_.notify_one();
}

std::optional<ToCalcSoc> ToCalcSocListMgr::GetCalcSocD2ObjInfo() {
  std::unique_lock lock(mutex_);
  while (!stopped_) {
    if (!trades_.empty()) {
      lock.unlock();
      QueueTrades();
      lock.lock();
    }
    if (stopped_ || (!suspended_ && !queue_.empty())) break;
    asleep_ = ++quiet_naps_ > kNapsBeforeSleep;
    if (asleep_)
      wake_.wait(lock);
    else
      wake_.wait_for(lock, kNap);
    asleep_ = false;
  }
  if (stopped_) return {};
  ToCalcSoc first = std::move(queue_.front());
  queue_.pop_front();
  check_keys_.erase(CheckKey(first));
  return first;
}

void ToCalcSocListMgr::CancelCalc(std::string_view owner) {
  const std::string by_trade = "S" + std::string(owner);
  const std::lock_guard lock(mutex_);
  if (owner.empty()) trades_.clear();
  CancelIf([&](const ToCalcSoc& c) { return owner.empty() || c.owner == owner || c.owner == by_trade; });
}

void ToCalcSocListMgr::CancelSearch(std::string_view key) {
  const std::lock_guard lock(mutex_);
  CancelIf([&](const ToCalcSoc& c) { return c.key == key; });
}

void ToCalcSocListMgr::CancelIf(const std::function<bool(const ToCalcSoc&)>& cancelled) {
  for (const ToCalcSoc& calculation : queue_)
    if (cancelled(calculation)) check_keys_.erase(CheckKey(calculation));
  std::erase_if(queue_, cancelled);
}

int ToCalcSocListMgr::Count() const {
  const std::lock_guard lock(mutex_);
  return static_cast<int>(queue_.size());
}

void ToCalcSocListMgr::SetSuspended(bool suspended) {
  const std::lock_guard lock(mutex_);
  suspended_ = suspended;
  wake_.notify_one();
}

void ToCalcSocListMgr::StopWorker() {
  const std::lock_guard lock(mutex_);
  stopped_ = true;
  wake_.notify_one();
}

void ToCalcSocListMgr::JoinWorker() {
  StopWorker();
  if (worker_.joinable()) worker_.join();
}
