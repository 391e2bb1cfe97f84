#pragma once
// The tables that line up many stocks by their chips, their reports or a statistic. Each function describes the
// screens that stand beside it, and tells them apart by their number.
#include "foundation/market/calc_codes.h"
#include "screens/tables/base/TableDescription.h"

namespace tables {

TableDescription ChipTable(const TableArgs& args);     // 10400 to 10407: who bought and sold
TableDescription MarginTable(const TableArgs& args);   // 10408 to 10411: margin, day trades, popularity
TableDescription ReportTable(const TableArgs& args);   // 10412 to 10418: monthly and quarterly reports
TableDescription PayoutTable(const TableArgs& args);   // 10419 and 10420: ex-rights days and meetings
TableDescription RankingTable(const TableArgs& args);  // 10422 to 10427

// The combined report, which the searches show too: three slots of monthly revenue, then these of the newest quarter.
inline constexpr int kNewestQuarterFigures[] = {code::kPretaxEps,      code::kGrossMargin,      code::kDebtRatio,
                                                code::kCapitalReserve, code::kRetainedEarnings, code::kOtherIncome,
                                                code::kNetValue};
ColumnList CombinedReportColumns();

// 3 when the means of 1, 3, 6 and 9 days fall in that order, 2 from the second on, 1 for the last two; below 0 for
// those that rise.
int TrendScore(float one, float three, float six, float nine);

struct PriceSpan {
  float low, high;
};
std::optional<PriceSpan> SpanOf(const TArrayOfSingle& lows, const TArrayOfSingle& highs);  // a low of 0 is no trade

}  // namespace tables
