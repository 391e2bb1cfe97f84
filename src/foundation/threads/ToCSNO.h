#pragma once
// Named locks. Who holds one is on record, so that a slow or stuck entry shows up in a log with its name.
#include <atomic>
#include <cstdint>
#include <mutex>
#include <string>
#include <string_view>
#include <thread>
#include <vector>

#include "foundation/text/StringList.h"

// The same thread may enter again. With a file "TESTCS" in the start folder a wait lasts as long as the slow limit at
// most: then the waiter takes the lock over and says so in "CS_ENTER.TXT", where the program would have frozen.
class ToCSNO {
 public:
  explicit ToCSNO(std::string name);
  ToCSNO(const ToCSNO&) = delete;
  ToCSNO& operator=(const ToCSNO&) = delete;

  // False only after an error; `entered` tells whether the caller holds the lock now. Without `wait` a held lock is
  // not entered, also not by its own thread. The owner number names the place of the call in the logs.
  bool Enter(int owner, bool& entered, bool wait = true) { return doEnter(owner, "", entered, wait); }
  bool doEnter(int owner, std::string_view note, bool& entered, bool wait = true);
  void doLeave(bool entered);  // false: does nothing
  bool IsBusy() const { return owner_ != 0; }
  bool HeldHere() const { return holder_ == std::this_thread::get_id(); }
  const std::string& Name() const { return name_; }

  // For work that takes long, before entering or inside; back to 5 s when the lock is left.
  void SetSlowLimit(int milliseconds) { slow_limit_ = milliseconds; }

 private:
  bool TryTake();
  void TakeOrOverride(int owner, std::string_view note);
  std::string Label(int owner, int held_by, std::string_view note) const;

  static constexpr int kSlowLimit = 5000;
  const std::string name_;
  const bool diagnostic_;
  std::mutex mutex_;                       // the lock itself; in diagnostic mode `holder_` is
  std::atomic<std::thread::id> holder_{};  // no thread: free
  std::atomic<int> owner_{0};
  std::atomic<unsigned> entries_{0};
  std::atomic<int> slow_limit_{kSlowLimit};
  std::vector<int> outer_owners_;  // of the holder's outer entries; the holder's own
};

// Holds a named lock to the end of a block.
class CSNOGuard {
 public:
  CSNOGuard(ToCSNO& lock, int owner, bool wait = true) : lock_(lock) { lock_.Enter(owner, entered_, wait); }
  ~CSNOGuard() { lock_.doLeave(entered_); }
  CSNOGuard(const CSNOGuard&) = delete;
  CSNOGuard& operator=(const CSNOGuard&) = delete;
  explicit operator bool() const { return entered_; }

 private:
  ToCSNO& lock_;
  bool entered_ = false;
};

// A list with a lock of its own. Its end waits for the lock.
class ToStringList_CSNO : public StringList {
 public:
  explicit ToStringList_CSNO(std::string name) : lock_(std::move(name)) {}
  ~ToStringList_CSNO();
  bool Enter(int owner, bool& entered, bool wait = true) { return lock_.Enter(owner, entered, wait); }
  void Leave(bool entered) { lock_.doLeave(entered); }
  const std::string& LockName() const { return lock_.Name(); }
  ToCSNO& Lock() { return lock_; }
  static bool GetListAndLock(ToStringList_CSNO* both, StringList*& list, ToCSNO*& lock);  // false, nulls: no list

 private:
  ToCSNO lock_;
};
