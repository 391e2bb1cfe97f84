#include "sample/market/Market.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "sample/market/cast.h"
#include "sample/market/day_bars.h"

namespace sample {
namespace {

std::chrono::local_days DayOf(TrDateW date) {
  return std::chrono::floor<std::chrono::days>(TGxUnionDate::WordToDateTime(date));
}

bool Holiday(TrDateW date) {
  const Ymd d = TGxUnionDate::Decode(date);
  const int day = d.month * 100 + d.day;
  return day == 101 || day == 228 || day == 404 || day == 501 || day == 1010;
}

std::vector<TrDateW> TradingDaysBefore(TrDateW date, int count) {
  std::vector<TrDateW> dates;
  while (std::ssize(dates) < count)
    if (date = NewestWeekday(AddDays(date, -1)); !Holiday(date)) dates.push_back(date);
  std::ranges::reverse(dates);
  return dates;
}

}  // namespace

int WeekdayOf(TrDateW date) { return static_cast<int>(std::chrono::weekday(DayOf(date)).c_encoding()); }
TrDateW AddDays(TrDateW date, int days) { return TGxUnionDate::DateTimeToWord(DayOf(date) + std::chrono::days(days)); }

TrDateW NewestWeekday(TrDateW not_after) {
  const int weekday = WeekdayOf(not_after);
  return AddDays(not_after, weekday == 0 ? -2 : weekday == 6 ? -1 : 0);
}

Market::Market(const Recipe& recipe)
    : recipe_(recipe),
      dates_(TradingDaysBefore(recipe.today, recipe.days)),
      securities_(Cast(recipe)),
      brokers_(BrokerCast()),
      dealers_(DealerCast()) {
  LiveThrough(securities_, dates_, recipe_);
  for (std::size_t i = 0; i < securities_.size(); ++i) places_[securities_[i].id] = i;
}

std::vector<const Security*> Market::OfKind(Kind kind) const {
  std::vector<const Security*> found;
  for (const Security& s : securities_)
    if (s.kind == kind) found.push_back(&s);
  return found;
}

const Security* Market::Find(std::string_view id) const {
  const auto place = places_.find(std::string(id));
  return place == places_.end() ? nullptr : &securities_[place->second];
}

const Security& Market::operator[](std::string_view id) const {
  const Security* found = Find(id);
  if (!found) throw std::out_of_range("the sample market has no security " + std::string(id));
  return *found;
}

const Security& Market::Future(int i) const {
  return (*this)[Format("95%2.2d", (FrontMonth(Today()).month + i - 1) % 12 + 1)];
}

const Security& Market::Option(bool call) const {
  const auto letter = static_cast<char>((call ? 'A' : 'M') + Future().month - 1);
  return (
      *this)[Format("TXO%s%d", std::string(1, letter), RoundToInteger((*this)[kListedIndex].reference / 100) * 100)];
}

const Market& SmallMarket() {
  static const Market market;
  return market;
}

TarStkData MergedBars(const TarStkData& days, int period) {
  const auto key = [&](TrDateW date) -> std::int64_t {  // day 0 was a Thursday
    return period == 1 ? (DayOf(date).time_since_epoch().count() + 3) / 7 : date >> 5;
  };
  TarStkData bars;
  std::int64_t current = -1;
  for (const TrSTKDATA& day : days) {
    if (const std::int64_t k = key(day.Date); k != std::exchange(current, k)) {
      bars.push_back(day);
      continue;
    }
    TrSTKDATA& bar = bars.back();
    bar.Date = day.Date, bar.Close = day.Close;
    bar.High = std::max<float>(bar.High, day.High), bar.Low = std::min<float>(bar.Low, day.Low);
    bar.Change = bar.Change + day.Change, bar.Volume = bar.Volume + day.Volume;
    bar.TradeCount = bar.TradeCount + day.TradeCount;
    bar.InnerVolume = bar.InnerVolume + day.InnerVolume, bar.OuterVolume = bar.OuterVolume + day.OuterVolume;
  }
  return bars;
}

}  // namespace sample
