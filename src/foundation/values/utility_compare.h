#pragma once
// The general utilities that judge a value: against a threshold, a reference price, zero.
#include <array>
#include <cstdint>

#include "foundation/time/TGxDTU.h"

namespace TGxU {

// The operators of criteria: 0 above, 1 below, 2 equal, 3 at least, 4 at most, 5 other than the threshold; 10 to 15
// the same for a value that was not so before. Negative numbers are their old forms. A missing value fulfils none.
bool TestCondition(int operation, float threshold, float current, float previous);

enum PriceState { kAtLimitUp, kAtLimitDown, kUp, kDown, kFlat, kNoPrice };
PriceState CompareState(float value, float reference, float limit_up, float limit_down);

int CompareFloat(float x, float reference);  // 1 above, -1 below, 0 equal within a ten-thousandth; both have values

// Kind 1: the Monday of its week, 2: its whole month, else the day itself.
TrDateW FirstDayOfPeriod(int kind, TrDateW date);
bool PeriodChanged(int kind, TrDateW a, TrDateW b);  // kind 1: different weeks, 2: different months

// The first value above zero, the second below, the third at zero; white for a missing x.
std::uint32_t PickBySign(const std::array<std::uint32_t, 3>& values, float x);
std::uint32_t ColorOfChange(float x);  // red, aqua, green; 00BBGGRR as all colours

constexpr TrDateW DatePartOf(PackedDateTime value) { return TGxDTU::DateWordOf(value); }
constexpr Civil DecodeFileTime(std::uint16_t time) {  // as file systems pack it; only hour, minute and second
  return {.hour = time >> 11, .minute = time >> 5 & 63, .second = (time & 31) * 2};
}

}  // namespace TGxU
