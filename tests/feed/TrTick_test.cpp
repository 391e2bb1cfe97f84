#include "feed/TrTick.h"

#include <gtest/gtest.h>

#include "foundation/Series.h"

TEST(TGxU, TickSide) {
  struct Quote {
    float price, bid, ask;
  };
  const struct {
    const char* what;
    Quote tick, before;
    int side;
  } cases[] = {{"the price rose", {11, 0, 0}, {10, 0, 0}, 1},
               {"the price fell", {10, 10, 11}, {11, 10, 11}, 0},
               {"locked at limit up: nobody sells", {10, 10, 0}, {10, 10, 0}, 1},
               {"locked at limit down: nobody buys", {10, 0, 10}, {10, 0, 10}, 0},
               {"the ask went up", {10, 9, 12}, {10, 9, 11}, 1},
               {"the bid went down", {10, 8, 11}, {10, 9, 11}, 0},
               {"at the ask", {10, 9, 10}, {10, 9, 10}, 1},
               {"at the bid", {10, 10, 11}, {10, 10, 11}, 0},
               {"between them", {10, 9, 11}, {10, 9, 11}, 2},
               {"no price", {kNoValue, 9, 11}, {10, 9, 11}, 2}};
  const auto make = [](const Quote& q) {
    TrTick tick{};
    tick.Price = q.price, tick.Bid = q.bid, tick.Ask = q.ask;
    return tick;
  };
  for (const auto& c : cases) {
    const TrTick tick = make(c.tick), before = make(c.before);
    EXPECT_EQ(TGxU::TickSide(&tick, &before), c.side) << c.what;
    EXPECT_EQ(TGxU::TickSide(&tick, nullptr), 2);
  }
}
