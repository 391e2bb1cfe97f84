#include "foundation/time/TGxDTU.h"

#include <algorithm>

#include "foundation/files/TGxSYSINFO.h"
#include "foundation/time/TGxPRD.h"

namespace {

std::optional<PackedDateTime> Before(PackedDateTime value, int months) {
  if (value == kNoValueBits) return {};
  const auto [year, month, day] = TGxUnionDate::Decode(TGxDTU::DateWordOf(value));
  const int earlier = year * 12 + month - 1 - months;
  const TrDateW date = TGxUnionDate::Encode(earlier / 12, earlier % 12 + 1, day);
  return static_cast<PackedDateTime>(date) << 16 | TGxDTU::TimeWordOf(value);
}

template <class T>
int Order(T a, T b) {
  return (a > b) - (a < b);
}

}  // namespace

int TGxDTU::CompareDateTime(PackedDateTime a, PackedDateTime b) {
  if (a == kNoValueBits || b == kNoValueBits) return -2;
  if (IsTimeValue(a)) return IsTimeValue(b) ? Order(a, b) : 1;
  if (IsTimeValue(b)) return -1;
  const TrDateW day_a = DateWordOf(a), day_b = DateWordOf(b);
  if (day_a < 10000 && day_b < 10000) return Order(day_b, day_a);  // bars counted back from today
  if (day_a <= 20000 || day_b <= 20000) return -2;
  const bool months = (day_a & 31) == 0 || (day_b & 31) == 0;
  return months ? Order(day_a >> 5, day_b >> 5) : Order(a, b);
}

std::optional<PackedDateTime> TGxDTU::TryMonthBefore(PackedDateTime value) { return Before(value, 1); }
std::optional<PackedDateTime> TGxDTU::TryYearBefore(PackedDateTime value) { return Before(value, 12); }
PackedDateTime TGxDTU::YearBefore(PackedDateTime value) { return Before(value, 12).value_or(kNoValueBits); }

float TGxDTU::DateToNumber(PackedDateTime value) {
  if (value == kNoValueBits) return kNoValue;
  const auto [year, month, day] = TGxUnionDate::Decode(DateWordOf(value));
  return static_cast<float>(year * 10000 + month * 100 + day);
}

PackedDateTime TGxDTU::NumberToDateTime(double yyyymmdd) {
  const auto [year, month, day] = SplitYmd(RoundToInteger(yyyymmdd));
  return PackDateTime(TGxUnionDate::Encode(year, month, day), 0);
}

void TGxDTU::OrderPair(PackedDateTime& a, PackedDateTime& b) {
  const TrDateW day_a = DateWordOf(a), day_b = DateWordOf(b);
  const bool dates = day_a > 10000 && day_b > 10000;
  const bool plain = day_a < 10000 && day_b < 10000;
  if ((dates && day_b > day_a) || (plain && a > b)) std::swap(a, b);
}

PackedDateTime TGxDTU::BarsSoFarToday(int period, TrDateW date) {
  const auto at = [date](int bars) {
    return static_cast<PackedDateTime>(date) << 16 | static_cast<PackedDateTime>(bars);
  };
  const int full = period == 99 ? 13 * 64 + 30 : TGxPRD::StepsPerDay(period);

  const DateTime t = Clock::Now();
  const Civil now = Clock::Split(t);
  const int minutes = MinutesOf(now.hour, now.minute, kOpeningMinute);
  if (full == 0 || date != TGxUnionDate::DateTimeToWord(t) || minutes < 0 || minutes >= kSessionMinutes)
    return at(full);
  if (period == 99) return at(now.hour * 64 + now.minute);
  const int bar = TGxPRD::MinutesPerBar(period);
  const int begun = (std::max(1, minutes) - 1) / bar + 1;
  return at(std::min(full, begun * bar / TGxPRD::MinutesPerStep(period)));
}

int TGxDTU::FileAgeOf(std::string_view file) {
  const auto times = Files::FileTimes(file);
  if (!times) return -1;
  const Civil t = Clock::Split(times->written);
  return (t.year - 1980) << 25 | t.month << 21 | t.day << 16 | t.hour << 11 | t.minute << 5 | t.second / 2;
}

DateTime TGxDTU::FileDateOf(std::string_view file) { return TGxSYSINFO::GetFileTimes(file).written; }
