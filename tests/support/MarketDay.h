#pragma once
// A sample market of one's own, its day and what a host tells of it. The usual one is SmallHost().
#include "sample/hosts/DataHost.h"

struct MarketDay {
  explicit MarketDay(const sample::Recipe& recipe) : market(recipe) {}
  const sample::Market market;
  const sample::TradingDay trades{market};
  const sample::DataHost host{trades};
};
