// How many decimals a price or an indicator's value is shown with.
#include <algorithm>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"

namespace {

bool OneOf(int number, std::initializer_list<int> numbers) { return std::ranges::count(numbers, number) > 0; }

}  // namespace

int ToKOVA::GetValueDecimals(int indicator, bool whole_lots) {
  const bool always =
      OneOf(indicator, {4,   5,   6,   8,   14,  15,  20,  31,  37,  39,  41,  42,  104, 105, 107, 108,
                        202, 312, 314, 316, 317, 319, 406, 407, 408, 416, 505, 511, 512, 513, 800, 801});
  const bool here = whole_lots ? OneOf(indicator, {1, 100, 109, 110, 111, 112, 300, 301, 313})
                               : OneOf(indicator, {306, 307, 308, 309, 310, 311, 315, 318});
  return always || here ? 0 : 2;
}

std::optional<int> ToKOVA::GetLineDecimals(std::string_view code, int indicator, int field, bool whole_lots) const {
  const bool lots = whole_lots || Groups().IsFutures(code);
  if (OneOf(field, {code::kForeignHeldRate, code::kMarginUsage, code::kShortUsage, code::kMarginChangePercent,
                    code::kShortChangePercent, 0xB018, 0xB019}))
    return 2;
  if (OneOf(field, {0xC011, 0xE023, 0xF023}) ||
      OneOf(indicator, {1,   14,  31,  37,  39,  100, 105, 107, 108, 109, 110, 111, 112, 116, 120,
                        121, 300, 301, 302, 303, 306, 307, 312, 313, 314, 316, 317, 319, 417, 512}))
    return lots ? 0 : 2;
  if (OneOf(indicator, {22, 29, 308, 309})) return lots ? 2 : 0;
  return {};
}

int ToKOVA::GetFloatPos(std::string_view code, float price) const {
  const auto by_price = [&](float none_from, float one_from) {
    return !HasValue(price) ? 2 : price >= none_from ? 0 : price >= one_from ? 1 : 2;
  };
  if (Trim(code).empty()) return by_price(500, 50);
  if (Groups().IsStockFutures(code)) return 1;
  return Groups().IsFutures(code) ? by_price(9999, 500) : 2;
}
