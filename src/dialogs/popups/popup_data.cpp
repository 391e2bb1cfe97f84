#include "dialogs/popups/popup_data.h"

#include <algorithm>
#include <utility>

#include "foundation/time/TGxDTU.h"
#include "foundation/values/utility_compare.h"

ThreeDays ThreeDaysUpTo(const TArrayOfSingle& keys, TrDateW date) {
  ThreeDays result;
  int days = 0;
  TrDateW last = kNoDate;
  for (const float key : keys) {
    const TrDateW day = TGxDTU::DateWordOf(AsDateTime(key));
    if (!HasValue(key) || day > date) continue;
    if (std::exchange(last, day) != day && ++days > 3) break;
    result.keys.push_back(key);
    result.newest_day_bars += days == 1;
  }
  return result;
}

std::vector<PriceRow> PriceVolumeRows(const PriceVolume& traded, float close) {
  std::vector<PriceRow> rows;
  for (std::size_t i = 0; i < std::min(traded.prices.size(), traded.volumes.size()); ++i)
    if (HasValue(traded.prices[i]) && HasValue(traded.volumes[i]))
      rows.push_back({traded.prices[i], traded.volumes[i]});
  if (rows.size() > kMostPriceRows) {
    std::ranges::stable_sort(rows, std::greater(), [&](const PriceRow& row) {
      return std::pair(HasValue(close) && TGxU::CompareFloat(row.price, close) == 0, row.volume);
    });
    rows.resize(kMostPriceRows);
  }
  std::ranges::stable_sort(rows, std::greater(), &PriceRow::price);
  return rows;
}
