// Kernels of averages, of the channels around them, and of the window functions of formulas.
#include <algorithm>
#include <array>
#include <bit>
#include <cmath>
#include <cstdint>

#include "foundation/Guard.h"
#include "indicators/kernels/batch_cache.h"
#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

// The mean distance from its average of the n values up to x and of those up to each of the next seven. Windows side by
// side: none waits for the last addition of another, and each is still added up in its own order.
constexpr int kTogether = 8;
void MeanDistances(const double* x, const double* mean, int n, double* result) {
  double means[kTogether], sums[kTogether] = {};
  std::copy_n(mean, kTogether, means);
  for (const double* v = x - n + 1; v <= x; ++v)
#pragma GCC unroll 8
    for (int j = 0; j < kTogether; ++j) sums[j] += std::fabs(v[j] - means[j]);
  for (int j = 0; j < kTogether; ++j) result[j] = sums[j] / n;
}

// To four decimals, halves to even; a missing value stays. Without a branch, so that it can become vector code.
float ToFourDecimals(float v) {
  constexpr double kNoFractions = 0x1p52;  // from here on a double has none, so the addition rounds
  const double scaled = v * 10000.0;
  const auto rounded =
      static_cast<float>(std::copysign(std::fabs(scaled) + kNoFractions - kNoFractions, scaled) / 10000);
  return std::bit_cast<float>(std::bit_cast<std::uint32_t>(rounded) | (HasValue(v) ? 0 : ~0u));
}

void RoundToFourDecimals(Series& x) {
  constexpr std::size_t kAtOnce = 4;  // only a loop of a known length is made into vector code
  std::size_t i = 0;
  for (; i + kAtOnce <= x.size(); i += kAtOnce)
    for (std::size_t j = 0; j < kAtOnce; ++j) x[i + j] = ToFourDecimals(x[i + j]);
  for (; i < x.size(); ++i) x[i] = ToFourDecimals(x[i]);
}

struct Channel {
  int n;
  float width;  // in deviations

  explicit Channel(std::span<const float> par) : n(PeriodAt(par, 0)), width(FactorAt(par, 1)) {}
  bool Exists() const { return n >= 1 && HasValue(width); }
  std::vector<int> Key() const { return {n, std::bit_cast<int>(width)}; }
};

// The channel around the average of the price, over the bars that the lines show. A window with a missing bar has none.
void CalcChannel(const BatchCall& call, const Series& price, Channel channel, TArraysOfSingle& lines) {
  const int hidden = static_cast<int>(price.size()) - 1 - call.key.last_index, start = std::max(hidden, 0);
  const Series shown(price.begin() + start, price.end());
  const Series middle = MovingAverage(shown, channel.n);
  const Series deviation = channel.n > 1 ? StdDevAgainst(shown, middle, channel.n) : Series(shown.size(), 0);
  if (middle.empty()) return;
  const int place = start - hidden;
  float *upper = &lines[0][place], *centre = &lines[1][place], *lower = &lines[2][place];
  for (int i = channel.n - 1; i < std::ssize(shown); ++i) {
    const float width = deviation[i] * channel.width;  // its last bit is far below that of the lines
    upper[i] = middle[i] + width;
    centre[i] = middle[i];
    lower[i] = middle[i] - width;
  }
  int missing = 0;
  for (const float v : shown) missing += !HasValue(v);
  for (int i = 0, blank = 0; missing > 0; ++i) {
    if (HasValue(shown[i])) continue;
    --missing;
    const int first = std::max(i, blank);
    blank = std::min(i + channel.n, static_cast<int>(shown.size()));
    for (float* line : {upper, centre, lower}) std::fill(line + first, line + blank, kNoValue);
  }
}

}  // namespace

Series CalcMA(const Call& c) {
  const int n = c.period(0);
  Series result = MovingAverage(c.in[0], n);
  if (result.empty()) return {};
  TrimSeriesWindow(result, c.in[0], true, c.warm, n);
  RoundToFourDecimals(result);
  return result;
}

// With three times the typical price, whose sums are exact: the index does not change, and is exactly 0 where the price
// does not move.
Series CalcCCI(const Call& c) {
  const int n = c.period(0), length = static_cast<int>(c.in[0].size());
  if (n < 1) return {};
  const Series &high = c.in[0], &low = c.in[1], &close = c.in[2];
  std::vector<double> price(length + kTogether), mean(price.size()), distance(price.size());
  double sum = 0;
  for (int i = 0; i < length; ++i) {
    price[i] = haveValues({high[i], low[i], close[i]}) ? static_cast<double>(high[i]) + low[i] + close[i] : 0;
    sum += price[i] - (i >= n ? price[i - n] : 0);
    mean[i] = sum / n;
  }
  for (int i = n - 1; i < length; i += kTogether) MeanDistances(&price[i], &mean[i], n, &distance[i]);
  Series result(length, kNoValue);
  int values = 0;  // without a missing bar, up to this one
  for (int i = 0; i < length; ++i) {
    values = haveValues({high[i], low[i], close[i]}) ? values + 1 : 0;
    if (values < n) continue;
    result[i] = static_cast<float>(distance[i] != 0 ? (price[i] - mean[i]) / (distance[i] * 0.015) : 0);
  }
  return result;
}

bool DO_CALC_D2_BATCH_faIDX0034ABC(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra) {
  const Channel channel(call.par);
  if (!HasSeries(call, 1) || !channel.Exists()) return Nothing(lines, extra);
  const Series& close = call.in[0];
  const bool done = Guard("DO_CALC_D2_BATCH_faIDX0034ABC", [&] {
    TakeOrCompute(call, std::array{0x237, 0x102, 0x238}, channel.Key(), lines, &extra, [&] {
      CalcChannel(call, close, channel, lines);
      double sum = 0, squares = 0;
      for (int i = std::max(static_cast<int>(close.size()) - channel.n + 1, 0); i < std::ssize(close); ++i)
        if (const double v = close[i]; HasValue(close[i])) sum += v, squares += v * v;
      extra = {static_cast<float>(sum), static_cast<float>(squares)};
    });
  });
  return done || Nothing(lines, extra);
}

bool CalcIDX0509(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra) {
  const Channel channel(call.par);
  if (!HasSeries(call, 3) || !channel.Exists()) return Nothing(lines, extra);
  // The lines are requested as upper, lower and middle; each stands under its own code.
  TakeOrCompute(call, std::array{0x11036, 0x11038, 0x11037}, channel.Key(), lines, &extra, [&] {
    const Series price = each([](double high, double low, double close) { return (high + low + 2 * close) / 4; },
                              call.in[0], call.in[1], call.in[2]);
    CalcChannel(call, price, channel, lines);
    extra = {call.in[2].back(), lines[0].back(), lines[2].back()};
    for (int back = channel.n - 1; back >= 1; --back) extra.push_back(at(price, std::ssize(price) - back));
  });
  return true;
}

Series CalcWindowFunction(const Call& c) {
  const Series& x = c.in[0];
  const int n = c.period(0);  // not above 0: from the -n-th newest bar on
  const float p = FactorAt(c.par, 1);
  const auto sum = [n](const Series& v) { return n > 0 ? MovingSumRev(v, n) : SumFromNewest(v, -n); };
  const auto average = [n](const Series& v) { return n > 0 ? MovingAverageRev(v, n) : AverageFromNewest(v, -n); };
  const auto power = [&] { return HasValue(p) ? PowerSeries(x, p) : Series(); };
  switch (c.code) {
    case 0xE0002:
      return sum(x);
    case 0xE0003:
      return sum(Square(x));
    case 0xE0004:
      return sum(SqrtPositive(x));
    case 0xE0005:
      return sum(power());
    case 0xE0006:
      return average(x);
    case 0xE0007:
      return average(sum(Square(x)));
    case 0xE0008:
      return average(sum(power()));
    case 0xE0025:
      if (n <= 0) return GrowingStdDevRev(x, average(x), 1, -n);
      if (c.newest_first) return ScaledStdDevRev(x, average(x), 1, n);
      return ReverseSeries(ScaledStdDev(ReverseSeries(x), MovingAverage(ReverseSeries(x), n), 1, n));
    case 0xE0026:
    case 0xE0027:
    case 0xE0028:
      return RegressionRev(x, c.code - 0xE0026, n);
    case 0xE0029:
      if (!HasValue(p)) return {};
      return n > 0 ? SmoothRev(x, n, p) : average(x);
    case 0xE0066:
    case 0xE0067: {
      const Series high = c.newest_first ? HighestRev(x, n) : Highest(x, n);
      const Series low = c.newest_first ? LowestRev(x, n) : Lowest(x, n);
      const Series range = DifferenceOrZero(high, low);
      return c.code == 0xE0067 ? range : RatioTimes(range, low, false, 100);
    }
  }
  return {};
}

}  // namespace TGxIDXCALC
