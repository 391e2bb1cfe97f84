#pragma once
#include <vector>

#include "feed/TrTick.h"

struct TickPage {  // trades of today, oldest first
  static constexpr int kMostTicks = 300;
  std::vector<TrTick> ticks;
  int first = -1;  // the index of the first of them in the day
  int total = 0;   // of the day; 0: there are none, or no such security
};
