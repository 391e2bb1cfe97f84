#include "sample/market/TradingDay.h"

#include <algorithm>
#include <cmath>

#include "sample/market/Random.h"
#include "sample/market/day_bars.h"

namespace sample {
namespace {

constexpr int kMatchesOfWatched = (kClosing - kOpening) / kMatchInterval + 2;
// Orders gather from the first of these on for the opening, and from the others on for the close.
constexpr int kFirstOrders = At(8, 30), kLastOrders = At(13, 25), kLastFuturesOrders = At(13, 40);

// A rising price was taken at the ask, a falling one at the bid, an unchanged one like the one before; at a limit one
// side is empty. A receiver judges ticks by the same rule, so that its own sums agree with the host's.
void SetOffers(std::vector<Trade>& trades, const Security& s) {
  float before = s.reference;
  bool at_ask = true;
  for (int inner = 0, outer = 0; Trade & trade : trades) {
    const bool up = trade.price >= s.limit_up, down = trade.price <= s.limit_down;
    if (trade.price != before) at_ask = trade.price > before;
    trade.bid = down ? 0 : at_ask && !up ? NextPrice(s, trade.price, -1) : trade.price;
    trade.ask = up ? 0 : at_ask || down ? trade.price : NextPrice(s, trade.price, 1);
    if (&trade != &trades.front()) {
      trade.side = at_ask ? kSideAsk : kSideBid;
      (at_ask ? outer : inner) += trade.volume;
    }
    trade.inner = inner, trade.outer = outer;
    before = trade.price;
  }
}

void SetTimesOfCast(std::vector<Trade>& trades, const Security& s) {
  if (s.id == kTodayPaused) {
    for (Trade& trade : trades) {
      trade.second = std::max(trade.second, kLateOpening);
      if (trade.second >= kPauseBegins && trade.second < kPauseEnds) trade.second = kPauseEnds;
    }
    trades.back().second = kLateClosing;
  } else if (s.id == kTodayWatched) {
    for (int i = 0; Trade & trade : trades) trade.second = std::min(kClosing, kOpening + kMatchInterval * i++);
  } else if (s.id == kThinStock || s.id == kThinOtcStock) {
    constexpr int kFirst = At(10, 30), kLast = At(13, 20);
    for (Trade& trade : trades)
      trade.second = kFirst + (trade.second - kOpening) * (kLast - kFirst) / (kClosing - kOpening);
  }
}

struct Auction {
  int begin, end;  // of the time in which its orders gather
};
std::optional<Auction> AuctionAt(const Security& s, int second) {
  const bool contract = s.kind == Kind::Future || s.kind == Kind::Option, late = s.id == kTodayPaused;
  if ((!contract && !s.InStockList()) || s.id == kSuspended) return {};
  std::vector<Auction> auctions = {{kFirstOrders, kOpening}, {kLastOrders, kClosing}};
  if (contract) auctions = {{kFirstOrders, kFuturesOpening}, {kLastFuturesOrders, kFuturesClosing}};
  if (late) auctions = {{kFirstOrders, kLateOpening}, {kPauseEnds - 600, kPauseEnds}, {kLastOrders, kLateClosing}};
  if (s.id == kTodayWatched && second > kOpening) {
    const int begin = second - (second - kOpening) % kMatchInterval;
    auctions = {{begin, std::min(kClosing, begin + kMatchInterval)}};
  }
  for (const Auction auction : auctions)
    if (second > auction.begin && second < auction.end) return auction;
  return {};
}

}  // namespace

Book BookAt(const Security& security, const Trade* last) {
  Random random(0, "book", security.id, last ? last->total : 0);
  const int usual = 8 + ToInteger(std::min(security.plan.Volume / 60.0, 300.0));
  const auto fill = [&](Level(&levels)[5], float price, int direction) {
    for (Level& level : levels) {
      if (price < security.limit_down || price > security.limit_up) return;
      const bool queue = price == (direction < 0 ? security.limit_up : security.limit_down);
      level = {price, (1 + random.Below(usual)) * (queue ? 40 : 1)};
      const float next = NextPrice(security, price, direction);
      price = next == price ? 0 : next;
    }
  };
  Book book{};
  fill(book.bids, last ? last->bid : security.reference, -1);
  fill(book.asks, last ? last->ask : NextPrice(security, security.reference, 1), 1);
  return book;
}

TradingDay::TradingDay(const Market& market) : market_(market) {
  const Recipe& recipe = market.Made();
  double weights = 0;
  for (const Security* s : market.OfKind(Kind::Stock)) weights += std::sqrt(s->plan.Volume);
  trades_.reserve(market.Securities().size());
  if (recipe.trades == 0) {
    trades_.resize(market.Securities().size());
    return;
  }
  for (const Security& s : market.Securities()) {
    std::vector<Trade> trades;
    if (!s.members.empty()) {
      trades = OfIndex(s);
    } else if (s.kind == Kind::Future || s.kind == Kind::Option) {
      trades = OfDerivative(s);
    } else if (s.plan.Volume > 0) {
      const int usual = RoundToInteger(recipe.trades * std::sqrt(s.plan.Volume) / weights);
      trades = TradesOfBar(s, s.plan, s.id == kTodayWatched ? kMatchesOfWatched : usual, recipe.seed);
      SetTimesOfCast(trades, s);
    }
    if (s.members.empty()) SetOffers(trades, s);
    trades_.push_back(std::move(trades));
  }
}

std::vector<Trade> TradingDay::OfIndex(const Security& index) const {
  constexpr int kSlots = (kClosing - kOpening) / 5;  // the first is at 09:00:05
  std::vector<double> gained(kSlots + 1), money(kSlots + 1);
  double worth = 0;
  for (const int member : index.members) {
    const Security& s = market_.Securities()[member];
    worth += double{s.capital} * s.reference;
    for (float before = s.reference; const Trade& trade : trades_[member]) {
      // At 13:30:00 half of the closing auctions are over. The others are only in the closing value.
      const bool closing = trade.second >= kClosing && (member % 2 || trade.second > kClosing);
      const int slot = closing ? kSlots : std::max(0, (trade.second - kOpening + 4) / 5 - 1);
      gained[slot] += double{s.capital} * (trade.price - before);
      money[slot] += trade.volume * (trade.price / 10.0);
      before = trade.price;
    }
  }
  std::vector<Trade> values(kSlots + 1);
  double gain = 0, turnover = 0;
  for (int slot = 0, before = 0; slot <= kSlots; ++slot) {
    gain += gained[slot], turnover += money[slot];
    const int total = RoundToInteger(turnover);
    const int second = slot == kSlots ? kIndexClosing : kOpening + 5 * (slot + 1);
    values[slot] = {second, OnGrid(index, index.reference * (1 + gain / worth)), 0, 0, total - before, total};
    before = total;
  }
  return values;
}

std::vector<Trade> TradingDay::OfDerivative(const Security& s) const {
  const Security& index = market_[kListedIndex];
  const std::vector<Trade>& values = Trades(index);
  const bool future = s.kind == Kind::Future, near = s.month == market_.Future().month;
  Random random(market_.Made().seed, "trades", s.id);
  const int busy = std::clamp(market_.Made().trades / 25, 1000, 40'000);
  const double distance = future ? 0 : std::abs(s.strike - index.reference) / 200;
  const int count = std::max(12, ToInteger(busy * (future ? 1 : 0.15) * (near ? 1 : 0.2) / (1 + distance)));
  const double lots = future ? s.plan.Volume / count : 12;
  std::vector<Trade> trades(count);
  double basis = future ? s.reference - index.reference : 0;
  for (int i = 0, total = 0; Trade & trade : trades) {
    const bool opening = i == 0 && near, closing = i + 1 == count && near;  // the others match in no auction
    trade.second =
        closing ? kFuturesClosing
                : kFuturesOpening + !opening +
                      ToInteger((opening ? 0 : i + random.Unit()) / count * (kLastFuturesOrders - kFuturesOpening - 1));
    const int slot = std::clamp<int>((trade.second - kOpening) / 5, 0, std::ssize(values) - 1);
    basis = basis * 0.995 + random.Normal() * 1.2;
    const double underlying = values[slot].price + basis;
    trade.price = std::clamp(future ? OnGrid(s, underlying) : OptionValue(s, underlying, market_.Today()), s.limit_down,
                             s.limit_up);
    trade.volume = 1 + ToInteger(lots * 3 * std::pow(random.Unit(), 2));
    trade.total = total += trade.volume;
    ++i;
  }
  return trades;
}

const std::vector<Trade>& TradingDay::Trades(const Security& security) const {
  return trades_.at(static_cast<std::size_t>(&security - market_.Securities().data()));
}

std::span<const Trade> TradingDay::Between(const Security& security, int after, int until) const {
  const std::vector<Trade>& trades = Trades(security);
  const auto first = std::ranges::upper_bound(trades, after, {}, &Trade::second);
  return {first, std::ranges::upper_bound(first, trades.end(), until, {}, &Trade::second)};
}

Quote TradingDay::QuoteAt(const Security& security, int second) const {
  Quote quote{Between(security, 0, second)};
  for (const Trade& trade : quote.trades) {
    if (quote.open == 0) quote.open = quote.high = quote.low = trade.price;
    quote.high = std::max(quote.high, trade.price), quote.low = std::min(quote.low, trade.price);
    quote.last = trade.price, quote.volume = trade.total;
    const double money = security.members.empty() ? trade.volume * (trade.price / 10.0) : trade.volume;
    quote.money += money;
    quote.inner = trade.inner, quote.outer = trade.outer;
    if (trade.side != kSideUnknown) (trade.side == kSideAsk ? quote.outer_money : quote.inner_money) += money;
  }
  return quote;
}

std::optional<Trade> TradingDay::TrialAt(const Security& security, int second) const {
  const auto auction = AuctionAt(security, second);
  while (!IsTrialSecond(second)) --second;
  if (!auction || second <= auction->begin || market_.Made().trades == 0) return {};
  const auto [begin, end] = *auction;
  Trade trial{};
  trial.second = trial.total = second;
  const std::span<const Trade> so_far = Between(security, 0, second), outcome = Between(security, end - 1, end);
  float around = so_far.empty() ? security.reference : so_far.back().price;
  if ((second - begin) * 4 >= end - begin) {
    // Where nothing will match, an order that is withdrawn in the last moment holds the price high.
    Random random(market_.Made().seed, "trial", security.id, second);
    const double aim =
        outcome.empty() ? security.reference * 1.098 : outcome.front().price * random.Between(0.99, 1.01);
    around = trial.price = OnGrid(security, std::clamp<double>(aim, security.limit_down, security.limit_up));
    trial.volume = 1 + random.Below(outcome.empty() ? 9 : outcome.front().volume);
  }
  trial.bid = around <= security.limit_down ? 0 : trial.price ? around : NextPrice(security, around, -1);
  trial.ask = around >= security.limit_up ? 0 : NextPrice(security, around, 1);
  return trial;
}

const TradingDay& SmallDay() {
  static const TradingDay day(SmallMarket());
  return day;
}

}  // namespace sample
