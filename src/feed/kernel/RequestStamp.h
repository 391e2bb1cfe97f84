#pragma once
#include <atomic>
#include <limits>

#include "foundation/time/Clock.h"

// Keeps one kind of request from being repeated too soon. Any thread may ask.
class RequestStamp {
 public:
  explicit RequestStamp(int pause_seconds) : pause_(pause_seconds) {}

  bool IsDue() const { return IsDue(pause_); }
  bool IsDue(int pause_seconds) const { return HasPassed(taken_, pause_seconds); }
  bool Take(bool force = false) {  // true: the request may be made now, and the pause begins
    std::int64_t last = taken_;
    return (force || HasPassed(last, pause_)) && taken_.compare_exchange_strong(last, Clock::Ticks());
  }
  void Reset() { taken_ = kNever; }

 private:
  static constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::min();
  static bool HasPassed(std::int64_t taken, int seconds) {
    return taken == kNever || Clock::Ticks() - taken > seconds * 1000;
  }
  const int pause_;
  std::atomic<std::int64_t> taken_{kNever};
};
