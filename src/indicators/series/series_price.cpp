// The trading day, limit prices on the tick grid, and what depends on the dates beside a series.
#include <algorithm>

#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/TGxDTU.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {

int BarsOfToday(int open, int day_minutes, TrDateW date, int bar_minutes) {
  const int step = std::max(bar_minutes, 1), bars = day_minutes / step + (day_minutes % step > 0);
  if (date != TGxUnionDate::Today()) return bars;
  const Civil now = TGxDTU::DecodeTime(Clock::Now());
  const int passed = TGxDTU::MinutesOf(now.hour, now.minute, open);
  return passed < 0 ? 0 : std::min(bars, passed / step + 1);
}

float TickPriceUp(float rate, float price) { return TGxSTKPRC::UpperLimit(rate, price); }

float TickPriceDown(float rate, float price) { return TGxSTKPRC::LowerLimit(rate, price); }

float YearSpanPercent(TrDateW a, TrDateW b, float c, float d, float e) {
  const int year = TGxUnionDate::Decode(a).year, before = TGxUnionDate::Decode(b).year;
  if (year == 0 || before == 0 || year > before + 1 || !haveValues({d, e})) return 0;
  return SafeDivide(0, c, static_cast<float>((static_cast<double>(d) + e) * 100));
}

Series SelectByDate(const Dates& dates, const Series& x, TrDateW key) {
  if (!SameLengthSeries({dates, x})) return {};
  Series result(x.size(), kNoValue);
  for (std::size_t i = 0; i < x.size(); ++i)
    if (HasValue(dates[i]) && TGxDTU::DateWordOf(AsDateTime(dates[i])) == key) result[i] = x[i];
  return result;
}

Series CopyUpToDate(const Dates& dates, const Series& x, PackedDateTime limit, bool only_values, float value) {
  Series result = x;
  std::size_t i = 0;
  while (i < dates.size() && (TGxDTU::CompareDateTime(AsDateTime(dates[i]), limit) > 0 ||
                              (only_values && !HasValue(at(x, static_cast<std::ptrdiff_t>(i))))))
    ++i;
  if (i == dates.size()) return result;
  for (; i < x.size() && (i >= dates.size() || HasValue(dates[i])); ++i)
    if (!HasValue(x[i])) result[i] = value;
  return result;
}

Series FillGapsFromNext(const Dates& dates, const Series& x) {
  const std::size_t both = std::min(dates.size(), x.size());
  std::size_t start = 0;
  while (start < both && (TGxDTU::IsTimeValue(AsDateTime(dates[start])) || !HasValue(x[start]))) ++start;
  if (start == both) start = 0;
  Series result(x.size(), kNoValue);
  float next = kNoValue;
  for (std::size_t i = x.size(); i-- > start;) result[i] = next = ValueOrFallback(next, x[i]);
  return result;
}

}  // namespace TGxCALC
