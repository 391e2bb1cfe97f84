#pragma once
// The fundamental data of one company: one record of nine blocks. Entries of a block are filled from 0, in ascending
// order of their date words. Count() is what a reader may rely on; the stored byte may say anything.
#include "records/Record.h"

inline constexpr int kFundEntries = 10;  // of the blocks that are not series
template <int Slots, int FigureCount>
struct TrFundSeries {
  static constexpr int kSlots = Slots, kFigures = FigureCount;
  std::uint8_t ItemCount;
  U16 EntryDate[Slots];
  F32 Figures[FigureCount][Slots];  // [figure][entry]
  int Count() const { return std::min<int>(ItemCount, Slots); }
};

struct TrFundCompany {
  FixedText<146> MainProducts;  // also the description of the company
  FixedText<51> Address;
  FixedText<13> Phone;
  FixedText<11> Chairman, GeneralManager;
  FixedText<41> StockAgent;
  U16 FoundedDate, ListedDate;
};
struct TrFundInvest {  // where the company has put its money
  std::uint8_t ItemCount;
  FixedText<38> BusinessName[kFundEntries];
  F32 HoldingRatio[kFundEntries];  // percent
  int Count() const { return std::min<int>(ItemCount, kFundEntries); }
};
struct TrFundHolder {
  std::uint8_t ItemCount;
  FixedText<17> HolderName[kFundEntries];
  FixedText<9> Representative[kFundEntries];
  FixedText<15> Title[kFundEntries];
  F32 HoldingRatio[kFundEntries];  // percent, 0: not known
  int Count() const { return std::min<int>(ItemCount, kFundEntries); }
};
struct TrFundProfit : TrFundSeries<20, 7> {  // quarterly statements
  enum { Revenue, GrossProfit, OperatingProfit, NonOperatingIncome, PretaxEarnings, AfterTaxEarnings, AfterTaxEPS };
};
struct TrFundAsset : TrFundSeries<20, 12> {  // balance sheets
  enum {
    CurrentAssets,
    FixedAssets,
    LongTermInvestments,
    TotalAssets,
    CurrentLiabilities,
    LongTermLiabilities,
    TotalLiabilities,
    CapitalReserve,
    RetainedEarnings,
    ShareCapital,
    Equity,
    NetAssetValue  // the last one per share
  };
};
struct TrFundIncome : TrFundSeries<60, 3> {  // monthly revenue
  enum { MonthlyRevenue, CumulativeRevenue, Figure3 };
};
struct TrFundEarn : TrFundSeries<60, 2> {  // monthly earnings
  enum { CumulativeEarnings, Figure2 };
};
struct TrFundRelProfit : TrFundSeries<10, 5> {  // dividends and capital increases
  enum { CashDividend, StockDividend, RightsIssue, RightsIssuePrice, CapitalIncrease };
};
struct TrFundMeeting {  // shareholder meetings
  std::uint8_t ItemCount;
  U16 EntryDate[kFundEntries];
  FixedText<61> Address[kFundEntries];
  F32 ExpectedCashDividend[kFundEntries], StockDividendPart1[kFundEntries], StockDividendPart2[kFundEntries];
  int Count() const { return std::min<int>(ItemCount, kFundEntries); }
};

struct TrFUNDDATA {
  TrFundCompany Company;
  TrFundInvest Invest;
  TrFundHolder Holder;
  TrFundProfit Profit;
  TrFundAsset Asset;
  TrFundIncome Income;
  TrFundEarn Earn;
  TrFundRelProfit RelProfit;
  TrFundMeeting Meeting;
};
static_assert(sizeof(TrFundCompany) == 277 && sizeof(TrFundInvest) == 421 && sizeof(TrFundHolder) == 451);
static_assert(sizeof(TrFundProfit) == 601 && sizeof(TrFundAsset) == 1001 && sizeof(TrFundIncome) == 841);
static_assert(sizeof(TrFundEarn) == 601 && sizeof(TrFundRelProfit) == 221 && sizeof(TrFundMeeting) == 751);
static_assert(sizeof(TrFUNDDATA) == 5165 && alignof(TrFUNDDATA) == 1);
