#pragma once
// One trade of today, as the feed stores it in memory, in its files and in the lists that it hands out.
#include "records/Record.h"

struct TrTick {
  F32 VolumeBefore;  // of the day before this trade; the key of the store
  std::uint8_t Hour, Minute, Second;
  U16 Sequence;
  F32 Price;
  F32 VolumeAfter;  // in lists that are handed out: the trade's own volume
  F32 Bid, Ask;
};
static_assert(sizeof(TrTick) == 25 && alignof(TrTick) == 1);

namespace TGxU {

// Which side took the trade: the bid (or the price fell), the ask (or it rose), or there is no telling.
inline constexpr int kTickAtBid = 0, kTickAtAsk = 1, kTickUnknown = 2;
int TickSide(const TrTick* tick, const TrTick* previous);

}  // namespace TGxU
