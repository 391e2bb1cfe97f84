// Deviations and regression lines. A window is summed anew wherever running sums would not be exact: what they lose is
// what a flat stretch needs, to give exactly 0.
#include <algorithm>
#include <bit>
#include <cmath>
#include <cstdint>
#include <utility>

#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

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

constexpr int kBlock = 256;

// The lowest and the highest of some floats by their bits, which are in order for values above 0; below 1 when one is
// not, or missing.
std::pair<std::int32_t, std::int32_t> bitRange(Stretch x) {
  const auto bits = [&](std::size_t i) { return std::bit_cast<std::int32_t>(x[i]); };
  const std::size_t half = x.size() / 2;  // the two halves side by side: neither waits for the other
  std::int32_t low = bits(x.size() - 1), high = low, low2 = low, high2 = low;
  for (std::size_t i = 0; i < half; ++i) {
    const std::int32_t one = bits(i), two = bits(half + i);
    low = one < low ? one : low;
    high = one > high ? one : high;
    low2 = two < low2 ? two : low2;
    high2 = two > high2 ? two : high2;
  }
  return {std::min(low, low2), std::max(high, high2)};
}

// scale times the root of the squares around each mean of the n bars up to it, from running sums that lose nothing:
// prices and means are whole multiples of `bit` above `low`, and are counted in it. Step by step over the block: only
// the sums themselves have to wait for the one before.
template <class Count>
void rootsOfSquares(const float* p, const float* mean, int size, int n, double low, double bit, double scale,
                    float* result) {
  const auto count = [low, per_bit = 1 / bit](float v) { return static_cast<Count>((v - low) * per_bit); };
  std::vector<Count> counts(static_cast<std::size_t>(n + size));  // the first is none: nothing leaves the first window
  for (int i = 1; i < n + size; ++i) counts[i] = count(p[i - n]);
  Count sums[kBlock], squares[kBlock], sum = 0, square = 0;
  for (int i = 1; i < n; ++i) sum += counts[i], square += counts[i] * counts[i];
  for (int i = 0; i < size; ++i) {
    const Count enters = counts[i + n], leaves = counts[i];
    sums[i] = enters - leaves;
    squares[i] = enters * enters - leaves * leaves;
  }
  runningSum(sums, size, sum);
  runningSum(squares, size, square);
  scale *= bit;
  for (int i = 0; i < size; ++i) {
    const Count middle = count(mean[i]);
    const auto around = static_cast<double>(squares[i] + middle * (n * middle - 2 * sums[i]));
    result[i] = static_cast<float>(scale * std::sqrt(around));
  }
}

// The same where it is possible. False when the range of the prices is too wide for it, and when a bar is missing.
bool exactRoots(const float* p, const float* mean, int size, int n, double scale, float* result) {
  const auto [p_low, p_high] = bitRange({p - n + 1, p + size});
  const auto [mean_low, mean_high] = bitRange({mean, mean + size});
  const std::int32_t low_bits = std::min(p_low, mean_low);
  if (low_bits < 1) return false;
  const double low = std::bit_cast<float>(low_bits), high = std::bit_cast<float>(std::max(p_high, mean_high));
  const double bit = std::bit_cast<float>(low_bits + 1) - low, range = (high - low) / bit;
  if (n * range * range < 0x1p51)  // below 2^53 in all that is added, so doubles are whole numbers too, and faster
    rootsOfSquares<double>(p, mean, size, n, low, bit, scale, result);
  else if (range < 0x1p31 && n * range * range < 0x1p61)
    rootsOfSquares<std::int64_t>(p, mean, size, n, low, bit, scale, result);
  else
    return false;
  return true;
}

// Oldest first: factor times the deviation of the n bars up to each bar from `start` on.
Series deviations(const Series& p, const Series& mean, int n, std::int64_t start, double factor, double otherwise) {
  Series result(p.size(), kNoValue);
  const double scale = factor / std::sqrt(n - 1.0);
  for (int size; start < std::ssize(p); start += size) {
    const int first = static_cast<int>(start);
    size = std::min(kBlock, static_cast<int>(p.size()) - first);
    if (exactRoots(&p[first], &mean[first], size, n, scale, &result[first])) continue;
    for (int i = first; i < first + size; ++i)
      if (HasValue(p[i]) && HasValue(mean[i]))
        result[i] = static_cast<float>(factor * deviation(stretch(p, i - n + 1, n), mean[i], otherwise));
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
