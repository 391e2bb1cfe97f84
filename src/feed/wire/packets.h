#pragma once
// What the data hosts send. Each struct is what follows the packet's id; a head is followed by items up to the CRC.
// Texts are Big5, filled up with blanks. Prices of stocks are codes (TGxSTKPRC::DecodeCompactPrice), all others are
// integers in units of the security's last decimal.
#include <string>

#include "feed/wire/frame.h"
#include "records/Record.h"

enum PacketId : std::uint8_t {
  kPktStockTicks = 13,     // TrStockKey, TrStockTickItem; co-brand feeds: TrCoBrandKey, TrCoBrandTickItem
  kPktIndexTicks = 15,     // TrIndexKey, TrContractTickItem
  kPktOptionTicks = 17,    // TrOptionKey, TrContractTickItem
  kPktFutureTicks = 19,    // TrFutureKey, TrContractTickItem
  kPktEmergingTicks = 21,  // TrStockKey, TrEmergingTickItem
  kPktBasics = 'A',        // TrBasics, perhaps TrBasicsExtra; co-brand feeds: TrCoBrandBasics
  kPktAnnounceTSE = 'E',   // TrAnnouncement
  kPktAnnounceOTC = 'F',
  kPktListPart = 'H',     // TrListPart, bytes
  kPktStockQuote = 'I',   // TrQuoteHead<TrStockKey>, TrStockItem; co-brand feeds: <TrCoBrandKey>, TrContractItem
  kPktTime = 'J',         // TrTimePacket
  kPktNews = 'O',         // TrNewsPacket
  kPktAbroad = 'P',       // TrForexPacket or TrIntlPacket
  kPktIndexQuote = 'Q',   // TrQuoteHead<TrIndexKey>, TrContractItem
  kPktOptionQuote = 'R',  // TrQuoteHead<TrOptionKey>, TrContractItem
  kPktEmerging = 'S',     // TrEmerging...
  kPktFutureQuote = 'U',  // TrQuoteHead<TrFutureKey>, TrContractItem
  kPktTradesTSE = 102,    // TrTradeStats
  kPktIndicesTSE = 103,   // names a series; no host sends it
  kPktOrdersTSE = 104,    // TrOrderStats
  kPktTradesOTC = 202,
  kPktIndicesOTC = 203,
  kPktOrdersOTC = 204,
};
bool IsKnownPacket(std::uint8_t id);  // one of those that hosts send

// ---- Reading a frame with a good CRC and at least the id in its payload

inline std::uint8_t PacketIdOf(ByteView frame) { return frame[kFrameHead]; }
inline ByteView BodyOf(ByteView frame) {
  return frame.subspan(kFrameHead + 1, frame.size() - kFrameHead - 1 - kFrameTail);
}
template <class T>
const T* As(ByteView frame) {  // nullptr: the packet is too short
  return RecordIn<T>(BodyOf(frame));
}
template <class Head, class Item>
std::span<const Item> ItemsOf(ByteView frame) {  // the whole ones
  if (!As<Head>(frame)) return {};
  return RecordsIn<Item>(BodyOf(frame).subspan(sizeof(Head)));
}

// Ids become names of files, lines of settings and fields of events, so a host may not choose them freely: printable
// ASCII without \ / : * ? " < > | , = and not beginning with ".".
bool IsSafeId(std::string_view id);

// ---- How packets and commands name a security

template <int N>
struct PaddedText : FixedText<N> {
  void set(std::string_view text) { FixedText<N>::set(PadColumns(CutColumns(text, N), N)); }
};

struct TrStockKey {
  U16 Number;
  PaddedText<2> Suffix;
  std::string Id() const;                                    // "0050", "00878", "2881A"
  static std::optional<TrStockKey> Of(std::string_view id);  // none unless it begins with a number of four places
};
struct TrIndexKey {   // an index, or a contract without a product code
  std::uint8_t Key1;  // the product's number; an index has 255 in quotes
  std::uint8_t Key2;  // the month, or the number of the index
};
struct TrFutureKey {
  PaddedText<3> Product;
  std::uint8_t MonthYear;  // month * 10 + the year's last digit
  std::uint8_t Key3;       // the second month of a spread
};
inline constexpr std::uint8_t kNoKey = 255;
struct TrOptionKey {
  PaddedText<3> Product;
  I32 Strike;
  std::uint8_t MonthLetter;  // 'A' to 'L' calls, 'M' to 'X' puts
  std::string Id() const;    // "TXOG23000"
};
struct TrCoBrandKey {
  PaddedText<12> Id;
};
static_assert(sizeof(TrStockKey) == 4 && sizeof(TrIndexKey) == 2 && sizeof(TrFutureKey) == 5);
static_assert(sizeof(TrOptionKey) == 8 && sizeof(TrCoBrandKey) == 12);

struct TrClockTime {
  std::uint8_t Hour, Minute, Second;
  constexpr int Packed() const { return Hour << 16 | Minute << 8 | Second; }
  constexpr int Minutes() const { return Hour * 60 + Minute; }
  constexpr int Seconds() const { return Minutes() * 60 + Second; }
  constexpr int Hhmm() const { return Hour * 100 + Minute; }
  constexpr int Hhmmss() const { return Hhmm() * 100 + Second; }
  static constexpr TrClockTime Of(int hour, int minute, int second) {
    return {static_cast<std::uint8_t>(hour), static_cast<std::uint8_t>(minute), static_cast<std::uint8_t>(second)};
  }
  static constexpr TrClockTime Unpack(int packed) { return Of(packed >> 16, packed >> 8, packed); }
};

// ---- Quotes

enum ItemCode : std::uint8_t {
  kItemBid = 0x10,  // plus the level, from 0: price and volume
  kItemTrialBid = 0x1A,
  kItemAsk = 0x20,
  kItemTrialAsk = 0x2A,
  kItemTrade = 0x30,        // price, the day's volume after it, flag: TradeSide. Follows its head in the same packet
  kItemTradeCounts = 0x32,  // contracts: two figures, one in the place of the price
  kItemTradeHead = 0x33,    // the sequence number in the place of the price; the day's volume before it
  kItemTrialMatch = 0x3A,   // price and volume
  kItemOpen = 0x40,
  kItemHigh = 0x50,
  kItemLow = 0x60,
  kItemSoldVolume = 0x70,
  kItemBoughtVolume = 0x80,
  kItemStatus = 0x90,     // stocks: the pause bits in the place of the price
  kItemBidOrders = 0x90,  // contracts
  kItemAskOrders = 0xA0,
  kItemSettlement = 0xB0,  // price
  kItemOpenInterest = 0xC0,
  kItemReference = 0xD0,   // price; the number of decimals
  kItemLimits = 0xE0,      // limit-up price; limit-down price
  kItemUnderlying = 0xF0,  // options: a stock's number, and in bits 16-23 a character behind it
};
enum TradeSide : std::uint8_t { kSideUnknown, kSideBid, kSideAsk };

template <class Key>
struct TrQuoteHead {
  Key Security;
  TrClockTime Time;
};
template <class PriceField>
struct TrQuoteItem {
  std::uint8_t Code;
  PriceField Price;
  U32 FlagAndValue;
  std::int32_t Value() const { return static_cast<std::int32_t>(FlagAndValue & 0x0FFFFFFF); }
  std::uint8_t Flag() const { return static_cast<std::uint8_t>(FlagAndValue >> 28); }
};
using TrStockItem = TrQuoteItem<U16>;
using TrContractItem = TrQuoteItem<I32>;
inline constexpr int kVoidPrice = -999999;  // an item with this price or a lower one does not count
static_assert(sizeof(TrStockItem) == 7 && sizeof(TrContractItem) == 9);

struct TrBasics {
  TrStockKey Stock;
  U16 Reference, LimitUp, LimitDown;
  std::uint8_t Status;  // high four bits: under notice or disposition
};
struct TrBasicsExtra {
  std::uint8_t Attributes;  // StockAttribute
  U16 MatchInterval;        // seconds
};
struct TrCoBrandBasics {
  TrCoBrandKey Security;
  I32 Reference, LimitUp, LimitDown;
};
static_assert(sizeof(TrBasics) == 11 && sizeof(TrBasicsExtra) == 3 && sizeof(TrCoBrandBasics) == 24);

// ---- Batches of ticks. An item with hour 0 is empty; one without a price takes a trade back.

template <class Before, class PriceField, class After>
struct TrTickItem {
  Before VolumeBefore;
  TrClockTime Time;
  U16 Sequence;
  PriceField Price;
  After VolumeAfter;
  PriceField Bid, Ask;
};
using TrStockTickItem = TrTickItem<F32, U16, F32>;
using TrContractTickItem = TrTickItem<F32, I32, F32>;
using TrEmergingTickItem = TrTickItem<I32, I32, I32>;
using TrCoBrandTickItem = TrTickItem<F32, I32, I32>;
static_assert(sizeof(TrStockTickItem) == 19 && sizeof(TrContractTickItem) == 25);

// ---- Emerging stocks: prices in hundredths, volumes in shares

struct TrEmergingHead {
  enum : std::uint8_t { kName = 1, kBook = 4, kTrade = 5, kDay = 8 };
  std::uint8_t Kind;
  PaddedText<6> Id;
};
struct TrEmergingName {
  TrEmergingHead Head;
  PaddedText<16> Name;
  std::uint8_t Unused[4];
  I32 ListValue;
};
struct TrEmergingBook {
  TrEmergingHead Head;
  I32 Bid, BidVolume, Ask, AskVolume;
};
struct TrEmergingTrade {
  TrEmergingHead Head;
  TrClockTime Time;
  std::uint8_t Sequence;
  I32 Price, TickVolume, VolumeAfter, Turnover, VolumeBefore;
};
struct TrEmergingDay {
  TrEmergingHead Head;
  I32 High, Low, DayValue1, Turnover, Volume, DayValue2;
};
static_assert(sizeof(TrEmergingName) == 31 && sizeof(TrEmergingBook) == 23);
static_assert(sizeof(TrEmergingTrade) == 31 && sizeof(TrEmergingDay) == 31);

// ---- The whole market, every five seconds from 09:00:00. The same records fill the series and their files.

inline constexpr int kSeriesSlots = 3241;
struct TrTradeStats {
  U16 Slot;
  TrClockTime Time;
  struct Sums {
    I32 Turnover, Lots, Trades;  // of the day so far; the turnover in units of 10,000
  } Groups[5];                   // the first is the whole market
  U16 AtLimitUp, AtLimitDown, Rising, Falling, Unchanged, Untraded;
  I32 BidLots, AskLots, BidAmount, AskAmount;  // traded at the bid and at the ask in this slot alone
};
struct TrIndexStats {
  U16 Slot;
  TrClockTime Time;
  struct Entry {
    I32 Value, Turnover;
  } Entries[50];
};
struct TrOrderStats {
  U16 Slot;
  TrClockTime Time;
  struct Orders {
    I32 BidOrders, AskOrders, BidLots, AskLots;  // of the day so far
  } Groups[15];                                  // 0 the whole market, 2 at limit-up prices, 3 at limit-down prices
};
static_assert(sizeof(TrTradeStats) == 93 && sizeof(TrIndexStats) == 405 && sizeof(TrOrderStats) == 245);

// ---- All else

struct TrTimePacket {
  U16 Date;
  U16 Time;  // hour << 11 | minute << 5 | second / 2
};
struct TrListHeader {
  U16 CRC, Count;  // of the records behind it
};
struct TrListPart {  // the parts, joined, are a list file with that header
  static constexpr int kFirstNumber = 10000, kLastNumber = 10009;
  U16 Number;  // kFirstNumber + the high byte of the part's index
  std::uint8_t Unused[2];
  std::uint8_t IndexLow;
};
struct TrNewsPacket {
  static constexpr int kHeadline = -1;
  I16 Line;
  PaddedText<78> Text;
  U16 Number;
};
struct TrAnnouncement {
  static constexpr int kFirstUrgent = 9000;
  U16 Number;
  PaddedText<60> Text;
};
inline constexpr int kLastForexItem = 12, kLastIntlItem = 18;
struct TrForexPacket {
  std::uint8_t Item;
  U16 Flag;
  I32 First, Second;
};
struct TrIntlPacket {
  std::uint8_t Item;
  U16 Time;  // hhmm; 0: Latest is the previous close
  I32 Open, High, Low, Latest;
};
static_assert(sizeof(TrTimePacket) == 4 && sizeof(TrListPart) == 5 && sizeof(TrNewsPacket) == 82);
static_assert(sizeof(TrAnnouncement) == 62 && sizeof(TrForexPacket) == 11 && sizeof(TrIntlPacket) == 19);
