#include "feed/kernel/BarRefresh.h"

#include "feed/FeedOwner.h"
#include "feed/kernel/KernelRecord.h"

void BarRefresh::AddToRawDataNewTick(News news, const std::string& id) {
  if (!owner_.HasRawDataMgr()) return;
  const std::string line = static_cast<char>(news) + id;
  const std::lock_guard lock(mutex_);
  if (queued_.insert(line).second) queue_.push_back(line);
}

void BarRefresh::ClearRawDataNewTick() {
  const std::lock_guard lock(mutex_);
  queue_.clear();
  queued_.clear();
}

std::string BarRefresh::TakeNews() {
  const std::lock_guard lock(mutex_);
  if (queue_.empty()) return {};
  std::string line = std::move(queue_.front());
  queue_.pop_front();
  queued_.erase(line);
  return line;
}

void BarRefresh::Run(const std::function<TArrayOfString()>& group) {
  constexpr int kMilliseconds = 400, kOpening = 900, kAfterClose = 1335;
  if (!owner_.HasRawDataMgr()) return;
  for (const std::int64_t end = Clock::Ticks() + kMilliseconds; Clock::Ticks() <= end;) {
    const std::string line = TakeNews();
    if (line.empty()) break;
    const std::string id = line.substr(1);
    if (line.front() == static_cast<char>(News::Basics)) {
      owner_.DoUpdateRealClearMkt(id);
    } else {
      owner_.RefreshBars(id);
      std::erase(to_compute_, id);
    }
  }

  const TrClockTime now = TimeOfDay();
  if (now.Minute == minute_done_) return;
  if (now.Hhmm() > kOpening && now.Hhmm() < kAfterClose) {
    for (const std::int64_t end = Clock::Ticks() + kMilliseconds; !to_compute_.empty(); to_compute_.pop_front()) {
      if (Clock::Ticks() > end) return;  // the next run goes on
      owner_.RefreshBars(to_compute_.front());
    }
    const TArrayOfString ids = group();
    to_compute_.assign(ids.begin(), ids.end());
  }
  minute_done_ = now.Minute;
}
