#include "feed/TrTick.h"

#include "foundation/Series.h"

int TGxU::TickSide(const TrTick* tick, const TrTick* previous) {
  if (!tick || !previous) return kTickUnknown;
  const float price = tick->Price, before = previous->Price;
  if (!HasValue(price) || !HasValue(before)) return kTickUnknown;
  if (price != before) return price > before ? kTickAtAsk : kTickAtBid;

  const auto quote = [](float v) { return HasValue(v) ? v : 0.0f; };
  const float bid = quote(tick->Bid), ask = quote(tick->Ask);
  if (ask == 0 && bid != 0) return kTickAtAsk;  // locked at a limit price: one side of the book is empty
  if (bid == 0 && ask != 0) return kTickAtBid;
  if (ask > quote(previous->Ask)) return kTickAtAsk;
  if (bid < quote(previous->Bid)) return kTickAtBid;
  return price == ask ? kTickAtAsk : price == bid ? kTickAtBid : kTickUnknown;
}
