#pragma once
#include <atomic>
#include <limits>

#include "foundation/time/Clock.h"

// Keeps one kind of request from being repeated too soon. Any thread may ask.
class RequestStamp {
 public:
  explicit RequestStamp(int pause_seconds) : pause_(pause_seconds * 1000) {}

  bool Take(bool force = false) {  // true: the request may be made now, and the pause begins
    const std::int64_t now = Clock::Ticks();
    std::int64_t last_barred = barred_until_;
    return (force || now > last_barred) && barred_until_.compare_exchange_strong(last_barred, now + pause_);
  }
  void Reset() { barred_until_ = kNever; }

 private:
  static constexpr std::int64_t kNever = std::numeric_limits<std::int64_t>::min();
  const int pause_;
  std::atomic<std::int64_t> barred_until_{kNever};
};
