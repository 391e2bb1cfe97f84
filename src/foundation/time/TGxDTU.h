#pragma once
// Date-time values: their order, packing and stepping, and how far the trading day has come.
#include <optional>
#include <string_view>

#include "foundation/time/TGxUnionDate.h"

namespace TGxDTU {

// 1: a is later, -1: earlier, 0: the same, -2: one of them is none or they are of different kinds. A bare time is
// later than anything else, and a whole month is the same as each of its days.
int CompareDateTime(PackedDateTime a, PackedDateTime b);

constexpr PackedDateTime PackDateTime(TrDateW date, TrTimeW time) {
  return date < 20001 ? date : static_cast<PackedDateTime>(date) << 16 | time;
}
constexpr bool IsTimeValue(PackedDateTime value) { return value >= 10001 && value <= 19999; }
constexpr TrDateW DateWordOf(PackedDateTime value) { return static_cast<TrDateW>(value >> 16); }  // none: kNoDate
constexpr TrTimeW TimeWordOf(PackedDateTime value) { return static_cast<TrTimeW>(value); }

// The same day and time a month or a year before; the day is not checked: a month before 31 March is "31 February".
std::optional<PackedDateTime> TryMonthBefore(PackedDateTime value);
std::optional<PackedDateTime> TryYearBefore(PackedDateTime value);
PackedDateTime YearBefore(PackedDateTime value);  // none stays none

float DateToNumber(PackedDateTime value);          // ROC year, month and day as 1130717; none stays none
PackedDateTime NumberToDateTime(double yyyymmdd);  // with a ROC or a western year; a float cannot hold the latter
constexpr Ymd SplitYmd(int yyyymmdd) { return {yyyymmdd / 10000, yyyymmdd % 10000 / 100, yyyymmdd % 100}; }

// Exchanges the two when both are dates and b's is the later one, or both are not and a is the greater number.
void OrderPair(PackedDateTime& a, PackedDateTime& b);

// The position that the trading day `date` has reached in bars of that period: the date above a count from 09:00.
// The periods 3 to 10 count steps of five minutes (54 a day), 11 to 13 minutes (270), 99 is hour * 64 + minute.
// Any day but today, and today before 09:00, counts as full.
PackedDateTime BarsSoFarToday(int period, TrDateW date);

constexpr std::uint32_t TimeColor(PackedDateTime value) {  // tells neighbouring years apart in a column of dates
  return value & 1u << 25 ? 0x00FF00 : 0x00FFFF;
}

inline Civil DecodeDate(DateTime t) { return Clock::Split(t); }
inline Civil DecodeTime(DateTime t) { return Clock::Split(t); }
constexpr int MinutesOf(int hour, int minute, int offset) { return hour * 60 + minute - offset; }
constexpr int SecondsOf(int hour, int minute, int second, int offset) {
  return hour * 3600 + minute * 60 + second - offset;
}

int FileAgeOf(std::string_view file);        // when it was written, packed as file systems do it; -1: missing
DateTime FileDateOf(std::string_view file);  // the same as a date; kNoDateTime: missing

}  // namespace TGxDTU
