#pragma once
// Whether the cloud hosts may be used. Switched off, it comes on again by itself ten seconds after its off time.
#include <cstdint>
#include <memory>
#include <optional>

#include "foundation/time/Clock.h"

class ToCloudMgr {
 public:
  bool IsActive();
  void SetActive(bool active);  // false: off from now, or from a later off time
  void SetOffTime(DateTime time);
  void StampOffTime(bool on);  // now, or for "off" the same time tomorrow

 private:
  bool active_ = false;
  std::optional<std::int64_t> off_time_;  // ticks: the hosts' time packets move the clock
};

// The main window makes and frees it; null without one. Graphical thread only.
extern std::unique_ptr<ToCloudMgr> CloudMgr;
