#pragma once
// The day's pauses in the matching of stocks, oldest first. Any thread may call.
#include <deque>
#include <mutex>
#include <string>

#include "foundation/Series.h"
#include "foundation/time/Clock.h"

class DayFiles;

struct ToPausedTrade {
  std::string id;
  int status = 0;
  DateTime since, until;
};

class PausedTrades {
 public:
  void Add(ToPausedTrade pause);
  TArrayOfString Running() const;  // the ids, newest first, each once

  void LoadPausedList(DayFiles& files);
  void SavePausedList(DayFiles& files);
  void Clear();

 private:
  mutable std::mutex mutex_;  // guards both
  std::deque<ToPausedTrade> pauses_;
  bool changed_ = false;
};
