#pragma once
// The calculation codes that screens of several families ask for.

namespace bar_code {
inline constexpr int kDate = 0, kOpen = 1, kHigh = 2, kLow = 3, kClose = 4, kChange = 5, kVolume = 6;
inline constexpr int kReference = 10, kLimitUp = 11, kLimitDown = 12;
}  // namespace bar_code

// The first code of a family answers the dates on which it has data.
namespace family {
inline constexpr int kBars = 0, kForeign = 0x1000, kDayTrades = 0x4000, kMinutes = 0x5000, kDealers = 0x6000,
                     kTrusts = 0x7000, kMainForce = 0x8000, kMargin = 0xA000, kBrokers = 0xE000;
}  // namespace family
