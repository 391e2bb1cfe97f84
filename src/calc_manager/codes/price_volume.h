#pragma once
// The volume at each price of a day: from the security's file, and for a stock that has traded today from the kernel.
#include "calc_manager/codes/own_codes.h"

std::optional<TrPQLDATA> TodaysDistribution(DataSources& sources, const std::string& id);  // none: the file has the day

// The codes that answer a value for each price of one day instead of one for each bar.
constexpr bool IsLevelCode(int code) { return code >= 0xC002 && code <= 0xC004; }
TArrayOfSingle LevelsAt(const OwnCall& call, BarSpan window);  // of the newest day in the window that has any
