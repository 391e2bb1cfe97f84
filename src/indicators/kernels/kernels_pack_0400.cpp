// Kernels of the add-on indicators 400 to 511.
#include <algorithm>
#include <cmath>
#include <functional>

#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

template <class... S>
bool Present(std::ptrdiff_t i, const S&... x) {
  return (HasValue(x[i]) && ...);
}

// Signals of a trading system: 1 where its position turns long, -1 where it turns short.
Series TurningPoints(const Series& entry) { return SignDropMark(entry, SignTurnsUp(entry)); }

// The candle of an indicator with an upper and a lower line: while the close was last seen beyond one of them (as it
// stood `lag` bars before), the open is moved to the far side of the close. The items are open, high, low and close.
Series ModifiedCandle(const Call& c, int item, const Series& upper, const Series& lower, const Series& mean, int lag) {
  const Series& close = c.in[3];
  Series open = c.in[0], high = c.in[1], low = c.in[2];
  const Series top = MovingAverage(ProductRatio(close, high, mean), 3);
  const Series bottom = MovingAverage(ProductRatio(close, low, mean), 3);
  if (top.empty() || bottom.empty()) return {};
  int state = 0;
  for (std::ptrdiff_t i = lag; i < std::ssize(close); ++i) {
    if (!Present(i, open, high, low, close, top, bottom) || !Present(i - lag, upper, lower)) continue;
    if (close[i] > upper[i - lag])
      state = 1;
    else if (close[i] < lower[i - lag])
      state = -1;
    if (state < 0) open[i] = top[i] > close[i] ? top[i] : static_cast<float>(close[i] * 1.0001);
    if (state > 0) open[i] = bottom[i] < close[i] ? bottom[i] : static_cast<float>(close[i] * 0.9999);
    high[i] = std::max(open[i], high[i]);
    low[i] = std::min(open[i], low[i]);
  }
  return item == 0 ? open : item == 1 ? high : item == 2 ? low : close;
}

// The least-squares line through the n bars up to each one. The sums are taken of the differences to the newest bar, so
// that an even stretch gives exactly 0. As with weighted sums, a whole window has one more bar in front of it.
struct Trend {
  double n, x = 0, xx = 0, kx = 0;  // sums over the window; k is n at the newest bar and 1 at the oldest
};
template <class F>
void EachTrend(const Series& x, int n, F fn) {
  int run = 0;  // bars in a row that have a value
  for (int i = 0; i < std::ssize(x); ++i) {
    run = HasValue(x[i]) ? run + 1 : 0;
    if (run <= n) continue;
    Trend sums{static_cast<double>(n)};
    for (int k = 1; k < n; ++k) {
      const double d = static_cast<double>(x[i - n + k]) - x[i];
      sums.x += d, sums.xx += d * d, sums.kx += k * d;
    }
    fn(i, sums);
  }
}

// The line of n bars, carried on to the next one.
Series Forecast(const Series& x, int n) {
  if (n < 2) return {};
  Series result(x.size(), kNoValue);
  EachTrend(x, n, [&](int i, const Trend& t) {
    result[i] = static_cast<float>(x[i] + (3 * t.kx - (t.n + 2) * t.x) * 2 / (t.n * (t.n - 1)));
  });
  return result;
}

}  // namespace

Series CalcIDX0400(const Call& c) {
  const int a = c.period(0), b = c.period(1), g = c.period(2);
  const Series m =
      each([](double h, double l, double close) { return (h + l + 2 * close) / 4; }, c.in[0], c.in[1], c.in[2]);
  const Series spread = each(std::minus<>(), ExpAverage(m, a), ExpAverage(m, b));
  const Series next = TwoPeriodFormulaA(spread, m, b, a);
  const Series fast = ExpAverageStep(m, AddPrevious(spread, next), a), slow = ExpAverageStepShort(m, next, b);
  const bool buying = c.code == 0x11000 || c.code == 0x1104E;
  return buying ? TwoPeriodFormulaB(fast, slow, b, a) : TwoPeriodFormulaC(ExpAverage(spread, g), fast, slow, b, a);
}

// A buy is a close that makes a three-bar high above the third line and above the first two, or above the first while
// it rises; a sell mirrors it, but wants the first line above the second.
Series CalcIDX0400Signal(const Call& c) {
  const Series &close = c.in[0], &A = c.in[1], &B = c.in[2], &C = c.in[3];
  const Series high = Highest(close, 3), low = Lowest(close, 3);
  if (high.empty()) return {};
  Series marks(close.size(), 0.0f);
  // The state is unknown until a first signal or a first missing value, and a signal after the unknown is no turn.
  float state = 0, before = kNoValue;
  for (std::ptrdiff_t i = 1; i < std::ssize(close); ++i) {
    if (Present(i, close, A, B) && Present(i - 1, A, C, high, low)) {
      if (close[i] > C[i - 1] && close[i] >= high[i - 1] && close[i] > A[i] && (close[i] > B[i] || A[i] > A[i - 1]))
        state = 1;
      else if (close[i] < C[i - 1] && close[i] <= low[i - 1] &&
               ((close[i] < B[i] && B[i] < A[i]) || (close[i] < A[i] && A[i] < A[i - 1])))
        state = -1;
      else
        state = before;
    }
    if (HasValue(state) && HasValue(before) && state != before) marks[i] = state > 0 ? 10.0f : -10.0f;
    before = state;
  }
  return marks;
}

Series CalcIDX0401(const Call& c) {
  const Series &high = c.in[0], &low = c.in[1], &close = c.in[2];
  const Series upper = DivideByConst(WeightedSum(BlendRatioA(high, low, close), 5, 1), 20);
  const Series lower = DivideByConst(WeightedSum(BlendRatioB(high, low, close), 5, 1), 20);
  const Series state = ChannelState(close, BandBreakState(close, upper, lower), lower, upper);
  return SelectByFlag(state, upper, lower);
}

Series CalcIDX0402(const Call& c) {
  return ModifiedCandle(c, c.code - (c.code < 0x11058 ? 0x11003 : 0x11058), c.in[4], c.in[4], c.in[5], 0);
}
Series CalcIDX0501(const Call& c) { return ModifiedCandle(c, c.code - 0x11022, c.in[4], c.in[5], c.in[6], 2); }
Series CalcIDX0507(const Call& c) { return ModifiedCandle(c, c.code - 0x11030, c.in[4], c.in[5], c.in[6], 1); }

Series CalcIDX0403(const Call& c) {
  const Series &close = c.in[0], &line = c.in[1];
  const Series entry = EntryPriceCarry(line, CompareSign(close, line));
  if (c.code == 0x11008) return TurningPoints(entry);
  return SelectNonZero(TurnReturn(close, line, entry), HeldReturn(close, entry));
}

Series CalcIDX0503(const Call& c) {
  const Series &upper = c.in[0], &lower = c.in[1], &close = c.in[2];
  const Series entry = EntryPriceLag2(upper, lower, BandStateLag2(close, upper, lower));
  if (c.code == 0x11028) return TurningPoints(entry);
  return SelectNonZero(TurnReturn2Lag2(close, upper, entry, lower), HeldReturnC(close, entry));
}

Series CalcIDX0508(const Call& c) {
  const Series &close = c.in[0], &upper = c.in[1], &lower = c.in[2];
  const Series entry = EntryPrice(upper, lower, BandState(close, upper, lower));
  if (c.code == 0x11035) return TurningPoints(entry);
  return SelectNonZero(TurnReturn2(close, upper, entry, lower), HeldReturnB(close, entry));
}

Series CalcIDX0404(const Call& c) {
  const Series distance = DifferenceFromPrevious(c.in[0], c.in[1]);
  return PercentOf(distance, MovingAverage(AbsSeries(distance), c.period(0)));
}

Series CalcIDX0405(const Call& c) {
  const Series high = Highest(c.in[0], c.period(0)), low = Lowest(c.in[1], c.period(0));
  switch (c.code - (c.code < 0x11051 ? 0x1100A : 0x11051)) {
    case 0:
      return high;
    case 1:
      return BlendEightTwo(high, low);
    case 2:
      return each([](double h, double l) { return (h + l) / 2; }, high, low);
    case 3:
      return BlendTwoEight(high, low);
    default:
      return low;
  }
}

Series CalcIDX0406(const Call& c) {
  const Series up = MovingSum(UpMoves(c.in[0]), c.period(0)), down = MovingSum(DownMoves(c.in[1]), c.period(0));
  Series share = each([](double u, double d) { return u + d == 0 ? kNoValue : u / (u + d) * 100; }, up, down);
  float last = 50;
  for (float& v : share) last = v = ValueOrFallback(last, v);
  return share;
}

Series CalcIDX0407(const Call& c) {
  const Series &high = c.in[0], &low = c.in[1], &close = c.in[2];
  const int n = c.period(0);
  const Series change =
      each(std::plus<>(), TwoBarChangeUnlessBelow(high, low, n, close), TwoBarChangeUnlessAbove(high, low, n, close));
  const Series range = each(std::plus<>(), TwoBarRange(high), TwoBarRangeB(low));
  return RatioTimes(MovingSum(change, n), MovingSum(range, n), false, 100);
}

Series CalcIDX0408(const Call& c) {
  const int n = c.period(0);
  if (n < 1) return {};
  const Series price =
      each([n](double h, double l, double close) { return (h + l + close) / (3.0 * n); }, c.in[0], c.in[1], c.in[2]);
  const Series mean = MovingAverage(price, n);
  return CCIFormula(price, mean, MovingAverage(TimesDifference(price, mean, false, 1, true), n));
}

Series CalcIDX0409(const Call& c) {
  return each([](double a, double b) { return (a + b) / 2; }, MovingAverage(c.in[0], 3), MovingAverage(c.in[1], 3));
}

Series CalcIDX0410(const Call& c) {
  Series carried = c.in[0];  // by the change of five bars
  for (std::ptrdiff_t i = 5; i < std::ssize(carried); ++i)
    if (Present(i, c.in[0]) && Present(i - 5, c.in[0]))
      carried[i] = static_cast<float>(2.0 * c.in[0][i] - c.in[0][i - 5]);
  return MovingAverage(carried, 3);
}

Series CalcIDX0411(const Call& c) { return PercentIndex(c.in[0], MovingAverage(c.in[0], c.period(0))); }
Series CalcIDX0412(const Call& c) { return MovingAverage(RateOfChange(c.in[0], 5), 3); }
Series CalcIDX0413(const Call& c) { return RSIZoneScore(StochasticK(c.in[0], c.in[1], 26, c.in[2])); }
Series CalcIDX0414(const Call& c) { return HeldCompare(c.in[0], c.in[1]); }
Series CalcIDX0415(const Call& c) {
  return each(std::minus<>(), MovingAverage(c.in[0], c.period(0)), MovingAverage(c.in[1], c.period(1)));
}
Series CalcIDX0416(const Call& c) { return CenteredRSI12(c.in[0], c.in[1], c.in[2]); }

Series CalcIDX0500High(const Call& c) { return Forecast(c.in[0], c.period(0)); }
Series CalcIDX0500Low(const Call& c) { return Forecast(c.in[0], c.period(0)); }

// How closely the close follows a straight line over n bars, from 0 to 1, negative when it falls. An even stretch is
// -1.
Series CalcIDX0502(const Call& c) {
  const int n = c.period(0);
  if (n < 2) return {};
  Series result(c.in[0].size(), 0.0f);
  EachTrend(c.in[0], n, [&](int i, const Trend& t) {
    const double kk = t.n * (t.n * t.n - 1) / 12, kx = t.kx - (t.n + 1) / 2 * t.x;
    const double both = kk * (t.xx - t.x * t.x / t.n);
    const double fit = both != 0 ? std::min(kx * kx / both, 1.0) : 1;
    result[i] = static_cast<float>(kx > 0 ? fit : -fit);
  });
  return result;
}

Series CalcIDX0504(const Call& c) { return MovingAverage(MoneyFlow(c.in[0], c.in[1], c.in[3], c.in[2]), c.period(0)); }

Series CalcIDX0505(const Call& c) {
  const int n = c.period(0), m = c.period(1);
  const Series rsi = WilderRSI(FirstDifference(c.in[0]), n, false);
  const Series once = Smooth(StochasticK(rsi, rsi, n, rsi), m, 1);
  return c.code == 0x1102C || c.code == 0x11049 ? Smooth(once, m, 1) : once;
}

// Resistance, base and support for the next bar: the last two bars weighted by how lively prices are against their
// usual measure, and moved apart by it.
Series CalcIDX0506(const Call& c) {
  const Series &high = c.in[0], &low = c.in[1], &close = c.in[2], &price = c.in[3];
  const int n = c.period(0);
  const Series deviation = StdDevAgainst(price, MovingAveragePartial(price, n), n);
  const Series usual = MovingAveragePartial(deviation, 5 * n);
  if (usual.empty()) return {};
  Series result(high.size(), kNoValue);
  for (std::ptrdiff_t i = 1; i < std::ssize(high); ++i) {
    if (!Present(i, high, low, close, price, deviation, usual) || !Present(i - 1, high, low, close) || usual[i] == 0)
      continue;
    const double now = 2.0 * deviation[i] / ((n + 1.0) * usual[i]), apart = 4.0 * deviation[i] / (n + 1);
    const auto blend = [&](const Series& x) { return now * x[i] + (1 - now) * x[i - 1]; };
    result[i] = static_cast<float>(c.code == 0x1102D   ? blend(high) + apart
                                   : c.code == 0x1102E ? blend(close)
                                                       : blend(low) - apart);
  }
  return result;
}

Series CalcIDX0510(const Call& c) {
  const Series mean = MovingAverage(c.in[0], c.period(0));
  return RatioTimes(StdDevAgainst(c.in[0], mean, c.period(0)), mean, false, 200);
}

Series CalcIDX0511(const Call& c) {
  const Series &close = c.in[2], &price = c.in[3];
  const Series mean = MovingAverage(price, c.period(0));
  const Series position = each([](double x, double m, double d) { return d == 0 ? 0 : (x - m) / d * 50 + 50; }, close,
                               mean, StdDevAgainst(price, mean, c.period(0)));
  return ReplaceNaN(position, 0);
}

}  // namespace TGxIDXCALC
