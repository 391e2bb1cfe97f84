#pragma once
// The figures of a company's record as dated lists: the codes 0x13000 to 0x1800D.
#include "foundation/market/calc_codes.h"
#include "security_calc/bars.h"

struct TrFUNDDATA;

struct DatedValues {  // oldest first
  std::vector<TrDateW> dates;
  // Missing where a report that it needs is; 0 where the reports have no answer, as for the growth after a loss. For a
  // family's own code: its dates, as date-time bits.
  TArrayOfSingle values;
  bool empty() const { return dates.empty(); }
  int size() const { return static_cast<int>(dates.size()); }
};

// What the figures that involve a price read. Without bars they are missing, and the yields have no answer.
struct FundPrices {
  const Bars* days = nullptr;    // yields
  const Bars* months = nullptr;  // the ratios of each year's last price
};
bool FundCodeReadsDays(int code);
bool FundCodeReadsMonths(int code);
bool FundCodeOfExactMonth(int code);  // 0 in months that have no report, or none yet

// Empty: no such code, or no entries. The lists of ten years end at the last one reported by the clock's date. The two
// ratios that every bar has of its own price list the figure per share that it is divided by.
DatedValues GetArrayOfFundDataRaw_Calc(const TrFUNDDATA& fund, int code, const FundPrices& prices = {});
constexpr bool IsPriceRatio(int code) { return code == code::kPriceToEarnings || code == code::kPriceToNetValue; }

// The value in force in the month of `date`: that of the newest entry up to it, or for the codes that want the exact
// month only that month's. Missing before the oldest entry: a record holds the last 20 quarters and 60 months. Codes
// with a single figure have it at every date.
float FundValueAt(const DatedValues& list, int code, TrDateW date);
int MonthsOfReport(int code);  // 1 or 3
// The value of so many months before the entry in force then: that of the newest entry up to there, which is valid for
// so many months. Missing without one.
float FundValueBefore(const DatedValues& list, TrDateW date, int months, int valid);
