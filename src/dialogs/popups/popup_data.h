#pragma once
// What the pop-up charts choose from their data.
#include "application/requests.h"

struct ThreeDays {
  TArrayOfSingle keys;  // newest first; empty: no bar is that old
  int newest_day_bars = 0;
};
ThreeDays ThreeDaysUpTo(const TArrayOfSingle& keys, TrDateW date);

struct PriceRow {
  float price, volume;
  bool operator==(const PriceRow&) const = default;
};
inline constexpr std::size_t kMostPriceRows = 40;
// The highest price first. Of more than fit, the close and the largest volumes.
std::vector<PriceRow> PriceVolumeRows(const PriceVolume& traded, float close);
