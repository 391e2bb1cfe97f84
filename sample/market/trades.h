#pragma once
// The trades of a day, made to come to a given bar. Times are seconds of the day.
#include "feed/wire/packets.h"
#include "sample/market/Market.h"

namespace sample {

constexpr int At(int hour, int minute, int second = 0) { return hour * 3600 + minute * 60 + second; }
inline constexpr int kOpening = At(9, 0), kClosing = At(13, 30);
inline constexpr int kFuturesOpening = At(8, 45), kFuturesClosing = At(13, 45);
inline constexpr int kIndexClosing = At(13, 33, 30);                      // when the closing values are told
inline constexpr int kLateOpening = At(9, 2), kLateClosing = At(13, 33);  // of kTodayPaused, as the next two
inline constexpr int kPauseBegins = At(9, 55), kPauseEnds = At(10, 15);
inline constexpr int kMatchInterval = 20 * 60;  // of kTodayWatched

struct Trade {
  int second;
  float price, bid, ask;          // the price is one of the two; 0: nobody offers on that side
  int volume, total;              // lots: its own, and the day's with it. An index: turnover in 萬
  int inner = 0, outer = 0;       // how much of the total was given at the bid and taken at the ask
  TradeSide side = kSideUnknown;  // so it stays for the opening auction, and for an index
};

// At least four and at most `count` trades, in order, whose first, highest, lowest and last price and whose sum are the
// bar's. Offers are left out, and so are the volumes of an index. Securities move together within a day, as they do
// between days.
std::vector<Trade> TradesOfBar(const Security& security, const TrSTKDATA& bar, int count, std::uint32_t seed);

// Of the session of that security, from its first slot on; a slot without a trade repeats the close before it.
std::vector<TrRealItem> MinuteItems(const Security& security, const std::vector<Trade>& trades, int minutes);

}  // namespace sample
