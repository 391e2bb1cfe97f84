// Kernels that follow a trend: MACD, the stochastic lines, directional movement, parabolic stop and reverse.
#include <algorithm>
#include <cmath>
#include <functional>

#include "foundation/Guard.h"
#include "indicators/kernels/batch_cache.h"
#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

bool Whole(const BatchCall& call, int i) {
  return HasValue(call.in[0][i]) && HasValue(call.in[1][i]) && HasValue(call.in[2][i]);
}

// What depends on single bars is found for a block at a time, apart from the averages made of it: such loops have no
// branch that a moving price could mislead, and the averages wait for nothing but themselves.
constexpr int kBlock = 256;

// From 0 at the low to 100 at the high; 50 without a range.
void PlaceInRange(const float* close, const float* high, const float* low, int size, double* result) {
  for (int i = 0; i < size; ++i) {
    const double range = static_cast<double>(high[i]) - low[i], above = static_cast<double>(close[i]) - low[i];
    const bool moved = HasValue(high[i]) & HasValue(low[i]) & (range > 0);
    result[i] = moved ? above / range * 100 : 50;
  }
}

// How far each bar moved from the one before.
struct Moves {
  double range[kBlock], rise[kBlock], fall[kBlock];  // range below 0: one of the two bars is not whole

  void find(std::span<const TArrayOfSingle> in, int from, int to) {
    const float *high = &in[0][from], *low = &in[1][from], *close = &in[2][from];
    for (int k = 0; k < to - from; ++k) {
      const bool whole = HasValue(high[k]) & HasValue(low[k]) & HasValue(close[k]) & HasValue(high[k - 1]) &
                         HasValue(low[k - 1]) & HasValue(close[k - 1]);
      const double h = high[k], l = low[k], before = close[k - 1];
      const double up = positivePart(h - high[k - 1]), down = positivePart(low[k - 1] - l);
      const double jump = std::max(std::fabs(h - before), std::fabs(before - l));
      range[k] = whole ? std::max(h - l, jump) : -1;
      // Equal moves count on neither side, also when their prices were rounded to different fractions.
      const double same = h * 4e-7;
      rise[k] = up - down > same ? up : 0;
      fall[k] = down - up > same ? down : 0;
    }
  }
};

}  // namespace

bool CalcMACD(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra) {
  const int signal_n = PeriodAt(call.par, 0), fast_n = PeriodAt(call.par, 1), slow_n = PeriodAt(call.par, 2);
  if (!HasSeries(call, 3) || std::min({signal_n, fast_n, slow_n}) < 1) return Nothing(lines, extra);
  const Series &high = call.in[0], &low = call.in[1], &close = call.in[2];
  if (!HasValue(close.back()) || close.back() == 0) return Nothing(lines, extra);

  TakeOrCompute(call, std::array{0x211, 0x212, 0x213}, {signal_n, fast_n, slow_n}, lines, &extra, [&] {
    const int length = static_cast<int>(close.size()), hidden = std::max(length - 1 - call.key.last_index, 0);
    const auto price = [&](int i) { return (static_cast<double>(high[i]) + low[i] + 2.0 * close[i]) / 4; };
    int i = 0;
    while (i < length && !Whole(call, i)) ++i;
    // Averages of the distance from the first price: a flat price has a difference of exactly 0.
    const double base = i < length ? price(i) : 0;
    Smoothing fast = Exponential(fast_n), slow = Exponential(slow_n), signal = Exponential(signal_n);
    for (; i < length; ++i) {
      if (!Whole(call, i)) continue;
      const double x = price(i) - base, difference = fast.add(x) - slow.add(x);
      signal.add(difference);
      if (i < hidden) continue;
      lines[0][i - hidden] = static_cast<float>(difference);
      lines[1][i - hidden] = static_cast<float>(signal.value);
      lines[2][i - hidden] = static_cast<float>(difference - signal.value);
    }
    extra = {static_cast<float>(base + fast.value), static_cast<float>(base + slow.value)};
  });
  return true;
}

bool DO_CALC_D2_BATCH_faIDX0006ABCD(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra) {
  const int n = PeriodAt(call.par, 0), k_n = PeriodAt(call.par, 1), d_n = PeriodAt(call.par, 2);
  if (!HasSeries(call, 3) || k_n < 1 || d_n < 1) return Nothing(lines, extra);
  const Series &highs = call.in[0], &lows = call.in[1], &close = call.in[2];

  const auto compute = [&] {
    const int length = static_cast<int>(close.size()), hidden = length - 1 - call.key.last_index;
    Series high = Highest(highs, n), low = Lowest(lows, n);
    high.resize(close.size(), kNoValue);  // there are none without a period or without a value
    low.resize(close.size(), kNoValue);
    const Smoothing to_k = Wilder(k_n), to_d = Wilder(d_n);
    double rsv = 50, k = 50, d = 50, rsvs[kBlock], ks[kBlock], ds[kBlock];
    int start = std::max({n - 1, hidden, 0});
    while (start < length && !HasValue(close[start])) ++start;
    for (int from = start; from < length; from += kBlock) {
      const int size = std::min(kBlock, length - from);
      PlaceInRange(&close[from], &high[from], &low[from], size, rsvs);
      const auto has_close = [&](int i) { return i < size && HasValue(close[from + i]); };
      for (int i = 0, end; i < size; i = end) {
        for (end = i; has_close(end);) ++end;
        if (end > i) {
          rsv = rsvs[end - 1];
          k = to_k.after(k, &rsvs[i], end - i, &ks[i]);
          d = to_d.after(d, &ks[i], end - i, &ds[i]);
        } else {  // the last values stand
          rsvs[i] = rsv;
          ks[i] = k;
          ds[i] = d;
          ++end;
        }
      }
      const int place = from - hidden;
      for (int i = 0; i < size; ++i) {
        lines[0][place + i] = static_cast<float>(rsvs[i]);
        lines[1][place + i] = static_cast<float>(ks[i]);
        lines[2][place + i] = static_cast<float>(ds[i]);
        lines[3][place + i] = static_cast<float>(3 * ks[i] - 2 * ds[i]);
      }
    }
    const int shared = std::min(n - 1, length);  // by the newest range and the next one
    const float top = at(Highest(Series(highs.end() - std::max(shared, 0), highs.end()), shared), shared - 1);
    const float bottom = at(Lowest(Series(lows.end() - std::max(shared, 0), lows.end()), shared), shared - 1);
    const bool any = HasValue(top) && HasValue(bottom);
    extra = {any ? top : 0, any ? bottom : 0, static_cast<float>(k), static_cast<float>(d)};
  };
  const bool done = Guard("***DO_CALC_D2_BATCH_faIDX0006ABCD", [&] {
    TakeOrCompute(call, std::array{0x20F, 0x20C, 0x20D, 0x20E}, {n, k_n, d_n}, lines, &extra, compute);
  });
  return done || Nothing(lines, extra);
}

bool CalcDMI(const BatchCall& call, TArraysOfSingle& lines, TArrayOfSingle& extra) {
  const int n = PeriodAt(call.par, 0);
  if (!HasSeries(call, 3) || n < 1) return Nothing(lines, extra);

  TakeOrCompute(call, std::array{0x23E, 0x23F, 0x240, 0x241}, {n}, lines, &extra, [&] {
    const int length = static_cast<int>(call.in[0].size()), hidden = length - 1 - call.key.last_index;
    const int start = std::max(1, hidden);
    const Smoothing average = Wilder(n);
    double range = 0, rises = 0, falls = 0, adx = 0, adxr = 0;
    std::vector<double> adx_of(std::max(length - start, 0));  // by bars from `start`
    Moves moves;
    for (int from = start; from < length; from += kBlock) {
      const int to = std::min(from + kBlock, length);
      moves.find(call.in, from, to);
      for (int i = from, k = 0; i < to; ++i, ++k) {
        adx_of[i - start] = adx;
        if (moves.range[k] < 0) continue;
        if (moves.range[k] > 0 || range > kFaded) {
          range = average.after(range, moves.range[k]);
          rises = average.after(rises, moves.rise[k]);
          falls = average.after(falls, moves.fall[k]);
        }
        const double both = rises + falls;
        adx_of[i - start] = adx = average.after(adx, both > 0 ? std::fabs(rises - falls) * 100 / both : 0);
        if (i - start >= n) adxr = (adx + adx_of[i - start - n]) / 2;
        if (i < n) continue;
        const double share = 100 / range;
        lines[0][i - hidden] = static_cast<float>(range > 0 ? rises * share : 50);
        lines[1][i - hidden] = static_cast<float>(range > 0 ? falls * share : 50);
        lines[2][i - hidden] = static_cast<float>(adx);
        lines[3][i - hidden] = static_cast<float>(adxr);
      }
    }
    extra = {static_cast<float>(rises), static_cast<float>(falls)};
  });
  return true;
}

Series CalcSAR(const Call& c) {
  const int n = c.period(0);
  const float step = FactorAt(c.par, 1), limit = FactorAt(c.par, 2);
  if (n < 1 || !haveValues({step, limit}) || step <= 0 || limit <= 0) return {};
  const Series high = ReverseSeries(c.in[0]), low = ReverseSeries(c.in[1]);
  const Series highest = Highest(high, n), lowest = Lowest(low, n);
  const auto close = c.in[2].rbegin();
  const int length = static_cast<int>(high.size());
  const auto whole = [&](int i) { return HasValue(high[i]) && HasValue(low[i]) && HasValue(close[i]); };
  // By whether the bar went further than the one before: looked up, as a moving price would mislead a branch.
  const double gain[] = {0, step}, most[] = {std::max(step, limit), limit};
  Series result(high.size(), kNoValue);
  float sar = low[0];
  int i = 1;
  // One trend, up to the bar that crosses the stop.
  const auto follow = [&](auto beyond, const Series& ahead, const Series& behind, const Series& extreme) {
    for (double speed = step; i < length; ++i) {
      if (!whole(i) || !whole(i - 1)) continue;
      if (!HasValue(sar)) [[unlikely]]
        sar = low[i - 1];
      if (beyond(sar, behind[i])) {
        result[i] = sar = extreme[i];
        ++i;
        return;
      }
      result[i] = sar = static_cast<float>(sar + speed * (static_cast<double>(extreme[i - 1]) - sar));
      const bool further = beyond(ahead[i], ahead[i - 1]);
      speed = std::min(speed + gain[further], most[further]);
    }
  };
  while (i < length) {
    follow(std::greater<>(), high, low, highest);
    follow(std::less<>(), low, high, lowest);
  }
  return result;
}

}  // namespace TGxIDXCALC
