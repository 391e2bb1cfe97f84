#pragma once
// A window that begins on a day of the market. How many bars it has depends on the days that the security missed, so
// the parameter of a field or an indicator tells the day in place of their number. The calculation manager counts the
// bars, up to the last one of the request's dates.
#include <optional>
#include <span>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"

struct DayWindow {
  enum Use {
    kSince = 2,  // as the number of bars from that day on
    kMeanSince,  // the mean of those bars
    kLastKnown,  // the value of the bar in force on that day
    kOfDay,      // of that very day
  };
  Use use;
  TrDateW day;

  constexpr int Parameter() const { return use << 16 | day; }  // greater than any number of bars and its modes
  static std::optional<DayWindow> Of(std::span<const float> parameters) {
    const int value = parameters.size() == 1 ? RoundToInteger(parameters[0]) : 0;
    const auto day = static_cast<TrDateW>(value & 0xFFFF);
    if (value >> 16 < kSince || value >> 16 > kOfDay || !TGxUnionDate::IsDateWord(day)) return {};
    return DayWindow{static_cast<Use>(value >> 16), day};
  }
};
