#include "foundation/values/utility_compare.h"

#include <algorithm>
#include <cmath>
#include <iterator>

bool TGxU::TestCondition(int operation, float threshold, float current, float previous) {
  if (!HasValue(threshold) || !HasValue(current)) return false;
  constexpr int kAliases[][2] = {{-1, 1},   {-3, 2},   {-5, 3},   {-4, 4},   {-6, 5},  {-12, 10},
                                 {-11, 11}, {-13, 12}, {-15, 13}, {-14, 14}, {-16, 15}};
  const auto alias = std::ranges::find_if(kAliases, [&](const auto& pair) { return pair[0] == operation; });
  if (alias != std::end(kAliases)) operation = (*alias)[1];

  const bool newly = operation >= 10 && operation <= 15;
  const auto holds = [&](float v) {
    switch (newly ? operation - 10 : operation) {
      case 1:
        return v < threshold;
      case 2:
        return v == threshold;
      case 3:
        return v >= threshold;
      case 4:
        return v <= threshold;
      case 5:
        return v != threshold;
      default:
        return v > threshold;
    }
  };
  return holds(current) && (!newly || (HasValue(previous) && !holds(previous)));
}

TGxU::PriceState TGxU::CompareState(float value, float reference, float limit_up, float limit_down) {
  constexpr double kNear = 0.0001;
  if (!HasValue(value) || !HasValue(reference) || value == 0 || reference == 0) return kNoPrice;
  if (HasValue(limit_up) && HasValue(limit_down)) {
    if (limit_up > kNear && value >= limit_up - kNear) return kAtLimitUp;
    if (value <= limit_down + kNear) return kAtLimitDown;
  }
  const double change = static_cast<double>(value) - reference;
  return std::fabs(change) < kNear ? kFlat : change > 0 ? kUp : kDown;
}

int TGxU::CompareFloat(float x, float reference) {
  const double difference = static_cast<double>(x) - reference;
  const double tolerance = std::clamp(std::fabs(reference) * 0.0001, 0.0001, 0.0005);
  return (difference > tolerance) - (difference < -tolerance);
}

TrDateW TGxU::FirstDayOfPeriod(int kind, TrDateW date) {
  if (kind == 2) return date & ~31;
  if (kind != 1) return date;
  const auto day = std::chrono::floor<std::chrono::days>(TGxUnionDate::WordToDateTime(date));
  return TGxUnionDate::DateTimeToWord(day - (std::chrono::weekday(day) - std::chrono::Monday));
}

bool TGxU::PeriodChanged(int kind, TrDateW a, TrDateW b) {
  return (kind == 1 || kind == 2) && FirstDayOfPeriod(kind, a) != FirstDayOfPeriod(kind, b);
}

std::uint32_t TGxU::PickBySign(const std::array<std::uint32_t, 3>& values, float x) {
  if (!HasValue(x)) return 0xFFFFFF;
  return values[x > 0 ? 0 : x < 0 ? 1 : 2];
}

std::uint32_t TGxU::ColorOfChange(float x) { return PickBySign({0x0000FF, 0xFFFF00, 0x00FF00}, x); }
