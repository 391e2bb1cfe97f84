// Sums and averages. Unless they weigh the bars of a window they run through the series once. Their sums are double, in
// which prices and volumes add up exactly: what has left a window leaves nothing behind, and the average of a flat
// stretch is its price.
#include <algorithm>
#include <limits>
#include <numeric>

#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {
namespace {

// done(i, sum, values) for each bar from the first value on, `end` excluded: of the n bars up to i, fewer at the start.
template <class F>
void slide(const Series& x, int n, F done, int end = std::numeric_limits<int>::max()) {
  end = std::min(end, static_cast<int>(x.size()));
  double sum = 0;
  int values = 0;
  for (int i = std::max(FirstValidIndex(x), 0); i < end; ++i) {
    if (HasValue(x[i])) sum += x[i], ++values;
    if (i >= n && HasValue(x[i - n])) {
      sum -= x[i - n], --values;
      if (!(std::fabs(x[i - n]) <= 0x1p20 * std::fabs(sum))) {  // a giant leaves, in which the others were rounded away
        sum = 0;
        for (int k = i - n + 1; k <= i; ++k) sum += HasValue(x[k]) ? x[k] : 0;
      }
    }
    done(i, sum, values);
  }
}

// The averages of the n bars up to each bar from `full` on; false when one of them is missing, which the sum shows by
// being no number from there on. The sums of a block come first: then its divisions don't wait for them.
bool wholeAverages(const Series& x, Series& result, int full, int n) {
  constexpr int kBlock = 256;
  if (full >= std::ssize(x)) return true;
  double sums[kBlock], sum = std::accumulate(&x[full - n + 1], &x[full] + 1, 0.0);
  result[full] = static_cast<float>(sum / n);
  for (int start = full + 1; start < std::ssize(x); start += kBlock) {
    const int size = std::min(kBlock, static_cast<int>(x.size()) - start);
    const float *enters = &x[start], *leaves = enters - n;
    for (int i = 0; i < size; ++i) sums[i] = static_cast<double>(enters[i]) - leaves[i];
    sum = runningSum(sums, size, sum);
    for (int i = 0; i < size; ++i) result[start + i] = static_cast<float>(sums[i] / n);
  }
  return sum == sum;
}

// The averages of the n bars up to each bar that has a value: from the first value on, or from the first full window
// on; the newest bar has one in any case.
Series averages(const Series& x, int n, bool full_only) {
  Series result(x.size(), kNoValue);
  const int length = static_cast<int>(x.size());
  n = std::min(n, length);
  const int full = std::min(FirstValidIndex(x) + n, length) - 1;
  const int rest = wholeAverages(x, result, full, n) ? full : length;
  slide(
      x, n,
      [&](int i, double sum, int values) {
        result[i] = HasValue(x[i]) && (i >= full || !full_only) ? static_cast<float>(sum / values) : kNoValue;
      },
      rest);
  return result;
}

// The average from the first value on. At a missing bar: nothing, and on from the last average; or the bar taken as 0;
// or the last average again.
enum class Missing { kSkipped, kZero, kRepeated };
Series smoothed(const Series& x, Smoothing average, Missing missing) {
  const int first = FirstValidIndex(x);
  if (first < 0) return {};
  Series result(x.size(), kNoValue);
  average.value = result[first] = x[first];
  for (int i = first + 1; i < std::ssize(x); ++i) {
    if (HasValue(x[i]))
      average.add(x[i]);
    else if (missing == Missing::kSkipped)
      continue;
    else if (missing == Missing::kZero)
      average.value *= average.keep;
    result[i] = static_cast<float>(average.value);
  }
  return result;
}

// Newest first: done(sum, values) for each bar from the n-th newest on, of the values met so far.
template <class F>
Series fromNewest(const Series& x, int n, F done) {
  const int last = LastValidIndex(x);
  if (n < 1 || last < 0) return {};
  Series result(x.size(), kNoValue);
  double sum = 0;
  int values = 0;
  for (int i = std::min(last, n - 1); i >= 0; --i) {
    if (HasValue(x[i])) sum += x[i], ++values;
    if (values > 0) result[i] = static_cast<float>(done(sum, values));
  }
  return result;
}

template <class T>
std::vector<T> weightedSum(const std::vector<T>& x, int n, int a) {
  const auto has = [](T v) { return HasValue(static_cast<float>(v)); };
  if (n < 1 || std::none_of(x.begin(), x.end(), has)) return {};
  std::vector<T> result(x.size(), static_cast<T>(kNoValue));
  for (int i = n; i < std::ssize(x); ++i) {
    if (!std::all_of(&x[i - n], &x[i] + 1, has)) continue;
    double sum = 0;
    for (int j = 0; j < n; ++j) sum += (static_cast<double>(n) + a - j) * x[i - j];
    result[i] = static_cast<T>(sum);
  }
  return result;
}

}  // namespace

Series MovingSum(const Series& x, int n) {
  if (n < 1 || FirstValidIndex(x) < 0) return {};
  if (n == 1) return x;
  Series result(x.size(), kNoValue);
  slide(x, n, [&](int i, double sum, int) { result[i] = static_cast<float>(sum); });
  return result;
}

// Summed anew for each window: doubles come here as squares, whose running sum would not return to 0.
TArrayOfDouble MovingSumD(const TArrayOfDouble& x, int n) {
  const auto has = [](double v) { return HasValue(static_cast<float>(v)); };
  const int first = FirstValidIndexD(x);
  if (n < 2 || first < 0) return {};
  TArrayOfDouble result(x.size(), static_cast<double>(kNoValue));
  for (std::size_t i = static_cast<std::size_t>(first) + n; i < x.size(); ++i) {
    if (!has(x[i - n]) || !has(x[i])) continue;
    result[i] = 0;
    for (std::size_t k = i - n + 1; k <= i; ++k)
      if (has(x[k])) result[i] += x[k];
  }
  return result;
}

Series MovingAverage(const Series& x, int n) {
  if (n == 1) return x;
  return n < 1 || std::ssize(x) < n || FirstValidIndex(x) < 0 ? Series() : averages(x, n, true);
}

Series MovingAveragePartial(const Series& x, int n) { return std::ssize(x) < n ? Series() : SimpleAverage(x, n); }

Series WeightedSum(const Series& x, int n, int a) { return weightedSum(x, n, a); }
TArrayOfDouble WeightedSumD(const TArrayOfDouble& x, int n, int a) { return weightedSum(x, n, a); }

Series CumulativeSum(const Series& x) {
  if (FirstValidIndex(x) < 0) return {};
  Series result(x.size(), kNoValue);
  slide(x, static_cast<int>(x.size()), [&](int i, double sum, int) { result[i] = static_cast<float>(sum); });
  return result;
}

Series ExpAverage(const Series& x, int n) { return n > 1 ? smoothed(x, Exponential(n), Missing::kSkipped) : Series(); }

Series Smooth(const Series& x, int n, float w) {
  return n > 0 ? smoothed(x, {(n - static_cast<double>(w)) / n, static_cast<double>(w) / n}, Missing::kZero) : Series();
}

Series SmoothRev(const Series& x, int n, float w) {
  const double length = n + static_cast<double>(w) - 1;
  if (n < 1 || length <= 0) return {};
  return ReplaceNaN(ReverseSeries(smoothed(ReverseSeries(x), {(n - 1) / length, w / length}, Missing::kRepeated)), 0);
}

Series MovingSumRev(const Series& x, int n) { return ReverseSeries(MovingSum(ReverseSeries(x), n)); }

Series MovingAverageRev(const Series& x, int n) {
  if (n < 1 || FirstValidIndex(x) < 0) return {};
  if (n == 1) return x;
  Series result(x.size(), kNoValue);
  slide(ReverseSeries(x), n, [&](int i, double sum, int values) {
    if (values > 0) result[x.size() - 1 - i] = static_cast<float>(sum / values);
  });
  return result;
}

Series SumFromNewest(const Series& x, int n) {
  return fromNewest(x, n, [](double sum, int) { return sum; });
}

Series AverageFromNewest(const Series& x, int n) {
  return fromNewest(x, n, [](double sum, int values) { return sum / values; });
}

Series ExpAvgSpreadRatio(const Series& x, int a, int b) {
  return each([](double ya, double yb) { return yb != 0 ? (ya - yb) / yb * 819 : kNoValue; }, Smooth(x, a, 1),
              Smooth(x, b, 1));
}

Series SmoothedRatio(const Series& x, const Series& y, int n) {
  return RatioTimes(Smooth(x, n, 1), Smooth(y, n, 1), false, 1);
}

Series SimpleAverage(const Series& x, int a) {
  return a < 1 || FirstValidIndex(x) < 0 ? Series() : averages(x, a, false);
}

Series AverageOfShortMAs(const Series& x) {
  const auto traded = [](float v) { return HasValue(v) && v != 0; };
  Series result(x.size());
  const Series a = SimpleAverage(x, 3), b = SimpleAverage(x, 6), c = SimpleAverage(x, 10);
  for (std::size_t i = 0; i < x.size(); ++i)
    if (traded(x[i]) && (i == 0 || traded(x[i - 1])))
      result[i] = static_cast<float>((static_cast<double>(a[i]) + b[i] + c[i]) / 3);
  return result;
}

}  // namespace TGxCALC
