#pragma once
// The dates by which the kernel knows that a new day has begun. Any thread may read them.
#include <atomic>

#include "feed/wire/packets.h"
#include "foundation/time/TGxUnionDate.h"

class DayFiles;

class KernelRecord {
 public:
  std::atomic<TrDateW> DateJ{0};  // of the newest time packet
  std::atomic<std::uint16_t> PacketTime{0};
  std::atomic<TrDateW> ClearDate{0};  // of the last market clear
  std::atomic<TrDateW> PrevTradeDate{0};
  std::atomic<TrDateW> JCounter{0};  // DateJ from a clear until the next save, else 0; the screens are told it

  TrDateW TradingDate() const;

  void LoadKernelRec(DayFiles& files);
  void SaveKernelRec(DayFiles& files);  // when it differs from the file
  void ForgetFile() { saved_ = 0; }     // while DayFiles::Writing

 private:
  std::uint64_t Fingerprint() const;
  std::uint64_t saved_ = 0;  // under DayFiles::Writing
};

TrClockTime TimeOfDay();
