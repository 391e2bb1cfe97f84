#pragma once
// What a quote takes from trades that it has not counted itself: those of a batch, and those of a file. No lock inside.
#include "feed/securities/TickStore.h"
#include "feed/securities/minute_bars.h"
#include "feed/wire/packets.h"

template <class Area>
bool IsAhead(const TickStore& ticks, const Area& quote) {
  const TrTick* last = ticks.Last();
  return last && std::pair(TimeOf(*last).Packed(), double{last->VolumeAfter}) >
                     std::pair(int{quote.TradeTime}, static_cast<double>(quote.Volume));
}

// Whether the day has no open, high and low yet. Where 0 is a price, none of the three tells by itself.
template <class Area>
bool HasNoDayPrices(const Area& quote) {
  return quote.TradeTime == 0 && quote.Open == 0 && quote.High == 0 && quote.Low == 0;
}

// Trades that were lost may have been the day's first, highest or lowest.
template <class Area>
void WidenDayPrices(Area& quote, std::span<const TrTick> trades, const TickRules& rules) {
  bool none = HasNoDayPrices(quote);
  const auto is_empty = [&](float stored) { return rules.needs_price ? stored == 0 : none; };
  for (const TrTick& tick : trades) {
    if (rules.needs_price && !(tick.Price > 0)) continue;
    if (is_empty(quote.Open) || (tick.VolumeBefore == 0 && tick.VolumeAfter > 0)) quote.Open = tick.Price;
    if (is_empty(quote.High) || tick.Price > quote.High) quote.High = tick.Price;
    if (is_empty(quote.Low) || tick.Price < quote.Low) quote.Low = tick.Price;
    none = false;
  }
}

template <class Area>
void RefreshQuote(Area& quote, const TickStore& ticks) {
  const TrTick* last = ticks.Last();
  if (!last || TimeOf(*last).Packed() < quote.TradeTime) return;
  Set(quote.Last, last->Price);
  Set(quote.Volume, last->VolumeAfter);
  Set(quote.TickVolume, VolumeOf(*last));
  quote.TradeTime = TimeOf(*last).Packed();
}

// The totals of a stock's or contract's quote anew from its ticks. The turnover is scaled to the quote's volume, since
// ticks may be missing.
template <class Area>
void RecountInOutVolumes(Area& quote, TickStore& ticks) {
  const SideTotals totals = ticks.Totals();
  if (!(totals.volume > 0)) return;
  if (quote.Volume == 0) quote.Volume = static_cast<float>(totals.volume);
  quote.InsideVolume = static_cast<float>(totals.inside_volume);
  quote.OutsideVolume = static_cast<float>(totals.outside_volume);
  quote.InsideTurnover = static_cast<float>(totals.inside_turnover);
  quote.OutsideTurnover = static_cast<float>(totals.outside_turnover);
  quote.Turnover = static_cast<float>(totals.turnover / totals.volume * quote.Volume);
}

// `trades` are in the store, and the quote has not counted them.
template <class Area>
void CountTicks(Area& quote, TickStore& ticks, std::span<const TrTick> trades, const TickRules& rules, bool is_index) {
  if constexpr (requires { quote.Open; }) WidenDayPrices(quote, trades, rules);
  RefreshQuote(quote, ticks);
  if constexpr (requires { quote.InsideVolume; })
    if (!is_index) RecountInOutVolumes(quote, ticks);
}
