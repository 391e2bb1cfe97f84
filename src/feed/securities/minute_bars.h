#pragma once
// How a kind of security reads its ticks, and the bars that are made of them.
#include <span>

#include "feed/ToSecu.h"

struct TickRules {
  float price_unit = 1, volume_unit = 1;  // what is stored, divided by these, is what people read
  bool needs_volume = true;               // a tick without volume is no trade
  bool needs_price = true;                // false: prices may be 0 and less
  bool volume_from_previous = false;      // an index: its volume before is a time, so the tick before tells the volume
  bool early_ticks = true;                // false: an index, which tells yesterday's value until the session begins

  bool IsEmptyTick(const TrTick& tick) const;
  float GetTickPrice(const TrTick& tick) const { return tick.Price / price_unit; }
  float GetTickVolume(const TrTick& tick, const TrTick* previous) const;
};

// The first `count` bars of `width` minutes. Trades after the close belong to the last bar of the session, and those of
// less than a width before it to the first; those of bars that have not begun are left out.
std::vector<MinuteBar> BuildMinuteBars(std::span<const TrTick> ticks, const TickRules& rules, TradeSession session,
                                       int width, int count, float reference);

// The volumes of a market index from the turnovers of the day so far, one for every five seconds.
void ApplyIndexSeriesVolumes(std::vector<MinuteBar>& bars, int width, const TArrayOfSingle& turnovers);
int IndexSlotOf(const TrTick& tick);
