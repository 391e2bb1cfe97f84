// Figures over the request's range of dates. Their line has one value, at the range's last bar.
#include <functional>

#include "calc_manager/codes/brokers.h"
#include "foundation/market/calc_codes.h"

namespace {

using namespace code;

using Figure = std::optional<double>;

TArrayOfSingle AtLastBar(const OwnCall& call, Figure figure) {
  const int last = BarsWithin(call.bars(), call.request.range).last;
  if (!figure || last < 0) return {};
  TArrayOfSingle line = call.Gaps();
  line[last] = static_cast<float>(*figure);
  return line;
}

Figure At(const TArrayOfSingle& line, int bar) {
  return bar >= 0 && bar < std::ssize(line) && HasValue(line[bar]) ? Figure(line[bar]) : std::nullopt;
}

Figure At(const OwnCall& call, int code, int bar) {
  const float value = call.evaluation.ValueAt(code, bar);
  return HasValue(value) ? Figure(value) : std::nullopt;
}

Figure Sum(const TArrayOfSingle& line, BarSpan window) {
  Figure sum;
  for (int bar = window.first; bar <= window.last; ++bar)
    if (const Figure value = At(line, bar)) sum = sum.value_or(0) + *value;
  return sum;
}

// ---- Who counts as a major player

enum Who {
  kByLots,    // the main force, as its own records have it
  kByRank,    // each day the brokers with the largest net buying and net selling
  kByShare,   // each day the brokers with a noticeable part of the volume
  kTheBroker  // of the request's tag
};
constexpr std::size_t kRanks = 15;
constexpr double kNoticeableShare = 0.01;

Trades LargestNets(const TrBRKDATA& day) {
  const auto net = [](const TrInOutItem& item) { return item.BuyVolume - item.SellVolume; };
  std::vector<TrInOutItem> items(std::begin(day.Items), std::end(day.Items));
  std::erase_if(items, [&](const TrInOutItem& item) { return net(item) == 0; });
  std::ranges::stable_sort(items, std::greater(), net);
  Trades sum;
  for (std::size_t i = 0; i < items.size(); ++i) {
    const Trades trades = Trades::Of(items[i]);
    const double lots = std::abs(trades.Net());
    if (trades.Net() > 0 && i < kRanks) sum += {lots, 0, lots * trades.BuyingPrice(), 0};
    if (trades.Net() < 0 && i + kRanks >= items.size()) sum += {0, lots, 0, lots * trades.SellingPrice()};
  }
  return sum;
}

Trades NoticeableTrades(const TrBRKDATA& day, float volume) {
  Trades sum;
  for (const TrInOutItem& item : day.Items)
    if (item.BuyVolume + item.SellVolume >= volume * kNoticeableShare) sum += Trades::Of(item);
  return sum;
}

std::optional<Trades> TradesOf(Who who, const OwnCall& call, Evaluation& days, BarSpan window) {
  if (who == kTheBroker) return TradesOfBrokers(call, days.bars(), window);
  std::optional<Trades> sum;
  if (who == kByLots) {
    const TArrayOfSingle &bought = days.Get(kMainBought), &sold = days.Get(kMainSold),
                         &price = days.Get(kFourPriceMean);
    for (int bar = window.first; bar <= window.last; ++bar)
      if (const Figure b = At(bought, bar), s = At(sold, bar), p = At(price, bar); b && s && p)
        Add(sum, {*b, *s, *b * *p, *s * *p});
  } else {
    ForEachRecord<TrBRKDATA>(
        call.File(history::kEachBroker).get(), days.bars(), window, [&](int bar, const TrBRKDATA& day) {
          Add(sum, who == kByRank ? LargestNets(day) : NoticeableTrades(day, days.bars().volume[bar]));
        });
  }
  return sum;
}

struct TradeCodes {
  Who who;
  int bought, sold, net, paid, got, buying_price, selling_price;
};
constexpr TradeCodes kTradeCodes[] = {
    {kByLots, 0xA8015, 0xA8016, kRangeMainNet, 0xA8037, 0xA8038, 0xA8204, 0xA8205},
    {kByRank, 0xA802F, 0xA8030, 0xA8039, 0xA8033, 0xA8034, 0xA8206, 0xA8207},
    {kByShare, 0xA8031, 0xA8032, 0xA803A, 0xA8035, 0xA8036, 0xA8208, 0xA8209},
    {kTheBroker, kRangeBrokerBought, kRangeBrokerSold, kRangeBrokerNet, -1, -1, kRangeBrokerBuyPrice,
     kRangeBrokerSellPrice},
};

Figure TradeFigure(const OwnCall& call, Evaluation& days, BarSpan window) {
  switch (call.code) {
    case kRangeForeignNet:
      return Sum(days.Get(kForeignNet), window);
    case kRangeTrustNet:
      return Sum(days.Get(kTrustNet), window);
    case kRangeDealerNet:
      return Sum(days.Get(kDealerNet), window);
    case kRangeVolume:
      return Sum(days.Get(kVolume), window);
    case kRangeBrokerNetShare:
    case kRangeBrokerLockedShare: {
      const auto trades = TradesOf(kTheBroker, call, days, window);
      if (!trades) return {};
      const bool of_own = call.code == kRangeBrokerNetShare;
      return Percent(trades->Net(),
                     of_own ? trades->bought + trades->sold : Sum(days.Get(kVolume), window).value_or(0));
    }
  }
  for (const TradeCodes& row : kTradeCodes) {
    const int codes[] = {row.bought, row.sold, row.net, row.paid, row.got, row.buying_price, row.selling_price};
    const auto place = std::ranges::find(codes, call.code);
    if (place == std::end(codes)) continue;
    const auto t = TradesOf(row.who, call, days, window);
    if (!t) return {};
    const double figures[] = {t->bought, t->sold, t->Net(), t->paid, t->got, t->BuyingPrice(), t->SellingPrice()};
    return figures[place - codes];
  }
  return {};
}

}  // namespace

TArrayOfSingle RangeStatistic(const OwnCall& call) {
  enum End { kStart, kEnd, kChangeInPercent };
  constexpr struct {
    int code, field;
    End end;
  } kStatistics[] = {
      {kStartClose, kClose, kStart},
      {kEndClose, kClose, kEnd},
      {kCloseGrowth, kClose, kChangeInPercent},
      {kStartReference, kReference, kStart},
      {kEndReference, kReference, kEnd},
      {kStartLimitUp, kLimitUp, kStart},
      {kEndLimitUp, kLimitUp, kEnd},
      {kStartLimitDown, kLimitDown, kStart},
      {kEndLimitDown, kLimitDown, kEnd},
      {kStartVolume, kVolume, kStart},
      {kEndVolume, kVolume, kEnd},
      {kVolumeGrowth, kVolume, kChangeInPercent},
  };
  const Bars& bars = call.bars();
  const auto [from, to] = std::minmax(call.request.range.start, call.request.range.end);
  const BarSpan window = BarsAsked(bars, call.request.range);
  for (const auto& [code, field, end] : kStatistics) {
    if (code != call.code || window.size() < 1) continue;
    const auto at = [&, field = field](int bar, PackedDateTime date) {
      const bool untraded = field == kVolume && BarsWithin(bars, {date, date}).size() < 1;
      return untraded ? Figure(0) : At(call, field, bar);
    };
    const Figure first = at(window.first, from), last = at(window.last, to);
    if (end != kChangeInPercent) return AtLastBar(call, end == kStart ? first : last);
    if (first && last) return AtLastBar(call, Percent(*last - *first, *first));
  }
  return {};
}

TArrayOfSingle OverDayWindow(const OwnCall& call, DayWindow window) {
  const Bars& bars = call.bars();
  int last = BarsWithin(bars, call.request.range).last;
  if (last >= 0 && bars.IsUntraded(last)) --last;
  const int first = bars.NotEarlierThan(StartOfDay(window.day)), known = bars.NotLaterThan(StartOfDay(window.day));
  switch (window.use) {
    case DayWindow::kSince:
    case DayWindow::kMeanSince: {
      if (first > last) return {};
      const auto count = static_cast<float>(last - first + 1);
      const Figure value = At(call.evaluation.Get(call.code, {count}), last);
      return AtLastBar(call, value && window.use == DayWindow::kMeanSince ? *value / count : value);
    }
    case DayWindow::kOfDay:
      if (known < 0 || bars.date(known) != window.day) return {};
      return AtLastBar(call, At(call, call.code, known));
    case DayWindow::kLastKnown: {
      const Figure value = At(call, call.code, known);
      return AtLastBar(call, value || known < 0 || !bars.IsUntraded(known) ? value : At(call, call.code, known - 1));
    }
  }
  return {};
}

TArrayOfSingle RangeTrades(const OwnCall& call) {
  Evaluation& days = call.evaluation.Traded().InPeriod(Period::kDay);
  const OwnCall in_days{call.request, days, call.code, call.par};
  return AtLastBar(call, TradeFigure(in_days, days, BarsWithin(days.bars(), call.request.range)));
}

// The net lots of the last days. Ranking the brokers of a day is slow, so only the bars of the request get a value, and
// the one that stands for an untraded day.
TArrayOfSingle RecentMajorTrades(const OwnCall& call) {
  const Who who = call.code == kRecentNetByLots ? kByLots : call.code == kRecentNetByRank ? kByRank : kByShare;
  const BarSpan asked = BarsWithin(call.bars(), call.request.range);
  int first = std::max(std::min(asked.first, asked.last), 0);
  if (first > 0 && call.bars().IsUntraded(first)) --first;
  TArrayOfSingle line = call.Gaps();
  for (int bar = first; bar <= asked.last; ++bar)
    if (const auto trades = TradesOf(who, call, call.evaluation.Traded(), {std::max(bar - call.Count() + 1, 0), bar}))
      line[bar] = static_cast<float>(trades->Net());
  return line;
}
