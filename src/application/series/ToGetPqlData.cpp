#include "application/series/ToGetPqlData.h"

#include <algorithm>
#include <map>

#include "application/HeldService.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxDTU.h"
#include "records/service/operations.h"

PriceVolume ToGetPqlData::GetRangeDistribution(std::string_view id, TrDateW first, TrDateW last) const {
  if (first > last) std::swap(first, last);
  if (!service_.files || last == kNoDate || !TGxUnionDate::IsDateWord(first)) return {};

  struct Level {
    float price = 0;
    double volume = 0;
  };
  std::map<std::int64_t, Level, std::greater<>> levels;  // by thousandths: the same price may differ in its last bit
  PriceVolume distribution;
  const auto add = [&](TrDateW date, float price, float volume) {
    if (!(price > 0) || !(volume >= 0)) return;
    if (distribution.first == 0 || date < distribution.first) distribution.first = date;
    distribution.last = std::max(distribution.last, date);
    Level& level = levels.try_emplace(RoundToInteger<std::int64_t>(price * 1000.0), Level{price}).first->second;
    level.volume += volume;
  };

  Bytes records;
  int count = 0;
  bool today_is_wanted = first <= trading_date_ && trading_date_ <= last;
  if (service_.Ask(&IKovadata::GetDataWhole, code::kPriceVolumeRecords, 0, id,
                   static_cast<int>(TGxDTU::PackDateTime(last, 0)), static_cast<int>(TGxDTU::PackDateTime(first, 0)),
                   records, count))
    for (const TrPQLDATA& day : TGxVAR::FromVariant<TrPQLDATA>(records)) {
      if (day.Date < first || day.Date > last) continue;
      if (day.Date == trading_date_) today_is_wanted = false;
      for (int i = 0; i < day.Count(); ++i) add(day.Date, day.LevelPrices[i], day.LevelVolumes[i]);
    }
  if (today_is_wanted) {
    const razo::PriceVolume today = razo::TodayPriceVolume(*service_.files, id);
    for (std::size_t i = 0; i < today.prices.size(); ++i) add(trading_date_, today.prices[i], today.volumes[i]);
  }

  for (const auto& [key, level] : levels) {
    distribution.prices.push_back(level.price);
    distribution.volumes.push_back(static_cast<float>(level.volume));
  }
  return distribution;
}
