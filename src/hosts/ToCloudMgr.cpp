#include "hosts/ToCloudMgr.h"

#include <algorithm>

std::unique_ptr<ToCloudMgr> CloudMgr;

bool ToCloudMgr::IsActive() {
  constexpr int kRest = 10'000;
  return active_ = active_ || !off_time_ || Clock::Ticks() > *off_time_ + kRest;
}

void ToCloudMgr::SetActive(bool active) {
  if (active == active_) return;
  active_ = active;
  if (!active) off_time_ = std::max(Clock::Ticks(), off_time_.value_or(Clock::Ticks()));
}

void ToCloudMgr::SetOffTime(DateTime time) { off_time_ = Clock::Ticks() + (time - Clock::Now()).count(); }
void ToCloudMgr::StampOffTime(bool on) { SetOffTime(Clock::Now() + std::chrono::days(on ? 0 : 1)); }
