#include "screens/realtime/trend/trend_scales.h"

#include <algorithm>

#include "screens/realtime/base/security_cells.h"

namespace {

PriceRange RangeOf(float reference, const MinuteSeries& minutes) {
  PriceRange range;
  range.Widen(reference);
  range.Widen(minutes.highs);
  range.Widen(minutes.lows);
  return range;
}

// One part of `world` is added above and four below, where the volumes stand.
PriceScale EvenScale(PriceRange range, PriceRange world, float parts) {
  if (range.Empty()) return {};
  const float margin = (world.high - world.low) / parts;
  PriceScale scale{range, {world.low - 4 * margin, world.high + margin}};
  for (float step = 0; step <= 8; ++step) scale.labels.push_back(range.high - step * (range.high - range.low) / 8);
  return scale;
}

constexpr float kContractParts = 22, kIndexParts = 35;

}  // namespace

PriceScale FuturesScale(float reference, const MinuteSeries& minutes, const RelatedLine& underlying) {
  PriceRange range = RangeOf(reference, minutes);
  if (HasPrice(reference)) range.Widen(underlying.closes), range.Widen(underlying.reference);
  if (range.any && range.Empty()) range = {range.low - 1, range.high + 1};  // a spread that stands still
  return EvenScale(range, range, kContractParts);
}

PriceScale OptionScale(float reference, const MinuteSeries& minutes) {
  PriceRange range = RangeOf(reference, minutes);
  if (range.Empty()) range = {range.low * 0.99f, range.high * 1.01f};
  return EvenScale(range, range, kContractParts);
}

PriceScale IndexScale(float reference, const MinuteSeries& minutes, const RelatedLine& market) {
  const PriceRange range = RangeOf(reference, minutes);
  PriceRange world = range;
  if (HasPrice(reference) && HasPrice(market.reference))
    for (const float close : market.closes)
      if (HasPrice(close)) world.Widen(close / market.reference * reference);
  return EvenScale(range, world, kIndexParts);
}

RelatedLine IntrinsicValues(RelatedLine underlying, float strike, bool call) {
  const auto value = [&](float price) {
    return HasPrice(price) ? std::max(0.0f, call ? price - strike : strike - price) : kNoValue;
  };
  underlying.reference = value(underlying.reference);
  for (float& close : underlying.closes) close = value(close);
  return underlying;
}

// The first minute, a minute after a gap and the closing auction hold far more than a minute: they do not count.
float PressureTop(const TArrayOfSingle& selling, const TArrayOfSingle& buying) {
  constexpr int kLastOrdinaryMinute = 269;
  float top = 0;
  for (const TArrayOfSingle* series : {&selling, &buying})
    for (int i = 1; i <= kLastOrdinaryMinute; ++i)
      if (const float before = ValueAt(*series, i - 1), now = ValueAt(*series, i);
          HasValue(before) && HasValue(now) && before > 0)
        top = std::max(top, now);
  return top * 1.01f;
}
