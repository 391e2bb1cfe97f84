#pragma once
// What the periods of bars are called, and how long they are.
#include <cstdint>
#include <string>

namespace TGxU {

// Captions of the period index (see TGxPRD.h): style 0 "日", 1 "5分線", 2 "5分"; "" outside the tables.
std::string PeriodName(int style, int period);
int PeriodNameCount();

// The minutes of n bars. The date half of a bar's date-time value does not count.
float MinutesOfPeriod(int period, std::uint32_t n);

}  // namespace TGxU
