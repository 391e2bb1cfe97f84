#pragma once
// What the hosts tell besides securities: the five-second statistics, markets abroad, news and announcements.
#include "feed/wire/packets.h"
#include "sample/market/TradingDay.h"

namespace sample {

struct Statistics {  // of the ordinary stocks of one exchange, a record for each slot
  Statistics(const TradingDay& day, Exchange exchange);
  std::vector<TrTradeStats> trades;
  std::vector<TrOrderStats> orders;
};
int SlotAt(int second);  // the newest; -1 before the opening

inline constexpr int kAbroadItems[] = {1, 3, 4, 5, 6, 7, 8, 9, 10, 11, 12, 13, 14, 15, 16, 17};
Bytes AbroadPacket(const Market& market, int item, int second);  // the newest; none for an item that there is not
Bytes AbroadSoFar(const Market& market, int item, int second);   // of an index also its previous close and its bars

struct Notice {
  int second;
  Bytes packets;
};
std::vector<Notice> NoticesOf(const TradingDay& day);  // news and announcements, in order

}  // namespace sample
