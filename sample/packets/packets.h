#pragma once
// Builds what data hosts send. Every function answers whole frames, ready for a socket or for the kernel.
#include <string_view>
#include <vector>

#include "feed/TrTick.h"
#include "feed/wire/packets.h"
#include "foundation/time/Clock.h"

namespace sample::packets {

Bytes& operator+=(Bytes& stream, const Bytes& frames);
Bytes operator+(Bytes stream, const Bytes& frames);

constexpr TrClockTime At(int hour, int minute, int second = 0) { return TrClockTime::Of(hour, minute, second); }
std::uint16_t PriceCode(double price);  // of a stock: the nearest

TrStockKey StockKey(std::string_view id);
constexpr TrIndexKey IndexKey(int number) { return {kNoKey, static_cast<std::uint8_t>(number)}; }
TrFutureKey FutureKey(std::string_view product, int month, int year, int key3 = kNoKey);
TrOptionKey OptionKey(std::string_view product, char month_letter, int strike);

// ---- Quotes. Prices are given as people read them; `scale` is 10 to the power of the contract's decimals.

struct Item {
  int code = 0;      // ItemCode
  double price = 0;  // the plain number where the code carries none: a sequence number, a status, an order figure
  double value = 0;  // for kItemLimits the limit-down price
  int flag = 0;
};
using Items = std::vector<Item>;
// The head of a trade and the trade itself.
Items Trade(int sequence, double price, int volume_before, int volume_after, TradeSide side = kSideUnknown);
Items operator+(Items items, const Items& more);

Bytes Basics(std::string_view id, double reference, double limit_up, double limit_down, int status = 0,
             int attributes = 0, int match_interval = 0);
Bytes StockQuote(std::string_view id, TrClockTime time, const Items& items);
Bytes IndexQuote(TrIndexKey index, TrClockTime time, const Items& items, int scale = 100);
Bytes FutureQuote(const TrFutureKey& future, TrClockTime time, const Items& items, int scale);
Bytes OptionQuote(const TrOptionKey& option, TrClockTime time, const Items& items, int scale);

// ---- Batches of ticks, in as many frames as they need; none for no ticks.

TrTick Tick(TrClockTime time, int sequence, double price, double volume_before, double volume_after, double bid = 0,
            double ask = 0);
Bytes StockTicks(std::string_view id, std::span<const TrTick> ticks);
Bytes IndexTicks(TrIndexKey index, std::span<const TrTick> ticks, int scale = 100);
Bytes FutureTicks(const TrFutureKey& future, std::span<const TrTick> ticks, int scale);
Bytes OptionTicks(const TrOptionKey& option, std::span<const TrTick> ticks, int scale);
Bytes EmergingTicks(std::string_view id, std::span<const TrTick> ticks);

// ---- Emerging stocks: volumes are shares.

Bytes EmergingName(std::string_view id, std::string_view name, int list_value = 0);
Bytes EmergingBook(std::string_view id, double bid, int bid_volume, double ask, int ask_volume);
Bytes EmergingTrade(std::string_view id, const TrTick& tick, int turnover = 0);
Bytes EmergingDay(std::string_view id, double high, double low, int volume, int turnover = 0);

// ---- The whole market

Bytes Time(DateTime now, std::uint8_t leading = kMainFeed);
Bytes TradeStats(const TrTradeStats& record, PacketId id = kPktTradesTSE);
Bytes OrderStats(const TrOrderStats& record, PacketId id = kPktOrdersTSE);
constexpr TrClockTime TimeOfSlot(int slot) { return At(9 + slot / 720, slot / 12 % 60, slot % 12 * 5); }

Bytes ListFile(ByteView records, int count);  // with its header
std::vector<Bytes> ListParts(ByteView list_file, std::uint8_t leading = kMainFeed, std::size_t part_size = 1000);

Bytes News(int number, std::string_view headline, const TArrayOfString& lines = {});
Bytes NewsLine(int number, int line, std::string_view text);
Bytes Announcement(PacketId id, int number, std::string_view text);
Bytes Forex(int item, int first, int second, int flag = 0);
Bytes IntlIndex(int item, int hhmm, int open, int high, int low, int latest);

// ---- Co-brand feeds

Bytes CoBrandBasics(std::uint8_t leading, std::string_view id, int reference, int limit_up, int limit_down);
Bytes CoBrandQuote(std::uint8_t leading, std::string_view id, TrClockTime time, const Items& items, int scale);
Bytes CoBrandTicks(std::uint8_t leading, std::string_view id, std::span<const TrTick> ticks, int scale);

}  // namespace sample::packets
