#include "foundation/time/TGxUnionDate.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"

namespace {

enum class Year { Roc, Western, Short, None };
struct Style {
  int number;
  Year year;
  const char* format;  // of the year, if any, the month and the day; what it does not name is left out
};
constexpr Style kStyles[] = {
    {0, Year::Roc, "%d-%.2d-%.2d"},      {1, Year::Roc, "%d-%d-%d"},          {2, Year::Roc, "%d/%.2d/%.2d"},
    {3, Year::Roc, "%d/%d/%d"},          {4, Year::Roc, "%d年%.2d月%.2d日"},  {10, Year::Western, "%d-%.2d-%.2d"},
    {11, Year::Western, "%d/%.2d/%.2d"}, {12, Year::Roc, "%d%.2d"},           {13, Year::Roc, "%d%.2d%.2d"},
    {14, Year::Roc, "%d-%.2d"},          {15, Year::Western, "%d%.2d"},       {96, Year::None, "%.2d%.2d"},
    {97, Year::None, "%d/%d"},           {98, Year::None, "%.2d/%.2d"},       {777, Year::Western, "%d%.2d%.2d"},
    {778, Year::Short, "%d-%.2d"},       {9999, Year::Western, "%d%.2d%.2d"},
};

int Part(std::string_view text, std::size_t at, std::size_t length) {
  return at < text.size() ? ParseInt(text.substr(at, length), 0) : 0;
}

}  // namespace

TrDateW TGxUnionDate::Today() { return DateTimeToWord(Clock::Now()); }

bool TGxUnionDate::IsValidDay(int roc_year, int month, int day) {
  if (roc_year <= 0 || month < 1 || month > 12 || day < 0) return false;
  constexpr int kDays[] = {31, 28, 31, 30, 31, 30, 31, 31, 30, 31, 30, 31};
  return day <= kDays[month - 1] + (month == 2 && IsLeapYear(roc_year + 1911));
}

bool TGxUnionDate::IsValidDate(TrDateW date) {
  const auto [year, month, day] = Decode(date);
  return IsValidDay(year, month, day);
}

TrDateW TGxUnionDate::DateTimeToWord(DateTime t) {
  const Civil c = Clock::Split(t);
  return Encode(c.year, c.month, c.day);
}

DateTime TGxUnionDate::WordToDateTime(TrDateW date) {
  const auto [year, month, day] = Decode(date);
  if (day == 0 || !IsValidDate(date)) return kNoDateTime;
  return Clock::Join({.year = year + 1911, .month = month, .day = day});
}

TrDateW TGxUnionDate::TextToDate(std::string_view text, char separator) {
  const auto parts = Split(text, std::string_view(&separator, 1));
  if (parts.size() != 3) return 0;
  return Encode(ParseInt(parts[0], 0), ParseInt(parts[1], 0), ParseInt(parts[2], 0));
}

std::string TGxUnionDate::FormatDate(TrDateW date, int style) {
  if (date == kNoDate) return {};
  const auto found = std::ranges::find(kStyles, style, &Style::number);
  const auto& [number, shown, format] = found == std::end(kStyles) ? kStyles[0] : *found;
  const auto [year, month, day] = Decode(date);
  switch (shown) {
    case Year::Roc:
      return Format(format, year, month, day);
    case Year::Western:
      return Format(format, year + 1911, month, day);
    case Year::Short:
      return Format(format, (year + 1911) % 100, month, day);
    case Year::None:
      break;
  }
  return Format(format, month, day);
}

std::string TGxUnionDate::FormatDateTime(PackedDateTime value, int style) {
  if (value == kNoValueBits) return {};
  const TrDateW date = TGxDTU::DateWordOf(value);
  const TrTimeW time = TGxDTU::TimeWordOf(value);
  if (style == 888) return FormatDate(date, 0) + Format("%d", time);
  if (style == 999) return FormatDate(date, 0) + (time ? Format("_%d", time) : "");
  if (style < 666 || style > 673) return FormatDate(date, style);
  const bool roc = style == 668 || style == 669 || style >= 672;
  const std::string day = FormatDate(date, roc ? 13 : 9999);
  if (!time) return day;
  return day + (style < 670 ? "" : " ") + MinutesToText(kOpeningMinute, time, style % 2 ? 1 : 5, style < 670 ? 1 : 0);
}

PackedDateTime TGxUnionDate::ParseDateText(std::string_view text, int period) {
  const TrDateW date = Encode(Part(text, 0, 4), Part(text, 4, 2), Part(text, 6, 2));
  const int minutes = TGxDTU::MinutesOf(Part(text, 8, 2), Part(text, 10, 2), kOpeningMinute);
  const int step = TGxPRD::MinutesPerStep(period);
  const int time = step ? std::clamp(minutes / step, 1, TGxPRD::StepsPerDay(period)) : 0;
  return static_cast<PackedDateTime>(date) << 16 | static_cast<PackedDateTime>(time);
}

std::string TGxUnionDate::MinutesToText(int base, int index, int step, int mode) {
  const int minutes = base + index * step;
  return Format(mode == 1 ? "%.2d%.2d" : "%.2d:%.2d", minutes / 60, minutes % 60);
}

std::string TGxUnionDate::DateRangeToText(PackedDateTime start, PackedDateTime end, int style) {
  const TrDateW last = TGxDTU::DateWordOf(end);
  if (!IsValidDate(last)) return {};
  if (Decode(last).day == 0) style = style == 98 ? 15 : 14;
  const TrDateW first = TGxDTU::DateWordOf(start);
  if (first == last || !IsValidDate(first)) return FormatDate(last, style);
  return FormatDate(std::min(first, last), style) + "~" + FormatDate(std::max(first, last), style);
}
