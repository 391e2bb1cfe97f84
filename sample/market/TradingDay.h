#pragma once
// The played day of a market, from the opening to the close: every trade of every security. An index "trades" every
// five seconds, at what its members have done by then; contracts and options follow the index.
#include <optional>
#include <span>

#include "sample/market/trades.h"

namespace sample {

struct Quote {                                  // of a security at some moment
  std::span<const Trade> trades;                // so far
  float open = 0, high = 0, low = 0, last = 0;  // 0 before the first trade
  int volume = 0, inner = 0, outer = 0;
  double money = 0, inner_money = 0, outer_money = 0;  // 萬, for lots of 1,000 shares
};

struct Level {  // of the order book; price 0: empty
  float price;
  int lots;
};
struct Book {
  Level bids[5], asks[5];
};
Book BookAt(const Security& security, const Trade* last);  // null: before the first trade

class TradingDay {
 public:
  explicit TradingDay(const Market& market);  // which has to outlive it

  const Market& Of() const { return market_; }
  const std::vector<Trade>& Trades(const Security& security) const;  // one of this market's
  const std::vector<Trade>& Trades(std::string_view id) const { return Trades(market_[id]); }
  std::span<const Trade> Between(const Security& security, int after, int until) const;  // later than `after`
  Quote QuoteAt(const Security& security, int second) const;  // with the trades of that second
  Quote QuoteAt(std::string_view id, int second) const { return QuoteAt(market_[id], second); }
  // While orders gather for an auction, the exchange tells twice a minute what it would bring if it were now. This is
  // the newest such trial; price 0: no bid meets an ask.
  static constexpr bool IsTrialSecond(int second) { return second % 30 == 25; }
  std::optional<Trade> TrialAt(const Security& security, int second) const;

 private:
  std::vector<Trade> OfIndex(const Security& index) const;
  std::vector<Trade> OfDerivative(const Security& security) const;

  const Market& market_;
  std::vector<std::vector<Trade>> trades_;  // as Market::Securities
};

const TradingDay& SmallDay();  // of SmallMarket, made once

}  // namespace sample
