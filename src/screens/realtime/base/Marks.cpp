#include "screens/realtime/base/Marks.h"

#include "foundation/Guard.h"
#include "foundation/time/Clock.h"

void Marks::Add(const std::string& key, std::function<void()> work) {
  if (keys_.insert(key).second) waiting_.push_back({key, std::move(work)});
}

void Marks::Clear() {
  waiting_.clear();
  keys_.clear();
}

void Marks::RunRound() {
  const std::int64_t end = Clock::Ticks() + kRoundMs;
  for (std::size_t left = waiting_.size(); left > 0 && !waiting_.empty() && Clock::Ticks() < end; --left) {
    const Mark mark = std::move(waiting_.front());
    waiting_.pop_front();
    keys_.erase(mark.key);
    Guard("TfrmFunc.DO_PKT_I", mark.work);
  }
}
