// One fixed trading system on the day bars: triggers and stop prices, with other rules in lively times than in calm
// ones.
#include <utility>

#include "indicators/series/TGxCALC.h"
#include "security_calc/conditions/cursor.h"

namespace secu_calc {
namespace {

using C = const Call&;

enum Code {
  kPosition = 0x30834,
  kTrailLine = 0x30837,
  kNextStopHigh,
  kNextStopLow,
  kSmoothedAverage,
  kChannelZone,
  kPositionLine = 0x30841
};
enum OwnLine { kDeviation = -kPosition };
enum Side { kShort = -1, kFlat, kLong };

// Without a value when one of them has none.
Num Most(std::initializer_list<Num> values) {
  double most = values.begin()->v;
  for (const Num value : values) most = Known(most + value.v) ? std::max(most, value.v) : kNoValue;
  return most;
}
Num Least(std::initializer_list<Num> values) {
  double least = values.begin()->v;
  for (const Num value : values) least = Known(least + value.v) ? std::min(least, value.v) : kNoValue;
  return least;
}
double Or0(Num x) { return x.known() ? x.v : 0; }

// Whether the closes of ten bars scatter by more than 2 %.
bool IsVolatile(Cursor b) {
  const Series& deviation = b.lines.Kept(kDeviation, {}, [&] {
    return TGxCALC::ScaledStdDev(b.bars().close, TGxCALC::MovingAverage(b.bars().close, 10), 1, 10);
  });
  return b.i >= 9 && b.of(deviation) / b.close() * 100 > 2;
}

bool HasWideRange(Cursor b) { return b.line(kHighestHigh, {3}) / b.line(kLowestLow, {3}) >= 1.05; }

bool BuyTrigger(Cursor b) {
  if (!(b.high() >= b.line(kHighAverage, {2}, 1))) return false;
  if (IsVolatile(b))
    return HasWideRange(b) && b.close() >= b.open() && b.close() >= b.ma(2) &&
           b.line(kLanRsiK, {6, 3}) > b.line(kLanRsiD, {6, 3}) && b.close() >= b.line(kSongtaoOpen, {9}) - 0.3;
  return b.close() >= b.open() * 1.01 && b.close() > b.ma(10) && b.line(kStochasticK) > b.line(kStochasticD) &&
         b.close() >= b.line(kSongtaoOpen, {13}) - 0.3;
}

bool SellTrigger(Cursor b) {
  const Num usual_low = b.line(kLowAverage, {3}, 1);
  if (IsVolatile(b))
    return HasWideRange(b) && b.close() <= b.open() && b.close() <= b.ma(2) && b.low() < usual_low &&
           b.line(kLanRsiK, {6, 3}) < b.line(kLanRsiD, {6, 3}) && b.close() <= b.line(kSongtaoOpen, {9}) + 0.5;
  return b.close() <= b.open() * 0.99 && b.close() < b.ma(10) && b.low() <= usual_low &&
         b.line(kStochasticK) < b.line(kStochasticD) && b.close() <= b.line(kSongtaoOpen, {13}) + 0.3;
}

// value(bar) on the day bars, put on those of the call.
template <class Value>
Series OnDays(C call, Value value) {
  if (auto days = FromDayBars(call)) return *days;
  RuleLines lines(call.evaluation);
  return PerBar(call.window, [&](int i) { return value(Cursor{lines, i}); });
}

Series CalcPositionSignal(C call) {
  Side side = kFlat;
  return OnDays(call, [&](Cursor b) {
    const Side next = side != kLong && BuyTrigger(b) ? kLong : side != kShort && SellTrigger(b) ? kShort : side;
    return std::exchange(side, next) != next ? next : kFlat;
  });
}

// value(bar, the side that the system is on), 0 before its first signal.
template <class Value>
Series BySide(C call, Value value) {
  Side side = kFlat;
  return OnDays(call, [&](Cursor b) {
    if (const Num signal = b.line(kPosition); Differs(signal, 0)) side = signal > 0 ? kLong : kShort;
    const Num result = value(b, side);
    return side == kFlat ? 0 : Or0(result);
  });
}

struct Moves {  // of the close, smoothed over six bars
  double rise = 0, fall = 0;
  void Add(Num change) {
    if (!change.known()) return;
    rise = rise * 5 / 6 + std::max(change.v, 0.0) / 6;
    fall = fall * 5 / 6 + std::max(-change.v, 0.0) / 6;
  }
};

// The close at which the stochastic lines of the RSI would cross. Where that takes an RSI of 100 or more there is none,
// and the close before stands in, which the stop never passes anyway.
Num VolatileLevel(Cursor b, Moves moves) {
  const Num weight = 3 * b.line(kLanRsiD, {6, 3}, 1) - 2 * b.line(kLanRsiK, {6, 3}, 1);
  const auto last_five = {b.rsi(6, 1), b.rsi(6, 2), b.rsi(6, 3), b.rsi(6, 4), b.rsi(6, 5)};
  const Num rsi = weight * Most(last_five) + (100 - weight) * Least(last_five);  // times 100
  if (rsi >= 10000) return b.close(1);
  return b.close(1) - (moves.rise - (10000 / (10000 - rsi) - 1) * moves.fall) * 5;
}

// The close at which K and D would cross.
Num CalmLevel(Cursor b) {
  const Num weight = (3 * b.line(kStochasticD, {}, 1) - 2 * b.line(kStochasticK, {}, 1)) / 100;
  return weight * b.line(kHighestHigh, {9}) + (1 - weight) * b.line(kLowestLow, {9});
}

// The price at which the position would turn.
Series CalcPositionLine(C call) {
  Moves moves;
  return BySide(call, [&](Cursor b, Side side) {
    moves.Add(b.close() - b.close(1));
    const bool lively = IsVolatile(b);
    const Num level = lively ? VolatileLevel(b, moves) : CalmLevel(b),
              forecast = b.line(kSongtaoHigh, {lively ? 9 : 13}, 2);
    const Num recent = lively ? b.close(1) : b.ma(9, 1);
    if (side == kShort) {
      const Num price = Most({forecast - 0.3, level, recent, b.open() * (lively ? 1 : 1.01)});
      return b.high() >= b.high(1) ? price : Most({b.high(1), price});
    }
    const Num price = Least({forecast + 0.3, level, recent, b.open() * (lively ? 1 : 0.99)});
    const Num usual_low = b.line(kLowAverage, {lively ? 2 : 3}, 1);
    return b.low() > usual_low ? Least({usual_low, price}) : price;
  });
}

Num TrailPrice(Cursor b, Side side) {
  const Num low = b.line(kLowAverage, {2});
  if (side == kShort)
    return Least({Most({Least({b.close(), b.open()}) * 1.02, b.ma(4), low}), b.line(kHighAverage, {2}) * 1.02});
  return Most({Least({Most({b.close(), b.open()}) * 0.995, b.line(kHighAverage, {3}), low, b.high()}),
               b.line(kLowestLow, {2}) * 0.995});
}

double CalcNextStopHigh(Cursor b) {
  const Num wanted = Most({Least({b.close(1), b.open(1)}) * 1.02, b.ma(5), b.line(kLowestLow, {2}, 1), b.open()});
  return Or0(Most({Least({wanted, b.line(kHighAverage, {2}, 1) * 1.02}), b.low()}));
}

double CalcNextStopLow(Cursor b) {
  const Num wanted = Least({b.high(1), b.open(), b.line(kHighAverage, {5}), b.line(kLowestLow, {2}, 1),
                            Most({b.close(1), b.open(1)}) * 0.995});
  return Or0(Least({Most({wanted, b.line(kLowAverage, {2}, 1) * 0.995}), b.high()}));
}

Series CalcSmoothedMA(C call) {
  if (auto days = FromDayBars(call)) return *days;
  return TGxCALC::Smooth(call.line(kCloseAverage, {18}), 2, 1.02f);
}

// On the call's own bars: 1 above the channel, 2 and 3 above and below its middle, 4 below it.
Series CalcChannelZone(C call) {
  const Series &top = call.line(kChannelTop, {13, 1}), &bottom = call.line(kChannelBottom, {13, 1}),
               &middle = call.line(kCloseAverage, {13});
  if (top.empty()) return {};
  return PerBar(call.window, [&](int i) {
    const float open = call.bars().open[i], close = call.bars().close[i];
    return open > top[i] && close > top[i]                 ? 1
           : close > At(middle, i)                         ? 2
           : open < At(bottom, i) && close < At(bottom, i) ? 4
           : close < At(middle, i)                         ? 3
                                                           : 0;
  });
}

constexpr Row kRows[] = {
    {kPosition, kPosition, CalcPositionSignal, {}, Needs::kPrice},
    {kPositionLine, kPositionLine, CalcPositionLine, {}, Needs::kPrice},
    {kTrailLine, kTrailLine, [](C c) { return BySide(c, TrailPrice); }, {}, Needs::kPrice},
    {kNextStopHigh, kNextStopHigh, [](C c) { return OnDays(c, CalcNextStopHigh); }},
    {kNextStopLow, kNextStopLow, [](C c) { return OnDays(c, CalcNextStopLow); }},
    {kSmoothedAverage, kSmoothedAverage, CalcSmoothedMA},
    {kChannelZone, kChannelZone, CalcChannelZone},
};

}  // namespace

RowGroup TradingSystemRows() { return {CodeInfo::kIndicator, kRows}; }

}  // namespace secu_calc
