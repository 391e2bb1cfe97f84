#pragma once
// The records of the dated files: one per security and day (day bars also per week and month). The first field is
// always the packed date word, the key by which a file is sorted. Volumes and money are as the data source gives them.
#include "records/Record.h"

struct TrSTKDATA {  // bars of a day, week or month
  U16 Date;
  F32 Close, Open, High, Low, Change, Volume;
  I32 TradeCount, InnerVolume, OuterVolume;  // inner: traded at the bid, outer: at the ask
};
static_assert(sizeof(TrSTKDATA) == 38 && alignof(TrSTKDATA) == 1);
using TarStkData = std::vector<TrSTKDATA>;

struct TrFORDATA {  // foreign investors, in lots
  U16 Date;
  I32 Investable, Holding, BuyVolume, SellVolume;
  std::uint8_t StatusByte;
};
static_assert(sizeof(TrFORDATA) == 19 && alignof(TrFORDATA) == 1);
using TarFORDATA = std::vector<TrFORDATA>;

// What one broker or dealer bought and sold. A price is a packed word, see TGxSTKPRC::DecodeScaledPrice; its bit 15
// is a flag of the source.
struct TrInOutItem {
  U16 BuyVolume, BuyPrice, SellVolume, SellPrice;
};
static_assert(sizeof(TrInOutItem) == 8 && alignof(TrInOutItem) == 1);

struct TrBRKDATA {  // all broker branches; the record has no broker codes, the place tells which one it is
  U16 Date;
  TrInOutItem Items[250];
};
static_assert(sizeof(TrBRKDATA) == 2002 && alignof(TrBRKDATA) == 1);
using TarBRKDATA = std::vector<TrBRKDATA>;

struct TrSELFDATA {  // item i belongs to record i, in file order, of the dealer list
  U16 Date;
  TrInOutItem Items[150];
};
static_assert(sizeof(TrSELFDATA) == 1202 && alignof(TrSELFDATA) == 1);

struct TrDSLFDATA {  // dealers' own account
  U16 Date;
  I32 BuyVolume, SellVolume;
};
static_assert(sizeof(TrDSLFDATA) == 10 && alignof(TrDSLFDATA) == 1);
using TarDSLFDATA = std::vector<TrDSLFDATA>;

// Margin trading. The short side stores sales first.
struct TrMarginSums {
  I32 Buy, Sell, Repay, Balance;
};
struct TrShortSums {
  I32 Sell, Buy, Repay, Balance;
};
struct TrALLMARDATA {  // the whole market
  U16 Date;
  struct TrMargin {
    TrMarginSums Money, Sheets;  // sheets: lots of 1000 shares
  } Margin;
  struct TrShort {
    struct TrMoney {
      I32 Sell, Buy;
    } Money;
    TrShortSums Sheets;
  } Short;
};
static_assert(sizeof(TrALLMARDATA) == 58 && alignof(TrALLMARDATA) == 1);

struct TrMARDATA {  // one security
  U16 Date;
  struct TrMargin {
    I32 Buy, Sell, Repay, Balance, Limit;
  } Margin;
  struct TrShort {
    I32 Sell, Buy, Repay, Balance, Limit;
  } Short;
};
static_assert(sizeof(TrMARDATA) == 42 && alignof(TrMARDATA) == 1);
using TarMARDATA = std::vector<TrMARDATA>;

struct TrBRKSAVDATA {  // main force
  U16 Date;
  F32 MainBuy, MainSell;
};
static_assert(sizeof(TrBRKSAVDATA) == 10 && alignof(TrBRKSAVDATA) == 1);
using TarBRKSAVDATA = std::vector<TrBRKSAVDATA>;

struct TrOFFDATA {
  U16 Date;
  I32 DayTradeVolume;
};
static_assert(sizeof(TrOFFDATA) == 6 && alignof(TrOFFDATA) == 1);
using TarOFFDATA = std::vector<TrOFFDATA>;

struct TrTRIDATA {  // counts of buying and selling brokers, and who traded
  U16 Date;
  I16 BuyerCount, SellerCount;
  F32 Retail, Solid, Main;
};
static_assert(sizeof(TrTRIDATA) == 18 && alignof(TrTRIDATA) == 1);
using TarTRIDATA = std::vector<TrTRIDATA>;

struct TrSAVDATA {
  U16 Date;
  I32 Value;
};
static_assert(sizeof(TrSAVDATA) == 6 && alignof(TrSAVDATA) == 1);

struct TrPQLDATA {  // volume at each traded price; the three arrays go together
  U16 Date;
  std::uint8_t LevelBytes[100];
  I16 LevelCount;
  F32 LevelPrices[100], LevelVolumes[100];
  int Count() const { return std::clamp<int>(LevelCount, 0, 100); }
};
static_assert(sizeof(TrPQLDATA) == 904 && alignof(TrPQLDATA) == 1);

struct TrSHEETDATA {
  U16 Date;
  F32 SheetValue;
};
static_assert(sizeof(TrSHEETDATA) == 6 && alignof(TrSHEETDATA) == 1);

struct TrUDDATA {
  U16 Date;
  U16 Count1, Count2, Count3;
};
static_assert(sizeof(TrUDDATA) == 8 && alignof(TrUDDATA) == 1);

struct TrTRUDATA {  // investment trusts
  U16 Date;
  I32 NetBuy;
};
static_assert(sizeof(TrTRUDATA) == 6 && alignof(TrTRUDATA) == 1);
using TarTRUDATA = std::vector<TrTRUDATA>;

// The bars inside one day: item i is the (i + 1)-th slot of the trading day, all zero before the first trade.
struct TrRealItem {
  F32 Close, Open, High, Low, Volume;
};
template <class CountField, int Slots>
struct TrRealBars {
  static constexpr int kSlots = Slots;
  U16 Date;
  CountField ItemCount;
  TrRealItem Items[Slots];
  int Count() const { return std::min<int>(ItemCount, Slots); }
};
using TrREALDATA = TrRealBars<std::uint8_t, 90>;  // five minutes
using TrREALDATA_M01 = TrRealBars<U16, 450>;      // one minute
static_assert(sizeof(TrREALDATA) == 1803 && alignof(TrREALDATA) == 1);
static_assert(sizeof(TrREALDATA_M01) == 9004 && alignof(TrREALDATA_M01) == 1);
