// Rules that turn prices and indicators into signals, states and scores.
#include <algorithm>
#include <cmath>
#include <functional>

#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {
namespace {

int compare(float a, float b) { return (a > b) - (a < b); }

// The state of x between the bands of `lag` bars before; the lower one is asked first.
Series bandState(const Series& x, const Series& upper, const Series& lower, int lag) {
  const int first = FirstValidIndex(x);
  if (first < 0 || !SameLengthSeries({x, upper, lower})) return {};
  Series result(x.size(), kNoValue);
  float state = kNoValue;
  for (int i = std::max(first, lag); i < std::ssize(x); ++i) {
    const float high = upper[i - lag], low = lower[i - lag];
    if (!haveValues({x[i], high, low})) continue;
    state = x[i] <= low ? -1 : x[i] >= high ? 1 : state;
    result[i] = state;
  }
  return result;
}

// The change of s over two bars, but 0 where the ranges `older` and `newer` are beyond s at both of them.
template <class Beyond>
Series twoBarChange(const Series& start, const Series& s, const Series& older, const Series& newer, int n,
                    Beyond beyond) {
  const int first = FirstValidIndex(start);
  if (n < 3 || first < 0 || !SameLengthSeries({start, s, older, newer})) return {};
  Series result(start.size(), kNoValue);
  for (std::size_t i = static_cast<std::size_t>(first) + n; i < start.size(); ++i) {
    const float a = older[i - n], b = older[i - n + 1], c = newer[i - n + 2], d = newer[i - n + 3];
    if (!haveValues({a, b, c, d, s[i], s[i - 2]})) continue;
    const bool inside = beyond(a, s[i - 2]) && beyond(b, s[i - 2]) && beyond(c, s[i]) && beyond(d, s[i]);
    result[i] = inside ? 0 : s[i] - s[i - 2];
  }
  return result;
}

// v on the bars on which x moves in that direction.
Series volumeOf(const Series& x, const Series& v, int direction, float otherwise) {
  const int first = FirstValidIndex(x);
  if (first < 0 || x.size() != v.size()) return {};
  Series result(x.size(), kNoValue);
  for (std::size_t i = first + 1; i < x.size(); ++i)
    if (!haveValues({x[i], x[i - 1], v[i]}))
      result[i] = otherwise;
    else
      result[i] = compare(x[i], x[i - 1]) == direction ? v[i] : 0;
  return result;
}

// A bar beyond the two after it, and beyond two before it with none of more than its own height between.
bool isSwing(const Series& x, int i, int direction) {
  if (compare(x[i], x[i + 1]) != direction || compare(x[i], x[i + 2]) != direction) return false;
  int passed = 0;
  for (int k = i - 1; k > 0 && passed < 2; --k) {
    if (!HasValue(x[k]) || compare(x[k], x[i]) == direction) return false;
    if (x[k] != x[i]) ++passed;
  }
  return passed == 2;
}

}  // namespace

Series CrossAbove(const Series& p, const Series& q) {
  if (FirstValidIndex(p) < 0 || FirstValidIndex(q) < 0) return {};
  Series result(p.size());
  int before = 0;  // the side on which p last stood, 0 after a missing bar
  for (int i = static_cast<int>(p.size()) - 1; i >= 0; --i) {
    if (!haveValues({p[i], at(q, i)})) {
      before = 0;
      continue;
    }
    const int side = compare(p[i], q[i]);
    if (side > 0 && before < 0) result[i] = 1;
    if (side != 0) before = side;
  }
  return result;
}

Series BandBreakState(const Series& x, const Series& upper, const Series& lower) {
  const int first = FirstValidIndex(x);
  if (first < 0 || !SameLengthSeries({x, upper, lower})) return {};
  Series result(x.size(), kNoValue);
  float state = -1;
  for (std::size_t i = first + 2; i < x.size(); ++i) {
    const float up = upper[i - 1], up_before = upper[i - 2], low = lower[i - 1], low_before = lower[i - 2];
    if (haveValues({x[i], x[i - 1]})) {
      if (haveValues({up, up_before}) && x[i] >= up && x[i - 1] <= up_before)
        state = 1;
      else if (haveValues({low, low_before}) && x[i] <= low && x[i - 1] >= low_before)
        state = -1;
    }
    result[i] = state;
  }
  return result;
}

Series ChannelState(const Series& x, const Series& aux, const Series& lower, const Series& upper) {
  const int first = FirstValidIndex(x);
  if (first < 0 || !SameLengthSeries({x, aux, lower, upper})) return {};
  Series result(x.size(), kNoValue);
  float state = -1;
  for (std::size_t i = first + 1; i < x.size(); ++i) {
    if (haveValues({x[i], aux[i], lower[i - 1], upper[i - 1]}))
      state = x[i] >= upper[i - 1] ? 1 : x[i] <= lower[i - 1] ? -1 : state;
    result[i] = state;
  }
  return result;
}

Series BandState(const Series& x, const Series& upper, const Series& lower) { return bandState(x, upper, lower, 1); }
Series BandStateLag2(const Series& x, const Series& upper, const Series& lower) {
  return bandState(x, upper, lower, 2);
}

Series HeldCompare(const Series& x, const Series& y) {
  const int first = FirstValidIndex(x);
  if (first < 0 || x.size() != y.size()) return {};
  Series result(x.size(), kNoValue);
  int state = -1;
  for (std::size_t i = first; i < x.size(); ++i) {
    if (haveValues({x[i], y[i]}) && x[i] != y[i]) state = compare(x[i], y[i]);
    result[i] = static_cast<float>(state);
  }
  return result;
}

Series TwoBarChangeUnlessBelow(const Series& s, const Series& r, int n, const Series& a) {
  return twoBarChange(s, s, a, r, n, std::greater<>());
}
Series TwoBarChangeUnlessAbove(const Series& b, const Series& s, int n, const Series& a) {
  return twoBarChange(b, s, a, b, n, std::less<>());
}

Series TwoBarRange(const Series& x) {
  return withEarlier(x, x, 2, kNoValue, [](double now, double then) { return std::fabs(now - then); });
}

Series UpVolume(const Series& x, const Series& v) { return volumeOf(x, v, 1, kNoValue); }
Series DownVolume(const Series& x, const Series& v) { return volumeOf(x, v, -1, 0); }

Series RangePositionCarry(const Series& z, const Series& hi, const Series& m, const Series& r, const Series& lo) {
  const int first = FirstValidIndex(r);
  if (first < 0 || r.size() != m.size()) return {};
  Series result(r.size(), kNoValue);
  for (int i = first + 2; i < std::ssize(r); ++i) {
    const float high = at(hi, i), low = at(lo, i), times = at(z, i);
    if (!haveValues({m[i - 2], m[i], r[i], high, low, times})) continue;
    const double range = static_cast<double>(high) - low;
    result[i] = range > 0 ? static_cast<float>((static_cast<double>(r[i]) - m[i - 2]) / range * times) : result[i - 1];
  }
  return result;
}

Series FivePartAverageTimes(const Series& a, const Series& b, const Series& m, const Series& c, const Series& r) {
  const int first = FirstValidIndex(r);
  if (first < 0 || !SameLengthSeries({a, b, m, c, r})) return {};
  Series result(r.size());
  for (int i = first; i < std::ssize(r); ++i) {
    if (!haveValues({a[i], b[i], r[i], c[i], m[i]})) continue;
    const double before = ValueAtOrDefault(r, i - 2, 0);
    result[i] = static_cast<float>((a[i] + b[i] + 2.0 * c[i] + before) / 5 * m[i]);
  }
  return result;
}

Series AddOneAndHalf(const Series& x, const Series& y) {
  const int first = FirstValidIndex(x);
  if (first < 0) return {};
  Series result = ReplaceNaN(each([](double xi, double yi) { return 1.5 * yi + xi; }, x, y), 0);
  if (!result.empty()) result[first] = 0;
  return result;
}

Series TrendScore(const Series& x, const Series& y, const Series& z) {
  const int first = FirstValidIndex(x);
  if (first < 0 || !SameLengthSeries({x, y, z})) return {};
  Series result(x.size());
  for (std::size_t i = std::max(first, 2) + 1; i < x.size(); ++i) {
    if (!haveValues({x[i], x[i - 1], x[i - 2], y[i], y[i - 1], y[i - 2], z[i], z[i - 1], z[i - 2]})) continue;
    const auto over = [i](const Series& s, int bars) { return compare(s[i], s[i - bars]); };
    const int dx = over(x, 1), dy = over(y, 1), dz = over(z, 1);
    const int base = dz != 0 ? dz : dx == dy ? dx : 0;
    result[i] = static_cast<float>(2 * (base + dx + dy + over(z, 2) + over(x, 2) + over(y, 2)));
  }
  return result;
}

Series ScoreStep(const Series& x, const Series& s) {
  const int first = FirstValidIndex(x);
  if (first < 0 || x.size() != s.size()) return {};
  Series result(x.size());
  for (std::size_t i = first + 1; i < x.size(); ++i)
    if (haveValues({x[i], x[i - 1], s[i]})) result[i] = s[i] + (x[i] > x[i - 1] ? 2.f : -2.f);
  return result;
}

Series MarkSwingPoints(const Series& highs, const Series& lows) {
  if (!SameLengthSeries({highs, lows})) return {};
  Series result(highs.size());
  for (int i = 2; i < std::ssize(highs) - 2; ++i) {
    if (!haveValues({highs[i], highs[i + 1], highs[i + 2], lows[i], lows[i + 1], lows[i + 2]})) continue;
    const bool high = isSwing(highs, i, 1), low = isSwing(lows, i, -1);
    result[i] = high && low ? 2.f : high ? -1.f : low ? 1.f : 0.f;
  }
  return result;
}

Series GoldenLevels(const Series& highs, const Series& lows) {
  if (!SameLengthSeries({highs, lows})) return {};
  const auto [h, l] = StretchedRanges(highs, lows, false);
  Series result(highs.size(), kNoValue);
  for (std::size_t i = 2; i < highs.size(); ++i) {
    if (!haveValues({h[i], h[i - 1], h[i - 2], l[i], l[i - 1], l[i - 2]})) continue;
    const auto level = [&h = h, &l = l](std::size_t bar, double part) {  // so far down from the high
      return static_cast<float>(h[bar] - part * (static_cast<double>(h[bar]) - l[bar]));
    };
    const bool peak = h[i - 1] > h[i] && h[i - 1] > h[i - 2], trough = l[i - 1] < l[i] && l[i - 1] < l[i - 2];
    if (peak && trough)
      result[i] = level(i - 1, 0.5);
    else if (peak && l[i - 2] <= l[i - 1] && l[i - 1] <= l[i])
      result[i] = level(i - 1, 0.618);
    else if (trough && h[i] <= h[i - 1] && h[i - 1] <= h[i - 2])
      result[i] = level(i - 1, 0.382);
    else if (h[i] >= h[i - 1] && l[i] >= l[i - 1])
      result[i] = level(i, 0.618);
    else
      result[i] = level(i, h[i] > h[i - 1] || l[i] > l[i - 1] ? 0.5 : 0.382);
  }
  return result;
}

}  // namespace TGxCALC
