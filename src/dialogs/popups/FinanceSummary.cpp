#include "dialogs/popups/FinanceSummary.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "indicators/formulas/TGxSOC.h"

using TGxDTU::DateWordOf;
using TGxUnionDate::FormatDate;

namespace {

using namespace code;
constexpr int kMeetingRow = 6, kSharesRow = 7, kCashRow = 8;  // from the first on, the reports are of the dividends
constexpr int kDayStyle = 13, kMonthStyle = 14;

// Of the record that belongs to a date: the newest one that is no later.
PackedDateTime DateOfRecord(int family, const std::string& id, int period, PackedDateTime date) {
  const int index = KOVA().FindDateIndex(family, period, id, date, Nearest::Older);
  if (index < 0) return date;
  const TArrayOfSingle found = KOVA().GetSeriesRange(family, period, id, index, index).dates;
  return found.empty() ? date : AsDateTime(found[0]);
}

// Of the bar that a date falls into, or the one before it.
PackedDateTime DateOfBar(const std::string& id, int period, PackedDateTime date) {
  if (date == 0 || date == kNoValueBits) {
    const TArrayOfSingle newest = KOVA().GetSeriesRange(0, period, id, 0, 0).dates;
    return newest.empty() ? kNoValueBits : AsDateTime(newest[0]);
  }
  constexpr PackedDateTime kLastDay = PackedDateTime{31} << 16;
  return DateOfRecord(0, id, period, period == Period::kMonth ? date | kLastDay : date);
}

// Meetings are announced ahead. What is expected is that of the last one announced, as the yield beside it is.
PackedDateTime YearAhead(const std::string& id) {
  constexpr PackedDateTime kYear = PackedDateTime{TGxUnionDate::Encode(1, 0, 0)} << 16;
  const PackedDateTime newest = DateOfBar(id, 0, 0);
  return newest == kNoValueBits || KOVA().GetSeriesRange(family::kMeetings, 0, id, 0, 0).dates.empty() ? kNoValueBits
                                                                                                       : newest + kYear;
}

float ValueAt(const FinanceSummary::Row& row, const std::string& id, int period, PackedDateTime date) {
  if (date == kNoValueBits) return kNoValue;
  TArrayOfString arguments;
  for (const std::string& number : row.parameters)
    arguments.push_back(TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {number}));
  return KOVA().GetValueAt(
      {.id = id, .period = period, .bar = date, .formula = TGxSOC::BuildCode(row.code, -1, "X", arguments)});
}

// As digits with a western or a ROC year, or as a date-time, whose bits make a number below zero.
std::string MeetingText(float value) {
  if (value < 0) return FormatDate(DateWordOf(AsDateTime(value)), kDayStyle);
  return value < 1 ? "" : std::to_string(ToInteger(value) - (value >= 20000000 ? 19110000 : 0));
}

}  // namespace

FinanceSummary::FinanceSummary()
    : lists{{{{{"外資買超", kForeignNet},
               {"投信買超", kTrustNet},
               {"自營商買超", kDealerNet},
               {"主力買超", kMainNet},
               {"融資增加量", kMarginChange},
               {"融券增加量", kShortChange},
               {"融資使用率", kMarginUsage},
               {"券資比", kShortToMargin},
               {"當日沖銷量", kDayTrades},
               {"平均成交價", kMeanTradePrice},
               {"最大量價", kMostTradedPrice},
               {"籌碼日期"}}},
             {{{"稅前EPS", kPretaxEps, "元"},
               {"本益比(估)", kPriceToEarnings, "倍"},
               {"月營收上月比", kRevenueOverLastMonth, "%"},
               {"月營收去年比", kRevenueOverLastYear, "%"},
               {"累營收去年比", kYearRevenueGrowth, "%"},
               {"股　本", kCapital, "億"},
               {"股東會日期", family::kMeetings},
               {"預計配股", kExpectedStock, "股"},
               {"預計配息", kExpectedCash, "元"},
               {"預計合計", kExpectedPayout, "元"},
               {"殖利率", kYield, "%"},
               {"月報日期"}}},
             {{{"稅後EPS", kEps, "元"},
               {"每股淨值", kNetValue, "元"},
               {"股價淨值比", kPriceToNetValue, "倍"},
               {"負債比率", kDebtRatio, "%"},
               {"資本公積", kCapitalReserve, "億"},
               {"業外收入", kOtherIncome, "億"},
               {"稅後盈餘", kEarnings, "億"},
               {"保留盈餘", kRetainedEarnings, "億"},
               {"股東報酬率", kReturnOnEquity, "%"},
               {"毛利率", kGrossMargin, "%"},
               {"營業利益", kOperatingProfit, "億"},
               {"季報日期"}}}}} {}

void FinanceSummary::SetFieldDefs(const TArrayOfString& definitions) {
  for (const std::string& definition : definitions) {
    StringList fields;
    fields.SetCommaText(definition);
    if (fields.Count() < 4) continue;
    const int list = ParseInt(fields[0], -1), index = ParseInt(fields[1], -1);
    if (list < 0 || list >= kLists || index < 0 || index >= kRows) continue;
    const TArrayOfString codes = Split(fields[3], ",");
    Row& row = lists[list][index];
    row = {
        fields[2], ParseInt(codes[0], -1), fields.Count() > 4 ? fields[4] : row.unit, {codes.begin() + 1, codes.end()}};
  }
}

void FinanceSummary::Load(const std::string& id, int period, PackedDateTime given) {
  period = std::max(period, 0);
  const PackedDateTime date = DateOfBar(id, period, given);
  const PackedDateTime dividend_date = YearAhead(id);
  for (int list = 0; list < kLists; ++list)
    for (int i = 0; i < kDateRow; ++i) {
      const bool dividend = list == kReports && i >= kMeetingRow;
      lists[list][i].text = ValueText(list, i, ValueAt(lists[list][i], id, period, dividend ? dividend_date : date));
    }
  lists[kChips][kDateRow].text = FormatDate(DateWordOf(date), kDayStyle);
  lists[kReports][kDateRow].text =
      FormatDate(DateWordOf(DateOfRecord(family::kRevenue, id, period, date)), kMonthStyle);
  lists[kBalance][kDateRow].text =
      FormatDate(DateWordOf(DateOfRecord(family::kBalanceSheets, id, period, date)), kMonthStyle);
  const float price = ValueAt({{}, kClose}, id, period, date);
  price_text = Format("%s: %s ", lists[kChips][kDateRow].text, HasValue(price) ? FixedDecimals(price, 2) : "---");
}

std::string FinanceSummary::ValueText(int list, int row, float value) {
  if (!HasValue(value)) return {};
  if (list == kChips) {
    const bool percent = row == 6 || row == 7, price = row == 9 || row == 10;
    return TGxU::FloatToText(percent || price ? 2 : 0, true, value) + (percent ? "%" : "");
  }
  if (list == kBalance || row < kMeetingRow) return TGxU::FloatToText(2, true, value);
  if (row == kMeetingRow) return MeetingText(value);
  if (row == kCashRow) return TGxU::FloatToText(0, true, value * 1000);
  return TGxU::FloatToText(2, true, row == kSharesRow ? value * 100 : value, false, -9);
}
