// Kernels of the functions that formulas and conditions use. Their series are newest first unless told otherwise, and
// a condition is 1 where it holds and 0 where it does not.
#include <algorithm>
#include <cmath>
#include <cstdint>
#include <utility>

#include "foundation/TGxU.h"
#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

std::size_t Length(const Series& x, int more) { return std::max<std::ptrdiff_t>(std::ssize(x) + more, 0); }

// For each bar the number of bars in a row, from it back in time, that pass the test; one 0 follows the oldest.
template <class Test>
std::vector<int> Runs(std::ptrdiff_t size, Test test) {
  std::vector<int> runs(size + 1, 0);
  for (auto i = size; i-- > 0;) runs[i] = test(i) ? runs[i + 1] + 1 : 0;
  return runs;
}

}  // namespace

Series CalcSignalState(const Call& c) {
  if (c.in.size() < 2 || c.in[0].empty() || c.in[1].empty()) return {};
  Series buy = c.in[0], sell = c.in[1];
  const std::size_t size = std::max(buy.size(), sell.size());
  buy.resize(size, buy[0]);
  sell.resize(size, sell[0]);
  Series result(size, 0.0f);
  int state = 0;
  for (std::size_t i = size; i-- > 0;) {
    if (!HasValue(buy[i]) || !HasValue(sell[i])) continue;
    const int next = state <= 0 && buy[i] != 0 ? 1 : state >= 0 && sell[i] != 0 ? -1 : state;
    if (next != state) result[i] = static_cast<float>(next);
    state = next;
  }
  return result;
}

Series CalcBarsBetweenDates(int period, const Series& axis, const Series& first, const Series& second) {
  if (axis.empty()) return {};
  const int oldest = static_cast<int>(axis.size()) - 1;
  const auto end_of_day = static_cast<PackedDateTime>(TGxPRD::StepsPerDay(period));
  const auto bar = [&](float number) {
    if (number <= 9999) return std::clamp(RoundToInteger(number), 0, oldest);
    const auto date = TGxDTU::NumberToDateTime(number) | end_of_day;
    const auto at = std::partition_point(axis.begin(), axis.end(), [date](float value) {
      return TGxDTU::CompareDateTime(AsDateTime(value), date) == 1;
    });
    return std::min(static_cast<int>(at - axis.begin()), oldest);
  };
  Series result(std::min(first.size(), second.size()), 0.0f);
  for (std::size_t i = 0; i < result.size(); ++i)
    if (HasValue(first[i]) && HasValue(second[i]) && first[i] != 0 && second[i] != 0)
      result[i] = static_cast<float>(std::abs(bar(first[i]) - bar(second[i])) + 1);
  return result;
}

// How often a condition held, or what a purchase on each such day returned on average.
Series CalcConditionReturn(const Call& c) {
  if (c.in.size() < 2 || c.par.size() < 4) return {};
  const Series &condition = c.in[0], &close = c.in[1];
  const bool returns = c.period(0) == 1, since_start = c.period(3) != 0;
  const int held = c.period(1), lookback = c.period(2);
  if (lookback < 0 || (returns && held < 0)) return {};

  Series result(Length(condition, -lookback), 0.0f);
  double sum = 0;
  int days = 0, trades = 0;
  const auto add = [&](int i, int sign) {
    const float price = at(close, i), later = at(close, i + held);
    if (!HasValue(condition[i]) || condition[i] == 0 || !HasValue(price)) return;
    days += sign;
    if (price <= 0 || !HasValue(later)) return;
    trades += sign;
    sum += sign * (static_cast<double>(later) / price - 1);
  };
  const int window = std::min(lookback, 1000), start = since_start ? lookback : lookback - window + 1;
  for (int i = start; i < std::ssize(condition); ++i) {
    add(i, 1);
    if (!since_start && i - window >= start) add(i - window, -1);
    if (i < lookback) continue;
    const double mean = trades > 0 ? sum * 100 / trades : 0;
    result[i - lookback] = static_cast<float>(returns ? mean : days);
  }
  return result;
}

Series CalcConsolidation(const Call& c) {
  const int n = c.period(0);
  const Series high = HighestRev(c.in[0], n), low = LowestRev(c.in[0], n);
  const double widest = n < 5 ? 1.015 : n < 10 ? 1.03 : 1.05;
  Series result(high.size(), kNoValue);
  for (std::size_t i = 0; i < result.size(); ++i)
    if (HasValue(c.in[0][i])) result[i] = low[i] > 0 && high[i] / static_cast<double>(low[i]) < widest;
  return result;
}

float CalcMathFunction(int code, std::span<const float> values) {
  if (values.empty()) return kNoValue;
  if (code == 0x11044) return 0;
  if (!HasValue(values[0])) return kNoValue;
  const double x = values[0];
  const bool two = values.size() > 1 && HasValue(values[1]);
  const double y = two ? values[1] : 0;
  const auto rounded = [&](auto round) {  // to y decimals
    const double scale = std::pow(10, std::nearbyint(y));
    if (!two || y < 0) return x;
    // The single that stands for 10.2 lies a little below it; one that stands for a number of y decimals is that
    // number.
    const double whole = std::nearbyint(x * scale);
    return round(static_cast<float>(whole / scale) == values[0] ? whole : x * scale) / scale;
  };
  const auto compute = [&]() -> double {
    switch (code) {
      case 0xE0009:
        return std::sin(x);
      case 0xE000A:
        return std::cos(x);
      case 0xE000B:
        return std::tan(x);
      case 0xE000C:
        return 1 / std::cos(x);
      case 0xE000D:
        return 1 / std::sin(x);
      case 0xE000E:
        return 1 / std::tan(x);
      case 0xE000F:
        return x > 0 ? std::sqrt(x) : x;
      case 0xE0010:
        return x * x;
      case 0xE0011:
        return SafeLn(values[0]);
      case 0xE0012:
        return std::log10(x);
      case 0xE0013:
        return std::fabs(x);
      case 0xE0017:
        return !two ? x : y == 0 ? 1 : std::pow(x, y);
      case 0xE0018:
        return !two ? x : y == 0 ? 1 : std::pow(x, 1 / y);
      case 0xE0019:
        return std::nearbyint(y) == 0 ? x : std::fmod(std::nearbyint(x), std::nearbyint(y));
      case 0xE001B:
        return -x;
      case 0xE001C:
        return two ? TGxSTKPRC::PriceToTickIndex(0, values[0]) - TGxSTKPRC::PriceToTickIndex(0, values[1]) : x;
      case 0xE0020:
        return rounded([](double v) { return std::nearbyint(v); });
      case 0xE0021:
        return rounded([](double v) { return std::ceil(v); });
      case 0xE0022:
        return rounded([](double v) { return std::trunc(v); });
      case 0xE0033:
        return std::fabs(x) <= 1 ? std::acos(x) : x;
      case 0xE0034:
        return std::fabs(x) <= 1 ? std::asin(x) : x;
      case 0xE0035:
        return std::atan(x);
      case 0xE0036:
        return x != 0 ? std::cos(1 / x) : x;
      case 0xE0037:
        return x != 0 ? std::sin(1 / x) : x;
      case 0xE0038:
        return x != 0 ? std::tan(1 / x) : x;
      default:
        return x;
    }
  };
  const float result = static_cast<float>(compute());
  return std::isfinite(result) ? result : kNoValue;
}

// m candles of one kind and after them n of the other, up to the bar.
Series CalcCandleRun(const Call& c) {
  const Series &open = c.in[0], &close = c.in[1];
  const int m = c.period(0), n = c.period(1);
  if (m < 1 || n < 1) return {};
  const auto size = std::ssize(open);
  const auto candles = [&](bool rising) {
    return Runs(size, [&](std::ptrdiff_t i) {
      return HasValue(open[i]) && HasValue(close[i]) && (rising ? close[i] > open[i] : close[i] < open[i]);
    });
  };
  const bool rising_last = c.code == 0xE1035;
  const std::vector<int> last = candles(rising_last), first = candles(!rising_last);
  Series result(Length(open, -std::max(c.warm, 0)), 0.0f);
  for (std::ptrdiff_t i = 0; i < std::ssize(result); ++i) result[i] = last[i] >= n && first[i + n] >= m;
  return result;
}

Series CalcConsecutiveBars(const Call& c) {
  const Series& x = c.in[0];
  const int n = c.period(0);
  if (n < 1) return {};
  const std::vector<int> runs = Runs(std::ssize(x), [&](std::ptrdiff_t i) {
    if (!HasValue(x[i])) return false;
    if (c.code == 0xE1046) return x[i] > 0;
    if (c.code == 0xE1047) return x[i] < 0;
    if (c.code == 0xE1048) return x[i] != 0;
    const float before = at(x, i + 1);
    return HasValue(before) && TGxU::CompareFloat(x[i], before) == (c.code == 0xE1025 ? 1 : -1);
  });
  Series result(Length(x, c.warm), 0.0f);
  for (std::size_t i = 0; i < std::min(result.size(), x.size()); ++i) result[i] = runs[i] >= n;
  return result;
}

// Only the highest (lowest) of the n bars before can be above (below) the bar beyond the tolerance, for that grows more
// slowly than the value.
Series CalcBreakHighLow(const Call& c) {
  const Series& x = c.in[0];
  const int n = c.period(0);
  if (n < 1) return {};
  const bool high = c.code == 0xE1027;
  const Series oldest_first = ReverseSeries(x);
  const Series extreme = high ? Highest(oldest_first, n) : Lowest(oldest_first, n);
  Series result(Length(x, c.warm), 0.0f);
  for (std::ptrdiff_t i = 0; i < std::min(std::ssize(result), std::ssize(x)); ++i) {
    const float before = at(extreme, std::ssize(x) - 2 - i);
    if (HasValue(x[i])) result[i] = !HasValue(before) || TGxU::CompareFloat(x[i], before) != (high ? -1 : 1);
  }
  return result;
}

Series CalcCrossMA(const Call& c) {
  return c.code == 0xE1029 ? CrossAbove(c.in[0], c.in[1]) : CrossBelow(c.in[0], c.in[1]);
}

// The widest distance between any two of the averages, in percent of the later one except for 0xE0062.
Series CalcMAEntanglement(const Call& c) {
  if (c.in.empty() || c.in[0].empty()) return {};
  Series result(Length(c.in[0], c.warm));
  for (std::ptrdiff_t i = 0; i < std::ssize(result); ++i) {
    double widest = 0;
    for (std::size_t j = 1; j < c.in.size(); ++j) {
      for (std::size_t k = 0; k < j; ++k) {
        const float a = at(c.in[j], i), b = at(c.in[k], i);
        if (!HasValue(a) || !HasValue(b)) continue;
        double distance = std::fabs(static_cast<double>(a) - b);
        if (c.code != 0xE0062 && distance != 0) distance *= 100.0 / (a != 0 ? a : b);
        widest = std::max(widest, distance);
      }
    }
    result[i] = static_cast<float>(c.code == 0xE1041 ? widest <= 1 : widest);
  }
  return result;
}

Series CalcSignedAccumulation(const Call& c) {
  Series result(c.in[0].size());
  double total = 0;
  for (std::size_t i = result.size(); i-- > 0;) {
    const auto part = [&](const Series& flag, const Series& x) {
      return HasValue(flag[i]) && HasValue(x[i]) && flag[i] != 0 ? static_cast<double>(x[i]) : 0.0;
    };
    total += part(c.in[0], c.in[1]) - part(c.in[2], c.in[3]);
    result[i] = static_cast<float>(total);
  }
  return result;
}

}  // namespace TGxIDXCALC
