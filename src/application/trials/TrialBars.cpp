#include "application/trials/TrialBars.h"

#include <algorithm>
#include <tuple>

#include "application/ToKOVA.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"

namespace {

constexpr int kWithDashes = 0, kDigitsOnly = 13;  // styles of dates

Ymd DayOf(PackedDateTime bar) { return TGxUnionDate::Decode(TGxDTU::DateWordOf(bar)); }

TArrayOfInteger NumbersIn(std::string text) {
  std::ranges::replace_if(
      text, [](char c) { return c < '0' || c > '9'; }, ' ');
  TArrayOfInteger numbers;
  for (const std::string& digits : Split(text, " "))
    if (const auto number = ParseInt(digits)) numbers.push_back(*number);
  return numbers;
}

}  // namespace

TrialBars::TrialBars(const TArrayOfSingle& newest_first, int period, int opening) : period_(period), opening_(opening) {
  for (auto bar = newest_first.rbegin(); bar != newest_first.rend(); ++bar)
    if (HasValue(*bar)) bars_.push_back(AsDateTime(*bar));
}

// Before its first trade of the day a security has bars already, at a price at which nobody could deal.
TrialBars TrialBars::Of(std::string_view id, int period) {
  TArrayOfSingle dates = KOVA().GetSeriesRange(0, period, id).dates;
  const TrDateW newest = TGxDTU::DateWordOf(KOVA().NewestTradedBar(period, id));
  std::erase_if(dates, [newest](float bar) { return TGxDTU::DateWordOf(AsDateTime(bar)) > newest; });
  return {dates, period, KOVA().OpeningMinute(id)};
}

bool TrialBars::OfMinutes() const { return TGxPRD::MinutesPerStep(period_) > 0; }

int TrialBars::MinuteOf(PackedDateTime bar) const {
  return opening_ + TGxDTU::TimeWordOf(bar) * TGxPRD::MinutesPerStep(period_);
}

std::string TrialBars::ReportText(PackedDateTime bar) const {
  const std::string day = TGxUnionDate::FormatDate(TGxDTU::DateWordOf(bar), kDigitsOnly);
  return OfMinutes() ? Format("%s %2.2d:%2.2d", day, MinuteOf(bar) / 60, MinuteOf(bar) % 60) : day;
}

TArrayOfString TrialBars::Texts() const {
  TArrayOfString texts;
  for (const PackedDateTime bar : bars_)
    texts.push_back(OfMinutes() ? ReportText(bar) : TGxUnionDate::FormatDate(TGxDTU::DateWordOf(bar), kWithDashes));
  return texts;
}

int TrialBars::DefaultStart() const {
  return bars_.empty() || OfMinutes() ? 0 : Find(std::to_string(std::max(DayOf(bars_.back()).year - 2, 0)));
}

int TrialBars::Find(std::string_view typed) const {
  TArrayOfInteger parts = NumbersIn(std::string(typed));
  if (!parts.empty() && parts[0] > 9999) {
    const Ymd day = TGxDTU::SplitYmd(parts[0]);
    parts[0] = day.year;
    parts.insert(parts.begin() + 1, {day.month, day.day});
  }
  parts.resize(5);
  const std::tuple wanted(parts[0] > 1911 ? parts[0] - 1911 : parts[0], parts[1], parts[2], parts[3], parts[4]);
  const auto found = std::ranges::find_if(bars_, [&](PackedDateTime bar) {
    const Ymd day = DayOf(bar);
    return std::tuple(day.year, day.month, day.day, MinuteOf(bar) / 60, MinuteOf(bar) % 60) >= wanted;
  });
  return std::min(static_cast<int>(found - bars_.begin()), Count() - 1);
}

TArrayOfSingle TrialBars::Range(int a, int b) const {
  TArrayOfSingle range;
  for (int i = std::min(std::max(a, b), Count() - 1); i >= std::max(std::min(a, b), 0); --i)
    range.push_back(AsElement(bars_[static_cast<std::size_t>(i)]));
  return range;
}
