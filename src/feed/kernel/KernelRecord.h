#pragma once
// The dates by which the kernel knows that a new day has begun. Any thread may read them.
#include <atomic>
#include <optional>

#include "feed/wire/packets.h"
#include "foundation/time/TGxUnionDate.h"

class DayFiles;

class KernelRecord {
 public:
  std::atomic<TrDateW> DateJ{0};             // of the newest time packet
  std::atomic<bool> IsDated{false};          // one has told it in this run
  std::atomic<std::uint16_t> PacketTime{0};  // of the real-time line's newest
  std::atomic<TrDateW> ClearDate{0};         // of the last market clear
  std::atomic<TrDateW> PrevTradeDate{0};     // the newest that was stored at that clear; before the first, at the start
  std::atomic<TrDateW> JCounter{0};          // DateJ from a clear until the next save, else 0; the screens are told it
  // When the real-time line last brought anything, and nothing that it had missed before was yet to be filled in.
  std::atomic<DateTime> HeardAt{kNoDateTime};

  TrDateW TradingDate() const;
  int LatestMinute() const;  // that the trading date has reached, after midnight; all of them when it is past
  int HeardMinute() const;   // that it had reached at HeardAt; -1: it had not begun

  // Of a time packet, under the market lock. False: it is an earlier date, and changes nothing. One wrong packet would
  // end the day for good, so a date that only one has told gives way to the one that the next three of the real-time
  // line tell; and if it has cleared the market, that is due again.
  bool TakeDate(TrDateW date, bool real_time);

  void LoadKernelRec(DayFiles& files);
  void SaveKernelRec(DayFiles& files);  // when it differs from the file
  void ForgetFile() { saved_ = 0; }     // while DayFiles::Writing

 private:
  struct Doubt {
    TrDateW before = 0, rival = 0;  // the date that was sure, and what packets have told since
    int told = 0;                   // by how many real-time ones in a row
  };
  std::optional<Doubt> doubt_;  // while only one packet has told DateJ

  std::uint64_t Fingerprint() const;
  std::uint64_t saved_ = 0;  // under DayFiles::Writing
};

TrClockTime TimeOfDay();
inline constexpr int kMostMinutesLate = 5;  // a machine's clock, before the first time packet
