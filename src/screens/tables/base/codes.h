#pragma once
// The calculation codes and looks that several tables have in common.
#include "foundation/text/Text.h"
#include "screens/tables/base/table_rules.h"

namespace tables {

namespace code {
using namespace bar_code;
inline constexpr int kTurnover = 0xE, kAveragePrice = 0x121, kChangeRate = 0x123, kNextLimitUp = 0x124,
                     kNextLimitDown = 0x125, kAmplitude = 0x126, kVolumeChangeRate = 0x127;
inline constexpr int kMeanHigh = 0x100, kMeanLow = 0x101, kMeanClose = 0x102, kRise = 0x122;
inline constexpr int kForeignNet = 0x1006, kDealerNet = 0x6003, kTrustNet = 0x7001;
inline constexpr int kMainNet = 0x8003, kDayTrades = 0x4001;
inline constexpr int kMarginBought = 0xB001, kMarginSold = 0xB002, kMarginRepaid = 0xB003, kMarginBalance = 0xB004;
inline constexpr int kShortBought = 0xB006, kShortSold = 0xB007, kShortRepaid = 0xB008, kShortBalance = 0xB009;
inline constexpr int kMarginUsage = 0xB00B, kShortToMargin = 0xB00D;
inline constexpr int kCapital = 0x12000;
inline constexpr int kPretaxEps = 0x13008, kPriceToEarnings = 0x13012, kDebtRatio = 0x1400C, kNetValue = 0x1400D;
inline constexpr int kYield = 0x18007;
// Of one broker.
inline constexpr int kBrokerBuyPrice = 0xE003, kBrokerSellPrice = 0xE004, kBrokerBought = 0xE005, kBrokerSold = 0xE006,
                     kBrokerNet = 0xE009, kBrokerTotal = 0xE027;
// Sums from the start to the end date.
inline constexpr int kRangeMainNet = 0xA8000, kRangeForeignNet = 0xA8001, kRangeTrustNet = 0xA8002,
                     kRangeDealerNet = 0xA8003, kRangeVolume = 0xA8017;
}  // namespace code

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

inline void AddPriceTriple(TableSpec& table, Slot like = {}) {
  for (const int limit : kPriceTriple) table.slots.push_back({limit, like.parameter, like.last_day});
}

}  // namespace tables
