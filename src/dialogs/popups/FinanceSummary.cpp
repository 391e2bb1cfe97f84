#include "dialogs/popups/FinanceSummary.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "indicators/formulas/TGxSOC.h"

using TGxDTU::DateWordOf;
using TGxUnionDate::FormatDate;

namespace {

constexpr int kClose = 4, kQuarterly = 0x14000, kMonthly = 0x15000, kDividends = 0x18000;
constexpr int kMarginBalance = 0xB004, kMarginChange = 0xB013, kShortChange = 0xB014;
constexpr int kMeetingRow = 6, kSharesRow = 7, kCashRow = 8;  // from the first on, the reports are of the dividends
constexpr int kDayStyle = 13, kMonthStyle = 14;

// The bar that a date falls into, or the one before it.
PackedDateTime BarOf(const std::string& id, int period, PackedDateTime date) {
  const bool newest = date == 0 || date == kNoValueBits;
  if (!newest && period == 0) return date;
  const TArrayOfSingle bars = KOVA().GetSeriesRange(0, period, id, 0, newest ? 0 : 100).dates;
  if (newest) return bars.empty() ? kNoValueBits : AsDateTime(bars[0]);
  const TrDateW latest = period == Period::kMonth ? DateWordOf(date) | 31 : DateWordOf(date);
  const auto bar = std::ranges::find_if(bars, [&](float d) { return DateWordOf(AsDateTime(d)) <= latest; });
  return TGxDTU::PackDateTime(bar == bars.end() ? DateWordOf(date) : DateWordOf(AsDateTime(*bar)),
                              TGxDTU::TimeWordOf(date));
}

PackedDateTime ReportDate(int family, const std::string& id, int period, PackedDateTime date) {
  const int index = KOVA().FindDateIndex(family, period, id, date, Nearest::Older);
  if (index < 0) return date;
  const TArrayOfSingle found = KOVA().GetSeriesRange(family, period, id, index, index).dates;
  return found.empty() ? date : AsDateTime(found[0]);
}

// Meetings are announced ahead. What is expected is that of the last one announced, as the yield beside it is.
PackedDateTime YearAhead(const std::string& id) {
  constexpr PackedDateTime kYear = PackedDateTime{TGxUnionDate::Encode(1, 0, 0)} << 16;
  const PackedDateTime newest = BarOf(id, 0, 0);
  return newest == kNoValueBits || KOVA().GetSeriesRange(kDividends, 0, id, 0, 0).dates.empty() ? kNoValueBits
                                                                                                : newest + kYear;
}

float ValueAt(const FinanceSummary::Row& row, const std::string& id, int period, PackedDateTime date) {
  if (date == kNoValueBits) return kNoValue;
  // The change of a balance is 0 also on a day whose balances have not been published yet.
  if ((row.code == kMarginChange || row.code == kShortChange) &&
      !HasValue(ValueAt({{}, kMarginBalance}, id, period, date)))
    return kNoValue;
  TArrayOfString arguments;
  for (const std::string& number : row.parameters)
    arguments.push_back(TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {number}));
  const TArraysOfSingle series =
      KOVA().CalcFormulas({TGxSOC::BuildCode(row.code, -1, "X", arguments)}, {AsElement(date)}, period, id);
  return series.empty() || series[0].empty() ? kNoValue : series[0][0];
}

// As digits with a western or a ROC year, or as a date-time, whose bits make a number below zero.
std::string MeetingText(float value) {
  if (value < 0) return FormatDate(DateWordOf(AsDateTime(value)), kDayStyle);
  return value < 1 ? "" : std::to_string(ToInteger(value) - (value >= 20000000 ? 19110000 : 0));
}

}  // namespace

FinanceSummary::FinanceSummary()
    : lists{{{{{"外資買超", 0x1006},
               {"投信買超", 0x7001},
               {"自營商買超", 0x6003},
               {"主力買超", 0x8003},
               {"融資增加量", kMarginChange},
               {"融券增加量", kShortChange},
               {"融資使用率", 0xB00B},
               {"券資比", 0xB00D},
               {"當日沖銷量", 0x4001},
               {"平均成交價", 0x13},
               {"最大量價", 0x14},
               {"籌碼日期"}}},
             {{{"稅前EPS", 0x13008, "元"},
               {"本益比(估)", 0x13012, "倍"},
               {"月營收上月比", 0x15004, "%"},
               {"月營收去年比", 0x15005, "%"},
               {"累營收去年比", 0x15006, "%"},
               {"股　本", 0x12000, "億"},
               {"股東會日期", 0x18000},
               {"預計配股", 0x18005, "股"},
               {"預計配息", 0x18002, "元"},
               {"預計合計", 0x18006, "元"},
               {"殖利率", 0x18007, "%"},
               {"月報日期"}}},
             {{{"稅後EPS", 0x13009, "元"},
               {"每股淨值", 0x1400D, "元"},
               {"股價淨值比", 0x1400F, "倍"},
               {"負債比率", 0x1400C, "%"},
               {"資本公積", 0x14008, "億"},
               {"業外收入", 0x13004, "億"},
               {"稅後盈餘", 0x13006, "億"},
               {"保留盈餘", 0x14009, "億"},
               {"股東報酬率", 0x1300D, "%"},
               {"毛利率", 0x1300C, "%"},
               {"營業利益", 0x13003, "億"},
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
  const PackedDateTime date = BarOf(id, period, given);
  const PackedDateTime dividend_date = YearAhead(id);
  for (int list = 0; list < kLists; ++list)
    for (int i = 0; i < kDateRow; ++i) {
      const bool dividend = list == kReports && i >= kMeetingRow;
      lists[list][i].text = ValueText(list, i, ValueAt(lists[list][i], id, period, dividend ? dividend_date : date));
    }
  lists[kChips][kDateRow].text = FormatDate(DateWordOf(date), kDayStyle);
  lists[kReports][kDateRow].text = FormatDate(DateWordOf(ReportDate(kMonthly, id, period, date)), kMonthStyle);
  lists[kBalance][kDateRow].text = FormatDate(DateWordOf(ReportDate(kQuarterly, id, period, date)), kMonthStyle);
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
