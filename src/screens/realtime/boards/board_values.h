#pragma once
// What several kinds of panel read and write alike.
#include <string>

#include "screens/realtime/base/security_cells.h"

inline constexpr int kLastMinute = kMinutesOfStocks - 1;

// The values of now, one for each code; `otherwise` for all when there is no answer. No id: of the whole market.
TArrayOfSingle LatestValues(const std::string& id, const TArrayOfInteger& codes, float otherwise = 0);

struct DayPrices {
  DayPrices(const std::string& id, int period);
  float reference = 0;
  TArrayOfSingle closes;  // a bar without a price has no value
  // The price after so many bars: a bar without one keeps the price before it. None before the first.
  float After(int bars) const;
  float AfterOrReference(int bars) const;
};
float LastValueOf(const TArrayOfSingle& series, int count);  // among the first `count`; none when they have none

struct PriceChange {  // both 0 while the price is 0, and without a value while it or the reference has none
  PriceChange(float price, float reference);
  float amount = kNoValue, percent = kNoValue;
  ui::Color Color() const;
};
std::string AbsoluteText(int format, float value);     // as TGxU::FormatByCode
std::string PercentText(int format, float percent);    // the same, with "%" unless it is blank
int CursorPoint(int position, std::size_t bar_count);  // where the line of a chart with so many bars stands
