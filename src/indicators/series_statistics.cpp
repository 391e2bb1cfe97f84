// Deviations and regression lines. Every window is summed anew: a running sum of squares would lose what a flat stretch
// needs, to be exactly 0.
#include <algorithm>
#include <cmath>
#include <cstdint>

#include "indicators/TGxCALC.h"
#include "indicators/series_loops.h"

namespace TGxCALC {
namespace {

// The sample deviation of the values around the mean; `otherwise` for fewer than 2.
double deviation(Stretch x, double mean, double otherwise) {
  double sum = 0;
  int values = 0;
  for (const float v : x) {
    if (!HasValue(v)) continue;
    const double d = v - mean;
    sum += d * d;
    ++values;
  }
  return values > 1 ? std::sqrt(sum / (values - 1)) : otherwise;
}

Stretch stretch(const Series& x, int start, int n) { return {x.data() + start, static_cast<std::size_t>(n)}; }

constexpr int kTogether = 8;

// The squares around each mean of the n bars up to each of the next bars, without a missing one among them. Windows
// side by side: none waits for the last addition of another, and each is still added up in its own order.
void squaresTogether(const double* p, const float* mean, int n, double* result) {
  double means[kTogether], sums[kTogether] = {};
  for (int j = 0; j < kTogether; ++j) means[j] = mean[j];
  for (const double* x = p - n + 1; x <= p; ++x)
#pragma GCC unroll 8
    for (int j = 0; j < kTogether; ++j) {
      const double d = x[j] - means[j];
      sums[j] += d * d;
    }
  std::copy_n(sums, kTogether, result);
}

// Oldest first: factor times the deviation of the n bars up to each bar from `start` on.
Series deviations(const Series& p, const Series& mean, int n, std::int64_t start, double factor, double otherwise) {
  Series result(p.size(), kNoValue);
  const int length = static_cast<int>(p.size());
  if (start >= length) return result;
  const TArrayOfDouble wide = SinglesToDoubles(p);
  int i = static_cast<int>(start), seen = i - n + 1, last_gap = -1;
  while (i < length) {
    for (; seen < std::min(i + kTogether, length); ++seen)
      if (!HasValue(p[seen])) last_gap = seen;
    if (i + kTogether <= length && last_gap <= i - n) {
      double sums[kTogether];
      squaresTogether(&wide[i], &mean[i], n, sums);
      for (int j = 0; j < kTogether; ++j, ++i)
        result[i] = HasValue(mean[i]) ? static_cast<float>(factor * std::sqrt(sums[j] / (n - 1))) : kNoValue;
    } else {
      if (HasValue(p[i]) && HasValue(mean[i]))
        result[i] = static_cast<float>(factor * deviation(stretch(p, i - n + 1, n), mean[i], otherwise));
      ++i;
    }
  }
  return result;
}

bool fits(const Series& p, const Series& mean, int n) { return n > 1 && SameLengthSeries({p, mean}); }

}  // namespace

float StdDev(Stretch x, float mean) { return HasValue(mean) ? static_cast<float>(deviation(x, mean, 0)) : 0; }

float AverageOfStretch(Stretch x, bool by_count) {
  double sum = 0;
  int values = 0;
  for (const float v : x)
    if (HasValue(v)) sum += v, ++values;
  const auto divisor = by_count ? static_cast<double>(x.size()) : values;
  return divisor > 0 ? static_cast<float>(sum / divisor) : kNoValue;
}

float LinRegStat(Stretch x, int kind) {
  if (kind < 0 || kind > 2) return kNoValue;
  int values = 0;
  double mean = 0, middle = 0;  // of the values and of their places, counted from the newest
  for (std::size_t k = 0; k < x.size(); ++k)
    if (HasValue(x[k])) ++values, mean += x[k], middle += static_cast<double>(k);
  mean /= std::max(values, 1), middle /= std::max(values, 1);
  double xy = 0, xx = 0, yy = 0;
  for (std::size_t k = 0; k < x.size(); ++k) {
    if (!HasValue(x[k])) continue;
    const double dx = middle - static_cast<double>(k), dy = x[k] - mean;
    xy += dx * dy;
    xx += dx * dx;
    yy += dy * dy;
  }
  if (xx == 0 || (kind == 2 && yy == 0)) return kNoValue;
  const double slope = xy / xx, before = static_cast<double>(x.size()) - middle;
  return static_cast<float>(kind == 0 ? mean - slope * before : kind == 1 ? slope : xy / std::sqrt(xx * yy));
}

Series ScaledStdDev(const Series& p, const Series& mean, float factor, int n) {
  const int first = FirstValidIndex(p);
  if (!fits(p, mean, n) || first < 0) return {};
  return deviations(p, mean, n, std::max(first, n) + 1LL, factor, 0);
}

Series StdDevAgainst(const Series& p, const Series& reference, int n) {
  return fits(p, reference, n) ? deviations(p, reference, n, n - 1, 1, kNoValue) : Series();
}

Series ScaledStdDevRev(const Series& p, const Series& mean, float factor, int n) {
  const Series oldest_first = ReverseSeries(p);
  const int first = FirstValidIndex(oldest_first);
  if (!fits(p, mean, n) || first < 0) return {};
  return ReverseSeries(deviations(oldest_first, ReverseSeries(mean), n, first - 1LL + n, factor, 0));
}

Series GrowingStdDevRev(const Series& p, const Series& mean, float factor, int n) {
  const int last = LastValidIndex(p);
  if (!fits(p, mean, n) || last < 0) return {};
  Series result(p.size(), kNoValue);
  int length = 1;
  for (int i = std::min(last, n - 1); i >= 0; --i)
    if (HasValue(p[i]) && HasValue(mean[i]))
      result[i] = static_cast<float>(factor * deviation(stretch(p, i, length++), mean[i], 0));
  return result;
}

Series RegressionRev(const Series& x, int kind, int n) {
  const int last = LastValidIndex(x);
  if (kind < 0 || kind > 2 || n < 2 || last < 0) return {};
  Series result(x.size(), kNoValue);
  for (int i = 0; i <= last - n; ++i)
    if (HasValue(x[i])) result[i] = LinRegStat(stretch(x, i, n), kind);
  return result;
}

}  // namespace TGxCALC
