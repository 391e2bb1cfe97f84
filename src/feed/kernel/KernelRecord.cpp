#include "feed/kernel/KernelRecord.h"

#include <utility>

#include "feed/kernel/DayFiles.h"
#include "foundation/values/utility_compare.h"

namespace {

constexpr std::string_view kFile = "KERNELREC.DB";

struct TrKernelRec {
  U16 DateJ, PacketTime, ClearDate, PrevTradeDate, JCounter;
  std::uint8_t Reserved[1014];
};
static_assert(sizeof(TrKernelRec) == 1024);

TrDateW DaysFromNow(int days) { return TGxUnionDate::DateTimeToWord(Clock::Now() + std::chrono::days(days)); }

constexpr int kMinutesOfDay = 24 * 60;

}  // namespace

TrDateW KernelRecord::TradingDate() const {
  if (const TrDateW date = ClearDate) return date;
  if (const TrDateW date = PrevTradeDate) return date;
  return DaysFromNow(-1);
}

int KernelRecord::LatestMinute() const {
  return TradingDate() == TGxUnionDate::Today() ? TimeOfDay().Minutes() : kMinutesOfDay;
}

int KernelRecord::HeardMinute() const {
  const DateTime heard = HeardAt;
  const TrDateW date = TGxUnionDate::DateTimeToWord(heard), trading_date = TradingDate();
  if (date < trading_date) return -1;
  const Civil time = Clock::Split(heard);
  return date == trading_date ? time.hour * 60 + time.minute : kMinutesOfDay;
}

bool KernelRecord::TakeDate(TrDateW date, bool real_time) {
  constexpr int kWitnesses = 3;
  if (date > DateJ) {
    doubt_ = Doubt{doubt_ ? doubt_->before : DateJ.load()};
  } else if (date == DateJ) {
    doubt_.reset();
  } else {
    if (!doubt_ || !real_time || date < doubt_->before) return false;
    if (std::exchange(doubt_->rival, date) != date) doubt_->told = 0;
    if (++doubt_->told < kWitnesses) return false;
    doubt_.reset();
    if (ClearDate > date) ClearDate = 0;
  }
  DateJ = date;
  IsDated = true;
  return true;
}

std::uint64_t KernelRecord::Fingerprint() const {
  return std::uint64_t{DateJ} << 32 | std::uint64_t{PacketTime} << 16 | ClearDate;
}

void KernelRecord::LoadKernelRec(DayFiles& files) {
  Bytes bytes = files.Load(kFile);
  bytes.resize(sizeof(TrKernelRec));
  const TrKernelRec& record = *RecordIn<TrKernelRec>(bytes);
  // A date in the future came from a wrong packet, and would keep every real day from beginning.
  const auto believed = [tomorrow = DaysFromNow(1)](TrDateW date) { return date > tomorrow ? TrDateW{0} : date; };
  DateJ = believed(record.DateJ);
  PacketTime = record.PacketTime;
  const Civil time = TGxU::DecodeFileTime(record.PacketTime);
  HeardAt = TGxUnionDate::WordToDateTime(DateJ) + std::chrono::minutes(time.hour * 60 + time.minute);
  ClearDate = believed(record.ClearDate);
  PrevTradeDate = record.PrevTradeDate;
  saved_ = Fingerprint();
}

void KernelRecord::SaveKernelRec(DayFiles& files) {
  const auto writing = files.Writing();
  JCounter = 0;
  const std::uint64_t fingerprint = Fingerprint();
  if (fingerprint == saved_) return;
  TrKernelRec record{};
  record.DateJ = DateJ;
  record.PacketTime = PacketTime;
  record.ClearDate = ClearDate;
  record.PrevTradeDate = PrevTradeDate;
  if (files.Save(kFile, BytesOf(record))) saved_ = fingerprint;
}

TrClockTime TimeOfDay() {
  const Civil now = Clock::Split(Clock::Now());
  return TrClockTime::Of(now.hour, now.minute, now.second);
}
