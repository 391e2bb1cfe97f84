#pragma once
// The packed date word that keys every dated record.
#include <cstdint>
#include <string>
#include <string_view>

#include "foundation/Series.h"
#include "foundation/time/Clock.h"

// Bits 15-9 the year counted from 1911 (ROC year), bits 8-5 the month, bits 4-0 the day. Day 0 is a whole month.
using TrDateW = std::uint16_t;
inline constexpr TrDateW kNoDate = 0xFFFF;

// What stands below the date in a date-time value: its meaning is that of the series, most often the bar's end
// counted from 09:00 in minutes or in steps of five minutes.
using TrTimeW = std::uint16_t;

// A date word above a time word; from 10001 to 19999 a bare time without a date; kNoValueBits: none.
using PackedDateTime = std::uint32_t;

// Series carry such values as the bits of their floats.
constexpr PackedDateTime AsDateTime(float element) { return std::bit_cast<PackedDateTime>(element); }
constexpr float AsElement(PackedDateTime value) { return std::bit_cast<float>(value); }

struct Ymd {
  int year = 0, month = 0, day = 0;
  bool operator==(const Ymd&) const = default;
};

namespace TGxUnionDate {

constexpr Ymd Decode(TrDateW date) { return {date >> 9, date >> 5 & 15, date & 31}; }  // with the ROC year
constexpr TrDateW Encode(int year, int month, int day) {                               // a ROC or a western year
  return static_cast<TrDateW>((year > 1911 ? year - 1911 : year) << 9 | month << 5 | day);
}
constexpr bool IsDateWord(int word) { return word > 10000; }  // a time word is lower
TrDateW Today();

constexpr bool IsLeapYear(int year) { return year % 400 == 0 || (year % 4 == 0 && year % 100 != 0); }
bool IsValidDay(int roc_year, int month, int day);  // day 0 too
bool IsValidDate(TrDateW date);                     // a whole month too

TrDateW DateTimeToWord(DateTime t);
DateTime WordToDateTime(TrDateW date);  // kNoDateTime for a whole month and for what is no date

TrDateW TextToDate(std::string_view text, char separator);  // "113-07-17" or "2024-07-17"; 0 unless it has three parts

// Styles of the ROC year: 0 "113-07-17", 1 "113-7-17", 2 "113/07/17", 3 "113/7/17", 4 "113年07月17日", 12 "11307",
// 13 "1130717", 14 "113-07"; of the western year: 10 "2024-07-17", 11 "2024/07/17", 15 "202407", 777 and 9999
// "20240717", 778 "24-07"; without a year: 96 "0717", 97 "7/17", 98 "07/17". Any other style is 0; kNoDate gives "".
std::string FormatDate(TrDateW date, int style);

// The same for the date half. Styles 666 to 673 are 9999 (668, 669, 672, 673: 13) followed by the time, when there
// is one: "0930", from 670 on " 09:30"; the even ones count it in steps of five minutes, the odd ones in minutes.
// 888 and 999 are 0 followed by the plain time word, 999 with "_" between them and only when there is one.
std::string FormatDateTime(PackedDateTime value, int style);
inline std::string FormatDateTimeEx(int style, PackedDateTime value) { return FormatDateTime(value, style); }

// "YYYYMMDDhhmm"; the time half is the bar of that period, 0 for days, weeks and months.
PackedDateTime ParseDateText(std::string_view text, int period);

std::string MinutesToText(int base, int index, int step, int mode);  // mode 1 "0930", else "09:30"

// "113-07-01~113-07-17"; one date when both are the same or the first is none; "" without an end.
std::string DateRangeToText(PackedDateTime start, PackedDateTime end, int style);

}  // namespace TGxUnionDate
