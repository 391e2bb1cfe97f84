// Kernels of the add-on indicators 600 to 628.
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

// The bounds of a band, and where x stands in it: 0 at the lower one, 50 at the centre.
Series Bound(bool upper, const Series& centre, const Series& deviation) {
  return upper ? each(std::plus<>(), centre, deviation) : each(std::minus<>(), centre, deviation);
}
Series PositionAbove(const Series& lower, const Series& x, const Series& deviation) {
  return RatioTimes(each(std::minus<>(), x, lower), deviation, false, 50);
}

Series Spread(const Series& x, int n, float factor) {
  return TimesDifference(x, Smooth(x, n, 1), false, factor, false);
}

// 1 on a fall.
Series FallingMark(const Series& x) {
  return each([](double change) { return change < 0; }, FirstDifference(x));
}

// 0: both lines rise, 1: both fall, 2: they disagree or stand still.
float TrendCode(std::ptrdiff_t i, const Series& x, const Series& y) {
  if (i < 1 || !haveValues({x[i], x[i - 1], y[i], y[i - 1]})) return kNoValue;
  if (x[i] > x[i - 1] && y[i] > y[i - 1]) return 0;
  return x[i] >= x[i - 1] || y[i] >= y[i - 1] ? 2 : 1;
}
Series TrendCodes(const Series& x, const Series& y) {
  Series result(x.size());
  for (std::ptrdiff_t i = 0; i < std::ssize(result); ++i) result[i] = TrendCode(i, x, y);
  return result;
}

// The change of n bars, carried a little further on.
constexpr double kCarry = 1.0382;
Series CarriedOn(const Series& x, int n) {
  return withEarlier(x, x, n, kNoValue, [](double now, double then) { return (1 + kCarry) * now - kCarry * then; });
}

// Lines over prices and volumes take long to settle. Where the history begins within the series, its first 100 bars
// are taken from a line of the close alone, and so is everything when there are no more.
template <class Early, class Settled>
Series WithSettling(const Series& close, Early early, Settled settled) {
  constexpr int kSettling = 100;
  const int first = FirstValidIndex(close);
  if (first < 0) return {};
  const bool whole = std::ssize(close) - first >= kSettling;
  if (first == 0) return whole ? settled() : Series();
  Series start = early();
  if (!whole || start.empty()) return start;
  Series result = settled();
  if (!result.empty()) std::copy_n(start.begin() + first, kSettling, result.begin() + first);
  return result;
}

}  // namespace

// The range of each bar stretched over a gap to the bar before, weighed by the close; its upper and lower line and
// their averages stand in four lines by size.
Series CalcIDX0600(const Call& c) {
  const Series &high = c.in[0], &low = c.in[1], &close = c.in[2];
  const int n = c.period(0);
  Series upper(high.size(), kNoValue), lower = upper;
  const Ranges ranges = StretchedRanges(high, low, true);
  for (std::size_t i = 1; i < high.size(); ++i) {
    if (!haveValues({high[i], low[i], close[i], high[i - 1], low[i - 1], close[i - 1]})) continue;
    const double top = ranges.highs[i], bottom = ranges.lows[i], middle = (top + bottom + 2.0 * close[i]) / 4;
    if (top <= 0 || bottom <= 0 || middle <= 0) continue;
    upper[i] = static_cast<float>(close[i] * top / middle);
    lower[i] = static_cast<float>(close[i] * bottom / middle);
  }
  const Series upper_mean = MovingAverage(upper, n), lower_mean = MovingAverage(lower, n);
  if (upper_mean.empty() || lower_mean.empty()) return {};

  Series result(high.size(), kNoValue);
  for (std::size_t i = 0; i < high.size(); ++i) {
    const float a = upper[i], b = lower[i], ma = upper_mean[i], mb = lower_mean[i];
    if (!haveValues({a, b, ma, mb})) continue;
    float lines[] = {a, ma, b, mb};
    std::sort(std::begin(lines), std::end(lines), std::greater<>());
    const int item = c.code - 0x19000;
    if (item < 4) result[i] = lines[item];
    if (item == 4) result[i] = (lines[1] + lines[2]) / 2;
    if (item == 5)
      result[i] = a > ma && ma > b && b > mb       ? 1
                  : ma <= b                        ? 2
                  : a < ma && a > mb && b < mb     ? 3
                  : a <= mb                        ? 4
                  : a >= ma && ma >= mb && b <= mb ? 5
                  : ma >= a && a >= b && b >= mb   ? 6
                                                   : kNoValue;
    if (item == 6) result[i] = ma;
    if (item == 7) result[i] = mb;
  }
  TrimSeriesWindow(result, high, true, c.warm, n);
  return result;
}

Series CalcIDX0601Avg(const Call& c) {
  return each([](double high, double low, double close) { return (high + low + close) / 3; }, c.in[0], c.in[1],
              c.in[2]);
}

Series CalcIDX0601Band(const Call& c) {
  const int n = c.period(0);
  const Series& x = c.in[0];
  const Series distance = TimesDifference(x, MovingAverage(x, n), false, 1, true);
  const double factor = 2 * n / (n / 0.75 - 2);
  const Series width = each([factor](double d) { return d * factor; }, MovingAverage(distance, n - 1));
  return Bound(c.code == 0x19008, MovingAverage(x, n - 1), width);
}

Series CalcIDX0601Mid(const Call& c) { return MovingAverage(c.in[0], c.period(0) - 1); }

Series CalcIDX0603Line(const Call& c) { return MovingAverage(CarriedOn(c.in[0], c.period(0)), 3); }

// The closes at which the line would turn one, two and three bars on.
Series CalcIDX0603Turns(const Call& c) {
  const Series& x = c.in[0];
  const int ahead = c.code == 0x1900D ? 4 : c.code == 0x1900E ? 3 : 2;
  const Series line = CarriedOn(x, c.period(0));
  if (line.empty()) return {};
  Series result(x.size(), kNoValue);
  for (std::ptrdiff_t i = c.period(0) + ahead; i < std::ssize(x); ++i)
    if (HasValue(x[i - ahead]) && HasValue(line[i - ahead + 2]))
      result[i] = static_cast<float>((kCarry * x[i - ahead] + line[i - ahead + 2]) / (1 + kCarry));
  return result;
}

Series CalcIDX0604(const Call& c) { return WilderRSI(FirstDifferenceNZ(c.in[0], true), c.period(0), false); }

Series CalcIDX0604Band(const Call& c) {
  const Series mean = MovingAverage(c.in[0], c.period(0));
  return Bound(c.code == 0x19010, mean, ScaledStdDev(c.in[0], mean, 2, c.period(0)));
}

Series CalcIDX0604Level(const Call& c) {
  if (c.in.size() < 4 || !SameLengthSeries({c.in[0], c.in[1]}) || !SameLengthSeries({c.in[2], c.in[3]})) return {};
  const Series &dates = c.in[0], &close = c.in[1], &index_dates = c.in[2], &index = c.in[3];
  const auto day = [](float date) { return TGxDTU::DateWordOf(AsDateTime(date)); };
  Series result(dates.size(), 0.0f);
  std::size_t j = 0;  // the same day; of its minutes the same one, or the last before it
  for (std::size_t i = 0; i < dates.size(); ++i) {
    if (!HasValue(dates[i]) || !HasValue(close[i])) continue;
    while (j < index.size() && (!HasValue(index_dates[j]) || day(index_dates[j]) < day(dates[i]))) ++j;
    while (j + 1 < index.size() && AsDateTime(index_dates[j + 1]) <= AsDateTime(dates[i])) ++j;
    if (j == index.size() || day(index_dates[j]) != day(dates[i])) continue;
    if (HasValue(index[j]) && index[j] != 0) result[i] = static_cast<float>(static_cast<double>(close[i]) / index[j]);
  }
  return result;
}

Series CalcIDX0605(const Call& c) {
  const Series value = Product(c.in[0], c.in[1]);
  return RatioTimes(value, MovingAverage(value, c.period(0)), false, 100);
}

Series CalcIDX0606A(const Call& c) {
  const int n = c.period(0);
  const Series value = each([](double price, double volume) { return price * volume / 1000; }, c.in[0], c.in[1]);
  const Series up = Smooth(UpVolume(c.in[0], value), n, 1), down = Smooth(DownVolume(c.in[0], value), n, 1);
  return RatioTimes(up, each(std::plus<>(), up, down), false, 100);
}

Series CalcIDX0606Trend(const Call& c) { return MovingAverage(c.in[0], c.period(0)); }

Series CalcIDX0606Band(const Call& c) {
  return Bound(c.code == 0x19017, c.in[1], ScaledStdDev(c.in[0], c.in[1], 1.8f, c.period(0)));
}

Series CalcIDX0607(const Call& c) {
  return PositionAbove(c.in[2], c.in[0], ScaledStdDev(c.in[0], c.in[1], 1.8f, c.period(0)));
}

Series CalcIDX0608(const Call& c) {
  const Series &open = c.in[0], &close = c.in[3], &volume = c.in[4];
  const auto [high, low] = StretchedRanges(c.in[1], c.in[2], true);
  const Series volumes = MovingSum(volume, 3);
  const Series force = RangePositionCarry(volumes, Highest(high, 3), open, close, Lowest(low, 3));
  return RatioTimes(MovingAverage(force, c.period(0)), MovingAverage(volumes, c.period(0)), false, 100);
}

Series CalcIDX0609(const Call& c) {
  const Series &open = c.in[0], &high = c.in[1], &low = c.in[2], &close = c.in[3];
  const int n = c.period(0);
  const Series top = TrueHigh(high, low), bottom = TrueLow(high, low);
  const Series highest = Highest(top, n), lowest = Lowest(bottom, n), highest_close = Highest(close, n);
  const Series third = TimesDifference(top, bottom, false, 0.33333334f, false);
  const Series lower_third = each(std::plus<>(), bottom, third), upper_third = each(std::minus<>(), top, third);
  const Series body = each(std::minus<>(), close, open);
  const Series rise = PositivePart(body), fall = NegativePart(body);
  const Series usual_body = MovingAverage(each(std::plus<>(), rise, fall), 5);

  const Series a = SignalRuleA(open, close, upper_third, lower_third, third, body);
  const Series b = SignalRuleB(open, close, usual_body, fall, rise);
  const Series signal = SignalRuleC(open, close, b, a, bottom, top);
  const Series d = SignalRuleD(open, close, signal, fall, rise, a, highest_close, lowest, highest, bottom, top);
  const Series e = SignalRuleE(close, top, fall, rise, d, a, AddOneAndHalf(bottom, third), bottom);
  return SignalRuleF(high, low, Highest(high, 6), Highest(high, 5), Highest(high, 4), Highest(high, 3), Lowest(low, 6),
                     Lowest(low, 5), Lowest(low, 4), Lowest(low, 3), e, close);
}

// Two averages weighted by volume, their distance while both are positive, and its band.
Series CalcIDX0610(const Call& c) {
  const Series &close = c.in[0], &volume = c.in[1];
  const int n0 = c.period(0), n1 = c.period(1), n2 = c.period(2);
  const auto weighted = [&](const Series& x, int n) {
    return RatioTimes(MovingSum(Product(x, volume), n), MovingSum(volume, n), false, 1);
  };
  const Series line = TimesDifference(weighted(close, n0), weighted(close, n1), true, 1, false);
  if (c.code == 0x1901D) return line;
  if (c.code == 0x1901E) return weighted(line, n0);
  const Series trend = weighted(line, n2);
  if (c.code == 0x19020) return trend;
  const Series deviation = ScaledStdDev(line, trend, 2, n2);
  if (c.code != 0x19022) return Bound(c.code == 0x1901F, trend, deviation);
  return PositionAbove(Bound(false, trend, deviation), line, deviation);
}

Series CalcIDX0612(const Call& c) {
  const int n = c.period(0);
  return c.code == 0x19023 ? LagSeries(c.in[0], n - 1) : c.code == 0x19024 ? Highest(c.in[0], n) : Lowest(c.in[0], n);
}

Series CalcIDX0613(const Call& c) {
  const Series &high = c.in[0], &low = c.in[1], &close = c.in[2], &volume = c.in[3];
  const Series before = LagSeries(close, 1);
  const Series range = each(std::minus<>(), MaxOfSeries({high, before}), MinOfSeries({low, before}));
  const Series score = ScoreStep(RatioTimes(range, volume, false, 1), TrendScore(high, low, close));
  const Series line = MovingSum(score, c.period(0));
  if (c.code == 0x19026) return line;
  const Series mean = MovingAverage(line, c.period(1));
  if (c.code == 0x19028) return mean;
  const Series deviation = ScaledStdDev(line, mean, 2, c.period(1));
  if (c.code != 0x19030) return Bound(c.code == 0x19027, mean, deviation);
  return PositionAbove(Bound(false, mean, deviation), line, deviation);
}

Series CalcTypicalPriceVolume(const Call& c) {
  const int n = c.period(0);
  return FivePartAverageTimes(Highest(c.in[1], n), Lowest(c.in[2], n), MovingSum(c.in[4], n), c.in[3], c.in[0]);
}

Series CalcIDX0618(const Call& c) {
  const Series &close = c.in[0], &value = c.in[1], &volume = c.in[2];
  const int n0 = c.period(0), n1 = c.period(1), n2 = c.period(2);
  const auto spread = [](const Series& fast, const Series& slow) {
    return each([](double f, double s) { return s == 0 ? 0 : (f - s) / s * 1000; }, fast, slow);
  };
  return WithSettling(
      close, [&] { return spread(Smooth(close, n1, 1), Smooth(close, n2, 1)); },
      [&] {
        const Series volumes = MovingSum(volume, n0);
        return spread(SmoothedRatio(value, volumes, n1), SmoothedRatio(value, volumes, n2));
      });
}

Series CalcIDX0620Trend(const Call& c) {
  const Series &close = c.in[0], &value = c.in[1], &volume = c.in[2];
  const int n0 = c.period(0), n1 = c.period(1), n2 = c.period(2);
  return WithSettling(
      close, [&] { return Smooth(Smooth(close, n1, 1), n2, 1); },
      [&] {
        const Series price = SmoothedRatio(value, MovingSum(volume, n0), n2);
        return each([n2](double sum, double last) { return (sum + last) / n2; }, MovingSum(price, n2 - 1), price);
      });
}

Series CalcIDX0618B(const Call& c) { return TrendCodes(c.in[0], c.in[1]); }
Series CalcIDX0626(const Call& c) { return TrendCodes(c.in[0], c.in[1]); }

Series CalcIDX0619(const Call& c) { return Spread(c.in[0], c.period(0), 1.019f); }
Series CalcIDX0627(const Call& c) { return Spread(c.in[0], c.period(0), 1.382f); }
Series CalcSmoothedSpread(const Call& c) { return Spread(c.in[0], c.period(0), 1); }

Series CalcIDX0619B(const Call& c) { return FallingMark(c.in[0]); }
Series CalcIDX0627B(const Call& c) { return FallingMark(c.in[0]); }

Series CalcIDX0620(const Call& c) { return GoldenLevels(c.in[0], c.in[1]); }

// The colour of a candle: 0 rising, 1 falling, 2 undecided. A strong move of the last input decides, then a price gap,
// then the two lines.
Series CalcIDX0620Extra(const Call& c) {
  const Series &open = c.in[2], &high = c.in[3], &low = c.in[4], &close = c.in[5], &move = c.in[6];
  Series result(open.size(), kNoValue);
  for (std::ptrdiff_t i = 0; i < std::ssize(result); ++i) {
    if (!haveValues({open[i], high[i], low[i], close[i]})) continue;
    if (close[i] != open[i]) result[i] = close[i] < open[i];
    if (!HasValue(move[i])) continue;
    const bool before = i > 0 && HasValue(high[i - 1]) && HasValue(low[i - 1]);
    if (std::fabs(move[i]) > 5)
      result[i] = move[i] < 0;
    else if (before && low[i] > high[i - 1])
      result[i] = 0;
    else if (before && high[i] < low[i - 1])
      result[i] = 1;
    else if (before)
      result[i] = ValueOrFallback(result[i], TrendCode(i, c.in[0], c.in[1]));
  }
  return result;
}

// A regression line carried one bar on, smoothed, and its band.
Series CalcIDX0621(const Call& c) {
  const int n = c.period(0);
  const Series line = LinearCombination(RegressionRev(c.in[0], 1, n), RegressionRev(c.in[0], 0, n), n + 1);
  const Series trend = SmoothRev(line, c.period(1), 1);
  if (c.code == 0x19042) return trend;
  if (c.par.size() < 3) return {};
  return Bound(c.code == 0x19041, trend, ScaledStdDevRev(line, MovingAverageRev(line, n), c.par[2], n));
}

Series CalcIDX0622(const Call& c) {
  const Series correlation = RegressionRev(c.in[0], 2, c.period(0));
  return c.code == 0x19044 ? Square(correlation) : correlation;
}

Series CalcIDX0624(const Call& c) { return Smooth(c.in[0], c.period(0), 1); }

Series CalcIDX0625A(const Call& c) {
  return each([](double a, double b, double d) { return d == 0 ? kNoValue : (a - b) / d * 100 + 50; }, c.in[0], c.in[1],
              c.in[2]);
}

Series CalcIDX0625B(const Call& c) {
  return ScaledStdDevRev(c.in[0], MovingAverageRev(c.in[0], c.period(0)), 3.8f, c.period(0));
}

Series CalcIDX0628(const Call& c) {
  Series result = each([](double x, double y) { return y == 0 ? 0.1 : (x / y - 1) * 10000; }, c.in[0], c.in[1]);
  result[0] = kNoValue;
  return result;
}

}  // namespace TGxIDXCALC
