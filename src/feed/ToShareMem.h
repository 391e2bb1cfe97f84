#pragma once
// Where kernel and windows meet: event lines wait here, merged, until they are fetched, and so do the commands for the
// backfill host. Any thread may call.
#include <atomic>
#include <mutex>
#include <string>
#include <string_view>
#include <unordered_set>

#include "feed/wire/ToCircleBuff.h"

class ToShareMem {
 public:
  enum Flag { kRealTimeConnected = 0, kBackfillConnected = 1 };
  void SetFlag(int flag, bool value);  // other numbers are ignored
  bool GetFlag(int flag) const;
  unsigned Connections() const { return connections_; }  // how often the real-time line has come up

  // A letter and fields between commas: "I,2330,1". One that is waiting is not queued again. When more than 50,000
  // wait, "J,996" stands for them: the screens read anew all that they show. Only those that every reader gets and
  // fired warnings stay.
  void doWriteEvent(const std::string& event);
  // Takes all that wait, and answers those that begin with one of the keys (one a line: "@I,2330,", in which "*" is any
  // character) or with "@J,", "@H,", "@R,999": sorted, each behind "@" and ended by CR LF. Without keys nothing is
  // taken.
  std::string doReadEvent(std::string_view keys);
  void ClearEvents();                                  // but for the same
  unsigned Generation() const { return generation_; }  // while it stays the same, all that was posted still waits

  // Whole frames. When more than 1 MB waits, that is dropped first.
  void doWriteResendCmdBuffer(ByteView command);
  Bytes doReadResendCmdBuffer(int most_bytes);  // the last frame may be cut, and goes on in the next answer
  bool IsResendIdle() const;                    // connected, and nothing waits

 private:
  void DropEvents();  // with the lock held

  std::atomic<bool> flags_[2]{};
  std::atomic<unsigned> connections_{0};
  std::atomic<unsigned> generation_{0};
  ToCSBuff commands_;
  std::mutex mutex_;  // guards events_
  std::unordered_set<std::string> events_;
};
