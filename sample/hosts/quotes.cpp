#include "sample/hosts/quotes.h"

#include <algorithm>
#include <utility>

#include "feed/quote_areas.h"
#include "sample/packets/packets.h"

namespace sample {
namespace {

using packets::Items;
using packets::operator+;
using packets::operator+=;

constexpr int kDecimals = 2, kScale = 100;  // of all contracts and indices
constexpr int kSharesOfLot = 1000;
constexpr TrClockTime kClosingMark{99, 99, 0};  // instead of the time of an index's closing value

bool IsContract(const Security& s) { return s.kind == Kind::Future || s.kind == Kind::Option; }
TrIndexKey IndexKeyOf(const Security& s) {
  return {s.kind == Kind::Index ? kNoKey : std::uint8_t{0}, static_cast<std::uint8_t>(s.number)};
}
TrFutureKey FutureKeyOf(const Security& s) { return packets::FutureKey("TXF", s.month, s.year); }
TrOptionKey OptionKeyOf(const Security& s) { return packets::OptionKey("TXO", s.MonthLetter(), s.strike); }

TrClockTime TimeOf(const Security& s, const Trade& trade) {
  return ClockTime(s.members.empty() ? trade.second : std::min(trade.second, kClosing));
}

// The place of a tick in its store and the day's total with it. An index has its time for a place, and its turnover for
// a total; one that is listed as a contract has none.
std::pair<int, int> KeysOf(const Security& s, const Trade& trade) {
  if (!s.members.empty()) return {TimeOf(s, trade).Hhmmss(), s.kind == Kind::Index ? trade.total : 0};
  const int unit = s.kind == Kind::Emerging ? kSharesOfLot : 1;
  return {(trade.total - trade.volume) * unit, trade.total * unit};
}

TrTick TickOf(const Security& s, const Trade& trade, int number) {
  const auto [before, after] = KeysOf(s, trade);
  return packets::Tick(TimeOf(s, trade), number, trade.price, before, s.kind == Kind::Index ? after / 100.0 : after,
                       trade.bid, trade.ask);
}

Bytes QuotePacket(const Security& s, int second, const Items& items) {
  const bool closing_value = !s.members.empty() && second > kClosing;
  const TrClockTime time = closing_value ? kClosingMark : ClockTime(second);
  if (items.empty()) return {};
  if (s.kind == Kind::Future) return packets::FutureQuote(FutureKeyOf(s), time, items, kScale);
  if (s.kind == Kind::Option) return packets::OptionQuote(OptionKeyOf(s), time, items, kScale);
  return s.InStockList() ? packets::StockQuote(s.id, time, items)
                         : packets::IndexQuote(IndexKeyOf(s), time, items, kScale);
}

void Add(Items& items, int code, double price, double value = 0) { items.push_back({code, price, value}); }

void AddBook(Items& items, const Security& s, const Trade* last) {
  if (!s.members.empty()) return;
  const Book book = BookAt(s, last);
  for (int i = 0; i < 5; ++i) Add(items, kItemBid + i, book.bids[i].price, book.bids[i].lots);
  for (int i = 0; i < 5; ++i) Add(items, kItemAsk + i, book.asks[i].price, book.asks[i].lots);
  if (s.kind == Kind::Future && last) {  // what spreads with other months offer
    Add(items, kItemBid + 5, book.bids[2].price, 1 + last->total % 7);
    Add(items, kItemAsk + 5, book.asks[2].price, 1 + last->total % 5);
  }
}

void AddTrade(Items& items, const Security& s, std::span<const Trade> so_far) {
  const Trade& last = so_far.back();
  const auto [before, after] = KeysOf(s, last);
  items = std::move(items) + packets::Trade(NumberOf(so_far), last.price, before, after, last.side);
  const int inner = last.inner, outer = last.outer;
  if (s.InStockList()) {
    Add(items, kItemSoldVolume, 0, inner);
    Add(items, kItemBoughtVolume, 0, outer);
  } else if (IsContract(s)) {  // buyers' and sellers' trades; then orders and their lots on each side
    Add(items, kItemTradeCounts, 1 + outer / 2 + inner / 4, 1 + inner / 2 + outer / 4);
    Add(items, kItemBidOrders, 10 + outer + inner / 5, 30 + outer * 2 + inner);
    Add(items, kItemAskOrders, 10 + inner + outer / 5, 30 + inner * 2 + outer);
  }
}

void AddParameters(Items& items, const Security& s) {
  if (s.InStockList()) return;
  Add(items, kItemReference, s.reference, kDecimals);
  if (!IsContract(s)) return;
  if (s.kind == Kind::Option) Add(items, kItemUnderlying, 0, 0);  // "0000"
  Add(items, kItemLimits, s.limit_up, s.limit_down);
  Add(items, kItemOpenInterest, 0, s.kind == Kind::Future ? s.plan.Volume * 0.85 : 800 + s.strike / 100 % 7 * 450);
}

}  // namespace

std::uint8_t StatusOf(const Security& stock) { return stock.id == kTodayWatched ? 0x10 : 0; }
std::uint8_t AttributesOf(const Security& stock) {
  return stock.kind != Kind::Stock || stock.capital < 15 ? 0
                                                         : kDayTradeBothWays | kShortSaleBelowFlat | kLentSaleBelowFlat;
}

int MatchIntervalOf(const Security& stock) { return stock.id == kTodayWatched ? kMatchInterval : 5; }

Bytes BasicsPacket(const Security& stock) {
  return packets::Basics(stock.id, stock.reference, stock.limit_up, stock.limit_down, StatusOf(stock),
                         AttributesOf(stock), MatchIntervalOf(stock));
}

int NumberOf(std::span<const Trade> so_far) { return 1000 + static_cast<int>(so_far.size()); }

// The book comes first: a tick takes its bid and ask from it.
Bytes TradePacket(const Security& security, std::span<const Trade> so_far, bool book_apart) {
  const Trade& trade = so_far.back();
  if (security.kind == Kind::Emerging) {
    const Book book = BookAt(security, &trade);
    return packets::EmergingBook(security.id, book.bids[0].price, book.bids[0].lots * kSharesOfLot, book.asks[0].price,
                                 book.asks[0].lots * kSharesOfLot) +
           packets::EmergingTrade(security.id, TickOf(security, trade, NumberOf(so_far)),
                                  ToInteger(double{trade.price} * trade.total * kSharesOfLot));
  }
  Items items;
  items.reserve(20);
  AddBook(items, security, &trade);
  const Bytes book = book_apart ? QuotePacket(security, trade.second, std::exchange(items, {})) : Bytes();
  AddTrade(items, security, so_far);
  return book + QuotePacket(security, trade.second, items);
}

Bytes TrialPacket(const Security& security, const Trade& trial) {
  const Book book = BookAt(security, &trial);
  Items items;
  for (int i = 0; i < 5; ++i) Add(items, kItemTrialBid + i, book.bids[i].price, book.bids[i].lots);
  for (int i = 0; i < 5; ++i) Add(items, kItemTrialAsk + i, book.asks[i].price, book.asks[i].lots);
  if (trial.price > 0) Add(items, kItemTrialMatch, trial.price, trial.volume);
  return QuotePacket(security, trial.second, items);
}

Bytes HoldUpPacket(const Security& stock, int second) {
  constexpr int kDelayed = 0x20, kAhead = 30;
  if (second >= kPauseBegins && second < kPauseEnds) return QuotePacket(stock, second, {{kItemStatus, 1}});
  const bool late =
      (second >= kOpening - kAhead && second < kLateOpening) || (second >= kClosing - kAhead && second < kLateClosing);
  return late ? QuotePacket(stock, second, {{kItemStatus, 0, kDelayed}}) : Bytes();
}

Bytes EmergingPacket(const TradingDay& day, const Security& security, int second, int kind) {
  if (kind == TrEmergingHead::kName) return packets::EmergingName(security.id, security.long_name);
  const Quote quote = day.QuoteAt(security, second);
  if (quote.trades.empty()) return {};
  if (kind != TrEmergingHead::kDay) return TradePacket(security, quote.trades);
  return packets::EmergingDay(security.id, quote.high, quote.low, quote.volume * kSharesOfLot,
                              ToInteger(quote.money * 10'000));
}

Bytes SnapshotPackets(const TradingDay& day, const Security& security, int second, ByteView codes) {
  Bytes frames;
  if (security.kind == Kind::Emerging) {
    for (const int kind : {TrEmergingHead::kName, TrEmergingHead::kTrade, TrEmergingHead::kDay})
      frames += EmergingPacket(day, security, second, kind);
    return frames;
  }
  const Quote quote = day.QuoteAt(security, second);
  Items items;
  AddParameters(items, security);
  if (!quote.trades.empty()) {
    Add(items, kItemOpen, quote.open);
    Add(items, kItemHigh, quote.high);
    Add(items, kItemLow, quote.low);
  }
  const bool any_orders = security.id != kSuspended && day.Of().Made().trades > 0;
  if (any_orders) AddBook(items, security, quote.trades.empty() ? nullptr : &quote.trades.back());
  if (!quote.trades.empty()) AddTrade(items, security, quote.trades);
  if (!codes.empty())  // a trade comes with its head
    std::erase_if(items, [&](const packets::Item& item) {
      return !std::ranges::count(codes, item.code == kItemTradeHead ? kItemTrade : item.code);
    });
  if (codes.empty() && security.InStockList()) frames = BasicsPacket(security);
  frames += QuotePacket(security, quote.trades.empty() ? std::min(second, kFuturesOpening) : quote.trades.back().second,
                        items);
  if (codes.empty() && security.id == kTodayPaused) frames += HoldUpPacket(security, second);
  return frames;
}

Bytes TickPackets(const Security& security, std::span<const Trade> so_far, TickRange range) {
  std::vector<TrTick> ticks;
  for (const Trade& trade : so_far) {
    const int key = KeysOf(security, trade).first;
    if (key >= range.start && key < range.end)
      ticks.push_back(TickOf(security, trade, NumberOf({so_far.data(), &trade + 1})));
  }
  if (security.kind == Kind::Emerging) return packets::EmergingTicks(security.id, ticks);
  if (security.kind == Kind::Future) return packets::FutureTicks(FutureKeyOf(security), ticks, kScale);
  if (security.kind == Kind::Option) return packets::OptionTicks(OptionKeyOf(security), ticks, kScale);
  return security.InStockList() ? packets::StockTicks(security.id, ticks)
                                : packets::IndexTicks(IndexKeyOf(security), ticks, kScale);
}

}  // namespace sample
