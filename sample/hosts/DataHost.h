#pragma once
// What the real-time and backfill hosts send on the played day, as bytes: no socket and no clock. Times are seconds of
// the day, as At(10, 0) gives them.
#include "sample/hosts/world.h"

namespace sample {

class DataHost {
 public:
  explicit DataHost(const TradingDay& day);  // which has to outlive it

  const TradingDay& Day() const { return day_; }
  DateTime Moment(int second) const;
  Bytes Time(int second) const;

  // The real-time line. Who connects gets the time, then each security as it stands and the news so far; from then on
  // what happens, with the time once a minute.
  Bytes Greeting(int second) const;
  Bytes Between(int after, int until) const;
  // For a kernel that is to have the whole day without backfill: the time `until`, then all that happened up to it.
  Bytes DayUntil(int until) const;

  // The backfill line greets with the time. `commands` are whole frames; what is none, or asks for nothing that there
  // is, has no answer.
  Bytes Answer(ByteView commands, int second) const;

 private:
  Bytes State(int second) const;
  void AddEvents(Bytes& frames, int after, int until) const;
  void AddSlot(Bytes& frames, int series, int slot) const;
  Bytes AnswerOne(ByteView command, int second) const;
  template <class Key>
  Bytes AnswerQuote(ByteView command, int second) const;
  template <class Key>
  Bytes AnswerRange(ByteView command, int second) const;

  const TradingDay& day_;
  const Market& market_;
  Statistics listed_, otc_;
  std::vector<Notice> notices_;
};

const DataHost& SmallHost();  // of SmallDay, made once

}  // namespace sample
