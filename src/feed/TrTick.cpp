#include "feed/TrTick.h"

#include "foundation/Series.h"

int TGxU::TickSide(const TrTick* tick, const TrTick* previous) {
  constexpr int kBid = 0, kAsk = 1, kUnknown = 2;
  if (!tick || !previous) return kUnknown;
  const float price = tick->Price, before = previous->Price;
  if (!HasValue(price) || !HasValue(before)) return kUnknown;
  if (price != before) return price > before ? kAsk : kBid;

  const auto quote = [](float v) { return HasValue(v) ? v : 0.0f; };
  const float bid = quote(tick->Bid), ask = quote(tick->Ask);
  if (ask == 0 && bid != 0) return kAsk;  // locked at a limit price: one side of the book is empty
  if (bid == 0 && ask != 0) return kBid;
  if (ask > quote(previous->Ask)) return kAsk;
  if (bid < quote(previous->Bid)) return kBid;
  return price == ask ? kAsk : price == bid ? kBid : kUnknown;
}
