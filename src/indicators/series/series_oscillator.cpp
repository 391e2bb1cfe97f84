// Rate of change, RSI, stochastic value, CCI and money flow.
#include <algorithm>
#include <cmath>

#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {
namespace {

// The rises and all changes, smoothed over n bars as the relative strength index does. done(i, rises, all) for each bar
// from the first value on; a missing bar changes neither.
template <class F>
void smoothMoves(const Series& changes, int n, F done) {
  Smoothing rises = Wilder(n), all = Wilder(n);
  for (int i = std::max(FirstValidIndex(changes), 0); i < std::ssize(changes); ++i) {
    if (HasValue(changes[i]) && (changes[i] != 0 || all.value > kFaded)) {
      rises.add(positivePart(changes[i]));
      all.add(std::fabs(changes[i]));
    }
    done(i, rises.value, all.value);
  }
}

}  // namespace

Series RateOfChange(const Series& x, int n) {
  return withEarlier(x, x, n, kNoValue,
                     [](double now, double then) { return then != 0 ? (now / then - 1) * 100 : kNoValue; });
}

Series SumRSI(const Series& changes, int n) {
  const int first = FirstValidIndex(changes);
  if (n < 2 || first < 0) return {};
  Series result(changes.size(), kNoValue);
  const auto move = [&](int i) { return HasValue(at(changes, i)) ? static_cast<double>(changes[i]) : 0; };
  double rises = 0, all = 0;  // exact, so what leaves the window leaves nothing behind
  for (int i = first; i < std::ssize(changes); ++i) {
    const double enters = move(i), leaves = move(i - n);
    rises += positivePart(enters) - positivePart(leaves);
    all += std::fabs(enters) - std::fabs(leaves);
    if (i - first >= n - 1 && HasValue(changes[i])) result[i] = static_cast<float>(all > 1e-6 ? rises * 100 / all : 50);
  }
  return result;
}

Series WilderRSI(const Series& changes, int n, bool invert) {
  const int first = FirstValidIndex(changes);
  if (n < 2 || first < 0) return {};
  Series result(changes.size(), kNoValue);
  smoothMoves(changes, n, [&](int i, double rises, double all) {
    if (i - first < n - 1 || !HasValue(changes[i]) || all <= 0) return;
    const auto rsi = static_cast<float>(rises * 100 / all);
    result[i] = invert ? 100 - rsi : rsi;
  });
  return result;
}

Series FallShare(const Series& changes, int n) {
  if (n < 1 || FirstValidIndex(changes) < 0) return {};
  Series result(changes.size(), kNoValue);
  smoothMoves(changes, n, [&](int i, double rises, double all) {
    result[i] = static_cast<float>(all > 0 ? (1 - rises / all) * 100 : 50);
  });
  return result;
}

Series CenteredRSI12(const Series& x, const Series& aux, const Series& changes) {
  const int first = FirstValidIndex(x);
  if (first < 0 || !SameLengthSeries({x, aux, changes})) return {};
  const Series falls = FallShare(changes, 12);
  Series result(x.size(), kNoValue);
  for (int i = first; i < std::ssize(x); ++i) result[i] = ValueAtOrDefault(falls, i, 50) - 50;
  return result;
}

Series StochasticK(const Series& highs, const Series& lows, int n, const Series& closes) {
  const int first = FirstValidIndex(highs);
  if (n < 2 || first < 0) return {};
  Series result(highs.size(), kNoValue);
  const Series high = Highest(highs, n), low = Lowest(lows, n);
  for (std::size_t i = static_cast<std::size_t>(first) + n; i < highs.size(); ++i) {
    if (!HasValue(highs[i]) || !HasValue(at(lows, i)) || !HasValue(at(closes, i))) continue;
    const double range = static_cast<double>(high[i]) - low[i];
    result[i] = static_cast<float>(range > 0 ? (static_cast<double>(closes[i]) - low[i]) * 100 / range : 50);
  }
  return result;
}

Series CCIFormula(const Series& x, const Series& mean, const Series& deviation) {
  return each([](double v, double m, double d) { return d != 0 ? (v - m) / (d * 0.015) : kNoValue; }, x, mean,
              deviation);
}

Series MoneyFlow(const Series& highs, const Series& lows, const Series& volumes, const Series& closes) {
  if (FirstValidIndex(highs) < 0 || !SameLengthSeries({highs, lows, volumes, closes})) return {};
  const Ranges ranges = StretchedRanges(highs, lows, true);
  const Series high = Highest(ranges.highs, 3), low = Lowest(ranges.lows, 3);
  if (low.empty()) return {};
  Series result(highs.size(), kNoValue);
  for (std::size_t i = 0; i < highs.size(); ++i) {
    if (!HasValue(high[i]) || !HasValue(low[i]) || !HasValue(closes[i]) || !HasValue(volumes[i])) continue;
    const double h = high[i], l = low[i];
    if (h != l)
      result[i] = static_cast<float>((2.0 * closes[i] - h - l) * volumes[i] / 100 / (h - l));
    else if (i > 0)
      result[i] = result[i - 1];
  }
  return result;
}

Series RSIZoneScore(const Series& rsi) {
  return each([](double r) { return ((r > 20) + (r >= 45) + (r > 55) + (r >= 80)) * 0.5 - 1; }, rsi);
}

}  // namespace TGxCALC
