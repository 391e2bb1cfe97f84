#pragma once
// The live quote of each kind of security. The struct is also its record in the list files. Fields of the same meaning
// have the same name in all of them, so that one template decodes and answers them all.
//
// TradeTime is hour << 16 | minute << 8 | second. Turnovers are in units of price * volume / 10. Inside: traded at the
// bid; outside: at the ask. Side is a TradeSide. PreStkData is the previous trading day, once it has been read.
#include "foundation/Series.h"
#include "records/layouts/history_records.h"

template <class T>
void Set(Le<T>& field, double value) {  // whichever way a kind stores it
  if constexpr (std::is_integral_v<T>)
    field = RoundToInteger<T>(value);
  else
    field = static_cast<T>(value);
}

enum StockStatus : std::uint8_t { kStatusPaused = 0x03, kStatusDelayed = 0x04, kStatusNotice = 0xF0 };
enum StockAttribute : std::uint8_t {
  kDayTradeBothWays = 0x08,
  kDayTradeBuyFirst = 0x10,
  kShortSaleBelowFlat = 0x20,
  kLentSaleBelowFlat = 0x40,
};

struct TrSecu_STK {
  ShortText<8> Id;
  F32 Reference, LimitUp, LimitDown;
  std::uint8_t Status;  // StockStatus
  F32 Bid[5], Ask[5], BidVolume[5], AskVolume[5];
  F32 Open, High, Low, Last, Volume;
  F32 SoldVolume, BoughtVolume;
  I32 TradeTime;
  F32 TickVolume;
  std::uint8_t Side;
  I32 ResendEnd;  // of the ticks last asked for
  F32 InsideVolume, OutsideVolume;
  std::uint8_t Unused[4];
  std::uint8_t KindByte;  // of the stock list
  F32 Capital;
  F32 Turnover, InsideTurnover, OutsideTurnover;
  std::uint8_t InTrial;  // the book is that of a call auction
  F32 TrialPrice, TrialVolume;
  I32 Sequence;
  TrSTKDATA PreStkData;
  std::uint8_t OpeningDelayed, ClosingDelayed;
  std::uint8_t Attributes;                                                     // StockAttribute
  U16 MatchInterval;                                                           // seconds; usual are up to 5
  F32 EarlyBidVolume, PrevEarlyBidVolume, EarlyAskVolume, PrevEarlyAskVolume;  // all five levels at 09:01

  int Kind() const { return KindByte & 0x0F; }
  bool IsWarrantKind() const { return (KindByte & 7) == 4; }
  bool IsMatchedAtIntervals() const { return MatchInterval > 5; }
  bool IsOrdinary() const { return KindByte == 0x00 || KindByte == 0x40; }  // a common stock of either market
};
static_assert(sizeof(TrSecu_STK) == 244 && alignof(TrSecu_STK) == 1);

struct TrOrderFigures {  // as the exchange reports them for a contract
  F32 BuyTrades, SellTrades, BidOrders, BidLots, AskOrders, AskLots;
};

struct TrSecu_FUT {  // futures and indices
  ShortText<8> Id;
  ShortText<10> Name;
  std::uint8_t Key1;       // the product's number, 0: none
  std::uint8_t Key2;       // the month, or the number of an index
  std::uint8_t MonthYear;  // as the feed sent it
  std::uint8_t Unused1;
  ShortText<6> Product;
  std::uint8_t Key3;  // 255 unless it is a spread, whose prices may be 0 or less
  std::uint8_t Decimals;
  F32 Scale;  // divides the feed's prices
  F32 Reference, LimitUp, LimitDown;
  F32 Bid[6], Ask[6], BidVolume[6], AskVolume[6];
  F32 Open, High, Low, Last, Volume;
  F32 SoldVolume, BoughtVolume;
  TrOrderFigures Orders;
  F32 Settlement, OpenInterest;
  I32 TradeTime;
  F32 TickVolume;
  std::uint8_t Side;
  I32 ResendEnd;
  F32 InsideVolume, OutsideVolume;
  std::uint8_t Unused2[8];
  F32 Turnover, InsideTurnover, OutsideTurnover;
  std::uint8_t InTrial;
  F32 TrialPrice, TrialVolume;
  I32 Sequence;
  TrSTKDATA PreStkData;

  // Of a product or a month, above which the numbers are those of indices that are listed as contracts.
  bool IsContract() const { return Key1 != 0 || (Key2 >= 1 && Key2 <= 14); }
};
static_assert(sizeof(TrSecu_FUT) == 297 && alignof(TrSecu_FUT) == 1);

struct TrSecu_OPT {
  ShortText<10> Id;
  ShortText<3> Product;
  I32 Strike;
  std::uint8_t MonthLetter;
  F32 Reference, LimitUp, LimitDown;
  F32 Bid[5], Ask[5], BidVolume[5], AskVolume[5];
  F32 Open, High, Low, Last, Volume, Turnover;
  F32 SoldVolume, BoughtVolume;
  TrOrderFigures Orders;
  F32 Settlement, OpenInterest;
  std::uint8_t Unused[4];
  I32 TradeTime;
  ShortText<6> Underlying;
  F32 TickVolume;
  std::uint8_t Side;
  I32 ResendEnd;
  F32 InsideVolume, OutsideVolume;
  std::uint8_t Decimals;
  F32 Scale;
  F32 InsideTurnover, OutsideTurnover;
  std::uint8_t InTrial;
  F32 TrialPrice, TrialVolume;
  I32 Sequence;
  TrSTKDATA PreStkData;
};
static_assert(sizeof(TrSecu_OPT) == 272 && alignof(TrSecu_OPT) == 1);

struct TrSecu_EMG {  // emerging stocks: integer prices are hundredths, volumes are shares
  ShortText<6> Id;
  ShortText<16> Name;
  F32 Reference;
  I32 ListValue;
  I32 TradeTime;
  I32 Bid, BidVolume, Ask, AskVolume;
  I32 High, Low, DayValue1, Last, TickVolume, Volume, Turnover, DayValue2;
  I32 Sequence;
  TrSTKDATA PreStkData;
  std::uint8_t Unused[4];
  I32 VolumeBefore;
};
static_assert(sizeof(TrSecu_EMG) == 134 && alignof(TrSecu_EMG) == 1);

struct TrSecu_ZQ {  // securities of a co-brand feed
  ShortText<12> Id;
  ShortText<39> Name;
  std::uint8_t Flags;
  F32 Scale;
  I32 TradeTime, Sequence;
  TrSTKDATA PreStkData;
  F32 Reference, LimitUp, LimitDown;
  std::uint8_t Status;
  F32 Bid[5], Ask[5];
  I32 BidVolume[5], AskVolume[5];
  F32 Open, High, Low, Last;
  I32 Volume, TickVolume, ResendEnd;

  bool IsZqFlagBit4() const { return Flags & 0x10; }  // belongs to no stock group
};
static_assert(sizeof(TrSecu_ZQ) == 225 && alignof(TrSecu_ZQ) == 1);
