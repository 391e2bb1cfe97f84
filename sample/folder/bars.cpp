#include <algorithm>
#include <map>

#include "sample/folder/Output.h"
#include "sample/market/trades.h"

namespace sample {
namespace {

// The provider's files have room for five and a half hours.
using FiveMinuteDay = TrRealBars<std::uint8_t, 66>;
using OneMinuteDay = TrRealBars<U16, 330>;
static_assert(sizeof(FiveMinuteDay) == 1323 && sizeof(OneMinuteDay) == 6604);

constexpr int kTradesOfPastDay = 500;
constexpr std::uint16_t kMostBars = 10'000;

void WritePeriod(Output& out, std::string_view family, const Security& s, const TarStkData& bars) {
  out.File(Output::NameOf(family, s, ".A"), BytesOf(bars),
           {kMostBars, static_cast<std::uint16_t>(bars.size()), 0, 0, 0, 0, 0});
}

template <class Day>
Day MinuteRecord(const Security& s, const TrSTKDATA& bar, const std::vector<Trade>& trades, int minutes) {
  std::vector<TrRealItem> items = MinuteBars(s, trades, minutes);
  if (!s.members.empty()) {  // an index: its turnover, most of it early and late
    const auto share = [&](double slot) {
      const double x = slot / static_cast<double>(items.size());
      return x * (2.1 + x * (-2.7 + 1.6 * x));
    };
    for (int i = 0; TrRealItem & item : items)
      item.Volume = static_cast<float>(bar.Volume * (share(i + 1) - share(i))), ++i;
  }
  Day day{};
  day.Date = bar.Date;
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
    const std::vector<Trade> trades =
        TradesOfBar(s, bar, ago <= recipe.minute_days ? kTradesOfPastDay : 150, recipe.seed);
    if (ago <= price_volume_days) price_volumes.push_back(PriceVolumeRecord(bar.Date, trades));
    if (ago > recipe.minute_days) continue;
    fives.push_back(MinuteRecord<FiveMinuteDay>(s, bar, trades, 5));
    ones.push_back(MinuteRecord<OneMinuteDay>(s, bar, trades, 1));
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
  out.File("STKDATA/UPDOWN", BytesOf(counts), header);
  out.File("STKDATA/SHEET", BytesOf(lots), header);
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
