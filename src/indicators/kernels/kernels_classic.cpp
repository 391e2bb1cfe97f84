// Kernels of the classic price and volume indicators.
#include <algorithm>
#include <cmath>
#include <functional>

#include "foundation/time/TGxDTU.h"
#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

// What rose and what fell among the bars of a sliding window. A side without a bar is exactly 0: running sums of
// products keep a rest otherwise, and a rest divided by itself is 100 %.
class Balance {
 public:
  void enter(float x) {
    if (HasValue(x) && x != 0) side(x).sum += std::fabs(x), ++side(x).bars;
  }
  void leave(float x) {
    if (!HasValue(x) || x == 0) return;
    side(x).sum = --side(x).bars == 0 ? 0 : side(x).sum - std::fabs(x);
  }
  double up() const { return up_.sum; }
  double down() const { return down_.sum; }

 private:
  struct Side {
    double sum = 0;
    int bars = 0;
  };
  Side& side(float x) { return x > 0 ? up_ : down_; }
  Side up_, down_;
};

// Newest first: fn(up, down) for each bar with n - 1 bars before it, 50 when nothing moved.
template <class F>
Series BalanceOf(const Series& x, int n, F fn) {
  const int size = static_cast<int>(x.size());
  Series result(x.size(), kNoValue);
  Balance window;
  for (int i = size - 1; i >= 0; --i) {
    window.enter(x[i]);
    if (i + n < size) window.leave(x[i + n]);
    if (i + n <= size)
      result[i] = window.up() + window.down() > 0 ? static_cast<float>(fn(window.up(), window.down())) : 50;
  }
  return result;
}

}  // namespace

Series CalcMTM(const Call& c) {
  return withEarlier(c.in[0], c.in[0], c.period(0), kNoValue, [](double now, double then) {
    return now > 0 && then > 0 ? (now - then) / then * 100 : kNoValue;
  });
}

Series CalcRSI(const Call& c) { return SumRSI(FirstDifference(c.in[0]), c.period(0)); }

Series CalcBias(const Call& c) { return each(std::minus<>(), c.in[0], MovingAverage(c.in[0], c.period(0))); }

Series CalcBiasRatio(const Call& c) {
  const Series mean = MovingAverage(c.in[0], c.period(0));
  return each([](double x, double m) { return m == 0 ? 0 : (x - m) / m * 100; }, c.in[0], mean);
}

Series CalcBullBearIndex(const Call& c) {
  const auto first = std::find_if(c.in.begin(), c.in.end(), [](const auto& x) { return !x.empty(); });
  if (first == c.in.end()) return {};
  Series result(first->size(), kNoValue);
  for (int i = 0; i < std::ssize(result); ++i) {
    double sum = 0;
    int values = 0;
    for (const Series& x : c.in)
      if (i < std::ssize(x) && HasValue(x[i])) sum += x[i], ++values;
    if (values > 0) result[i] = static_cast<float>(sum / values);
  }
  return result;
}

Series CalcRBV(const Call& c) {
  const Series &open = c.in[0], &high = c.in[1], &low = c.in[2], &close = c.in[3];
  const int n = c.period(0), size = static_cast<int>(open.size());
  if (n < 1) return {};
  const auto push = [](double o, double h, double l, double end) {
    if (end == o) return 0.0;
    return end > o ? end - l : end - h;
  };
  const Series force = each(push, open, high, low, close);
  // The weights run from n at the newest bar of the window to 1: one bar on, every bar of the window loses one weight.
  Series result(open.size(), kNoValue);
  const auto value = [&](int i) { return static_cast<double>(ValueAtOrDefault(force, i, 0)); };
  double sum = 0, weighted = 0;
  for (int i = size - 1; i >= 0; --i) {
    weighted += n * value(i) - sum;
    sum += value(i) - value(i + n);
    if (i + n <= size) result[i] = static_cast<float>(weighted / (n * (n + 1.0) / 2));
  }
  return result;
}

Series CalcStrength(const Call& c) {
  if (c.in.size() < 2 || c.in[0].empty() || c.in[1].empty()) return {};
  Series index = c.in[1];
  index.resize(c.in[0].size(), kNoValue);
  return each([](double x, double y) { return y > 0 ? x / y * 100 : kNoValue; }, c.in[0], index);
}

Series CalcTurnoverValueRatio(const Call& c) {
  if (c.in.size() < 4 || !SameLengthSeries({c.in[0], c.in[1]}) || !SameLengthSeries({c.in[2], c.in[3]})) return {};
  const Series &index_dates = c.in[0], &index = c.in[1], &dates = c.in[2], &value = c.in[3];
  const auto compare = [](float a, float b) { return TGxDTU::CompareDateTime(AsDateTime(a), AsDateTime(b)); };
  Series result(index.size(), kNoValue);
  for (std::size_t j = 0, i = 0; j < index.size() && i < value.size();) {
    const int order = compare(index_dates[j], dates[i]);
    if (order == 1 || !HasValue(index_dates[j])) {
      ++j;
    } else if (order != 0 && (i + 1 == dates.size() || compare(index_dates[j], dates[i + 1]) != 1)) {
      ++i;
    } else {
      if (HasValue(index[j]) && HasValue(value[i]) && index[j] > 0)
        result[j] = static_cast<float>(static_cast<double>(value[i]) / index[j] / 1000);
      ++i, ++j;
    }
  }
  return result;
}

Series CalcVR(const Call& c) {
  const Series &change = c.in[0], &volume = c.in[1];
  const int n = c.period(0), size = static_cast<int>(change.size());
  if (n < 1) return {};
  Series result(change.size(), kNoValue);
  double up = 0, flat = 0, down = 0;
  const auto add = [&](int i, double sign) {
    if (HasValue(change[i]) && HasValue(volume[i]))
      (change[i] > 0 ? up : change[i] < 0 ? down : flat) += sign * volume[i];
  };
  for (int i = size - 1; i >= 0; --i) {
    add(i, 1);
    if (i + n >= size) continue;
    add(i + n, -1);
    if (down + flat / 2 != 0) result[i] = static_cast<float>((up + flat / 2) * 100 / (down + flat / 2));
  }
  return result;
}

Series CalcEnergyTide(const Call& c) {
  const Series force =
      each([](double open, double close, double ref) { return ref > 0 ? (close - open) * 10000 / ref : 0; }, c.in[0],
           c.in[1], c.in[2]);
  return MovingAverage(force, c.period(0));
}

Series CalcDrivingIndex(const Call& c) {
  const int n = c.period(0), length = static_cast<int>(c.in[0].size()) - c.warm;
  if (n < 1) return {};
  Series force = Product(c.in[0], c.in[1]);
  const int oldest = LastValidIndex(force);  // has no bar before it and is left out
  force.resize(std::max(oldest, 0));
  Series result = BalanceOf(force, std::min(n, static_cast<int>(force.size())),
                            [](double up, double down) { return (up - down) * 100 / (up + down); });
  if (oldest == 0) result = {50};
  result.resize(std::max(length, 0), kNoValue);
  return result;
}

Series CalcInOutStrength(const Call& c) {
  if (c.period(0) < 1) return {};
  return BalanceOf(c.in[0], c.period(0), [](double up, double down) { return up / (up + down) * 100; });
}

Series CalcARBR(const Call& c) {
  const Series &ref = c.in[0], &high = c.in[1], &low = c.in[2];
  const int n = c.period(0);
  if (n < 1) return {};
  Series result(ref.size(), kNoValue);
  double up = 0, down = 0;
  const auto add = [&](int i, double sign) {
    if (!haveValues({ref[i], high[i], low[i]})) return false;
    up += sign * std::max<double>(static_cast<double>(high[i]) - ref[i], 0);
    down += sign * std::max<double>(static_cast<double>(ref[i]) - low[i], 0);
    return true;
  };
  for (int i = 0; i < std::ssize(ref); ++i) {
    add(i, 1);
    if (i >= n && add(i - n, -1)) result[i] = down != 0 ? static_cast<float>(up * 100 / down) : 50;
  }
  return result;
}

}  // namespace TGxIDXCALC
