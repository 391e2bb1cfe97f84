#include "data_engine/subscriptions/subs_text.h"

#include <algorithm>

#include "data_engine/subscriptions/conditions.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "security_calc/formulas/formula_web.h"

namespace {

constexpr std::string_view kFutureProducts[] = {"TXF", "EXF", "FXF", "MXF"};
constexpr int kFirstFuture = 9501, kMonths = 12;

}  // namespace

std::string FieldOf(std::string_view text, char separator, std::size_t i) {
  const TArrayOfString fields = SplitDelimited(text, separator);
  return i < fields.size() ? fields[i] : "";
}

bool IsFormulaCode(int code) { return code >= FormulaWeb::kCross && code <= FormulaWeb::kOneTerm; }

std::string NormalizeCri(std::string_view subscription) {
  const TArrayOfString fields = SplitDelimited(FieldOf(Trim(FieldOf(subscription, '|', 0)), '&', 0), ',');
  const int code = fields.empty() ? -1 : ParseInt(fields[0], -1);
  const StockCondition* condition = FindStockCondition(code);
  if (!IsFormulaCode(code) && !(condition && std::ssize(fields) >= condition->least_fields)) return "";
  return std::string(subscription) + (subscription.find('|') == subscription.npos ? "|0" : "");
}

std::string NumericFutureId(std::string_view id) {
  for (int product = 0; product < std::ssize(kFutureProducts); ++product)
    if (id.size() > 3 && id.starts_with(kFutureProducts[product]))
      return Format("%4.4d", kFirstFuture + product * kMonths + (static_cast<std::uint8_t>(id[3]) - 'A'));
  return std::string(id);
}

std::string DisplayFutureId(std::string_view id, const Civil& today) {
  const int number = ParseInt(id, 0);
  if (number < kFirstFuture || number >= kFirstFuture + std::ssize(kFutureProducts) * kMonths) return std::string(id);
  const int product = (number - kFirstFuture) / kMonths, month = (number - kFirstFuture) % kMonths + 1;
  const std::string letter(1, static_cast<char>('A' + month - 1));
  return Format("%s%s%d", kFutureProducts[product], letter, (today.year + (month < today.month)) % 10);
}

int MinutesSinceOpening(const Civil& now) { return std::max(now.hour * 60 + now.minute - kOpeningMinute, 0); }

bool IsPeriodDue(const Civil& now, std::int64_t& mark, int period, DueMode mode) {
  constexpr int kClosingPricesAreIn = kSessionMinutes + 4;
  if (mode == DueMode::kEveryTrade) return period == 0;
  if (period == 0) return false;
  const int minutes = MinutesSinceOpening(now);
  if (minutes >= kSessionMinutes) return minutes == kClosingPricesAreIn;
  if (mark == 0) mark = std::int64_t{period} * ((minutes - 1) / period + 1);
  if (minutes < mark) return false;
  if (mode == DueMode::kAdvance) mark += period;
  return true;
}
