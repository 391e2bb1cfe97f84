#include <algorithm>
#include <cmath>
#include <map>
#include <numeric>

#include "sample/folder/Output.h"
#include "sample/market/Random.h"
#include "sample/market/trades.h"

namespace sample {
namespace {

// The provider's files have room for five and a half hours.
using FiveMinuteDay = TrRealBars<std::uint8_t, 66>;
using OneMinuteDay = TrRealBars<U16, 330>;
static_assert(sizeof(FiveMinuteDay) == 1323 && sizeof(OneMinuteDay) == 6604);

constexpr std::uint16_t kMostBars = 10'000;

void WritePeriod(Output& out, std::string_view family, const Security& s, const TarStkData& bars) {
  out.File(Output::NameOf(family, s, ".A"), BytesOfAll(bars),
           {kMostBars, static_cast<std::uint16_t>(bars.size()), 0, 0, 0, 0, 0});
}

// Of an index, by the minute: most of it early and late.
std::vector<double> Turnovers(const Security& index, const TrSTKDATA& bar, std::uint32_t seed) {
  Random random(seed, "turnover", index.id, bar.Date);
  std::vector<double> minutes((kClosing - kOpening) / 60);
  for (double x = 0; double& minute : minutes) {
    minute = (0.5 + 2.2 * std::exp(-9 * x) + 1.2 * std::exp(14 * (x - 1))) * std::exp(random.Normal() * 0.3);
    x += 1.0 / static_cast<double>(minutes.size());
  }
  const double sum = std::accumulate(minutes.begin(), minutes.end(), 0.0);
  for (double& minute : minutes) minute *= bar.Volume / sum;
  return minutes;
}

template <class Day>
Day MinuteRecord(TrDateW date, std::vector<TrRealItem> items, const std::vector<double>& turnovers) {
  for (std::size_t minute = 0; minute < turnovers.size(); ++minute) {
    F32& volume = items[minute * items.size() / turnovers.size()].Volume;
    volume = static_cast<float>(volume + turnovers[minute]);
  }
  Day day{};
  day.Date = date;
  day.ItemCount = static_cast<std::conditional_t<sizeof day.ItemCount == 1, std::uint8_t, std::uint16_t>>(items.size());
  std::ranges::copy(items, day.Items);
  return day;
}

TrPQLDATA PriceVolumeRecord(TrDateW date, const std::vector<Trade>& trades) {
  std::map<float, int, std::greater<>> levels;
  for (const Trade& trade : trades) levels[trade.price] += trade.volume;
  TrPQLDATA record{};
  record.Date = date;
  const int count = static_cast<int>(levels.size()),
            merged = (count + 99) / 100;  // neighbours, when there are too many
  for (int i = 0; const auto& [price, volume] : levels) {
    const int level = i++ / merged;
    record.LevelPrices[level] = price;
    record.LevelVolumes[level] = record.LevelVolumes[level] + static_cast<float>(volume);
    record.LevelCount = static_cast<std::int16_t>(level + 1);
  }
  return record;
}

void WriteInsideDays(Output& out, const Market& market, const Security& s) {
  const Recipe& recipe = market.Made();
  const int price_volume_days = s.InStockList() ? recipe.price_volume_days : 0;
  std::vector<FiveMinuteDay> fives;
  std::vector<OneMinuteDay> ones;
  std::vector<TrPQLDATA> price_volumes;
  for (int ago = std::min<int>(std::ssize(s.days), std::max(recipe.minute_days, price_volume_days)); ago > 0; --ago) {
    const TrSTKDATA& bar = s.days.end()[-ago];
    const std::vector<Trade> trades = TradesOfBar(
        s, bar, ago <= recipe.minute_days ? std::max(500, recipe.trades / recipe.stocks * 2) : 150, recipe.seed);
    if (ago <= price_volume_days) price_volumes.push_back(PriceVolumeRecord(bar.Date, trades));
    if (ago > recipe.minute_days) continue;
    const std::vector<double> turnovers = s.members.empty() ? std::vector<double>() : Turnovers(s, bar, recipe.seed);
    fives.push_back(MinuteRecord<FiveMinuteDay>(bar.Date, MinuteItems(s, trades, 5), turnovers));
    ones.push_back(MinuteRecord<OneMinuteDay>(bar.Date, MinuteItems(s, trades, 1), turnovers));
  }
  out.Dated("REALDATA", s, ".8", fives);
  out.Dated("REALDATA", s, ".1M", ones);
  out.Dated("PQLDATA", s, "", price_volumes);
}

// How many listed stocks rose, fell and stayed, and how many lots they traded.
void WriteBreadth(Output& out, const Market& market) {
  const std::vector<TrDateW>& dates = market.Dates();
  std::vector<TrUDDATA> counts(dates.size());
  std::vector<TrSHEETDATA> lots(dates.size());
  for (const int member : market[kListedIndex].members)
    for (int d = 0; const TrSTKDATA& bar : market.Securities()[member].days) {
      while (dates[d] != bar.Date) ++d;
      counts[d].Date = lots[d].Date = bar.Date;
      U16& count = bar.Change > 0 ? counts[d].Count1 : bar.Change < 0 ? counts[d].Count2 : counts[d].Count3;
      count = static_cast<std::uint16_t>(count + 1);
      lots[d].SheetValue = lots[d].SheetValue + bar.Volume;
    }
  const TArrayOfWord header = {static_cast<std::uint16_t>(dates.size()), 0};
  out.File("STKDATA/UPDOWN", BytesOfAll(counts), header);
  out.File("STKDATA/SHEET", BytesOfAll(lots), header);
}

}  // namespace

void WriteBars(Output& out, const Market& market) {
  for (const Security& s : market.Securities()) {
    if (s.days.empty()) continue;
    WritePeriod(out, "STKDATA", s, s.days);
    WritePeriod(out, "STKDATA.WEK", s, MergedBars(s.days, 1));
    WritePeriod(out, "STKDATA.MON", s, MergedBars(s.days, 2));
    WriteInsideDays(out, market, s);
  }
  WriteBreadth(out, market);
}

}  // namespace sample
