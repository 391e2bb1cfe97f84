#pragma once
// The looks and slots that several tables have in common.
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "screens/tables/base/table_rules.h"

namespace tables {

inline constexpr int kWhole = kNoDecimals, kCents = kTwoDecimals;

inline Ink MarginUsageInk() { return Around(70, ui::kFuchsia, ui::kLime, ui::kFuchsia); }
inline Ink ShortToMarginInk() { return Around(30, ui::kRed, ui::kYellow, ui::kRed); }
inline Ink DebtRatioInk() { return BySign(60); }
inline Ink FuchsiaScale() { return Around(0, ui::kFuchsia, ui::kAqua, ui::kLime); }

inline std::vector<DayCount> HighAndLowDays(bool enabled = true) {
  return {{"均　高", &TrFuncParam::MAC_HP, enabled}, {"均　低", &TrFuncParam::MAC_LP, enabled}};
}
inline std::string MeanHighCaption(const TrFuncParam& par) { return Format("%d均高", par.MAC_HP); }
inline std::string MeanLowCaption(const TrFuncParam& par) { return Format("%d均低", par.MAC_LP); }

inline void AddPriceTriple(TableDescription& table, Slot like = {}) {
  for (const int limit : kPriceTriple) table.slots.push_back({limit, like.parameter, like.last_day});
}

}  // namespace tables
