// The numbered signals: 1 at every bar where a rule fires. A direction of 0 is up, any other down.
#include "security_calc/conditions/cursor.h"
#include "security_calc/lines/lines.h"

namespace secu_calc {
namespace {

enum OwnLine { kBlockTurns = -0x30048, kRunningGain = -0x30031, kFigureDates = -0x303E8, kFigures };

bool Beyond(Num x, Num threshold, bool down) { return down ? x < threshold : x > threshold; }

// Whether the bar is later than each of the first so many parameters, which are periods.
bool HasHistory(Cursor b, const Par& p, int count) {
  return All(0, count - 1, [&](int k) { return p.n(k) < b.i; });
}

Num Stochastic(Cursor b, const Par& p, int code, int back = 0) {
  return b.line(code, {p.n(0), p.n(1), p.n(2) < 1 ? p.n(1) : p.n(2)}, back);
}
Num MacdLine(Cursor b, const Par& p, int code, int back = 0) { return b.line(code, {p.n(0), p.n(1), p.n(2)}, back); }

// A price of p0 bars back against p4 times a price of p2 bars back.
bool SigBarFieldCompare(Cursor b, const Par& p) {
  const auto price = [&](int field, int back) {
    return back < 0 ? Num() : b.line(field >= 0 && field < 3 ? kOpen + field : kClose, {}, back);
  };
  const Num x = price(p.code() - 0x30014, p.n(0)), y = price(p.n(3), p.n(2)) * p[4];
  const bool results[] = {x > y, x < y, x == y, x >= y, x <= y, Differs(x, y)};
  return p.n(1) >= 0 && p.n(1) < std::ssize(results) && results[p.n(1)];
}

// A line of the day bars is beyond p2 on each of the last p0 days.
bool SigDayStreak(Cursor b, const Par& p) {
  const auto day = b.its_day();
  if (!day) return false;
  const bool down = p.n(1) != 0, second = p.n(3) == 1;
  const auto line = [&]() -> const Series& {
    switch (p.code()) {
      case 0x30022:
        return day->lines.Get(kForeignNet, {});
      case 0x30023:
        return day->lines.Get(kTrustNet, {});
      case 0x30024:
        return day->lines.Get(kDealerNet, {});
      case 0x3002A:
        return day->lines.Get(second ? kShortChange : kMarginChange, {});
      case 0x3002B:
        return day->lines.Get(second ? kShortUsage : kMarginUsage, {});
      case 0x30030:
        return day->lines.Get(second ? kMarginToShort : kShortToMargin, {});
      default:
        return day->lines.Kept(kRunningGain, {}, [&] { return BestGainsOfSwings(day->lines.evaluation()); });
    }
  };
  const Series& values = line();
  const Num threshold = down && p.code() != 0x3002B ? -p[2] : p[2];
  return !values.empty() && All(0, p.n(0) - 1, [&](int k) { return Beyond(day->of(values, k), threshold, down); });
}

bool SigThreshold(Cursor b, const Par& p) {
  const auto plain = [&](Num x) { return Beyond(x, p[1], p.n(0) != 0); };
  const int code = p.code();
  switch (code) {
    case 0x3001E:
      return plain(b.close());
    case 0x3001F:
      return plain(b.volume());
    case 0x30020:
      return plain(b.change());
    case 0x30021:
      return plain(b.reference().known() ? b.change() * 100 / b.reference() : 0);
    case 0x30025:
      return b.its_day() && plain(b.its_day()->line(0x1901B));
    case 0x30026:
      return HasHistory(b, p, 1) && Beyond(b.rsi(p.n(0)), p[2], p.n(1) != 0);
    case 0x30027:
    case 0x30028:
    case 0x30029:
      return HasHistory(b, p, 2) && Beyond(Stochastic(b, p, kStochasticK + code - 0x30027), p[4], p.n(3) != 0);
    case 0x3002C:
      return HasHistory(b, p, 1) && Beyond(b.williams(p.n(0)), p[2], p.n(1) == 0);
    case 0x3002D:
    case 0x3002E:
    case 0x3002F:
      return HasHistory(b, p, 3) &&
             Beyond(MacdLine(b, p, kMacdDifference + code - 0x3002D), p[4] * b.close() / 100, p.n(3) != 0);
    case 0x303FD:
      return plain(b.line(kPriceToEarnings));
    case 0x303FE:
      return plain(b.line(kPriceToNetValue));
    case 0x303FF:
      return plain(b.line(kEpsOfFourQuarters));
  }
  return SigDayStreak(b, p);
}

Num MeanOfAverages(Cursor b, const Par& p, int back) {
  Num sum = 0;
  int count = 0;
  for (int k = 1; k <= 4; ++k) {
    if (p.n(k) >= b.i || p.n(k) < 0) return {};
    if (p.n(k) > 0) sum = sum + b.ma(p.n(k), back), ++count;
  }
  return sum / count;
}

// Two lines at a bar, and which parameter is the direction. They have no values before their periods are full.
struct Pair {
  Num first, second;
  int direction;
};
Pair PairOf(Cursor b, const Par& p, int code, int back) {
  const auto two_periods = [&](int line) {
    return Pair{b.line(line, {p.n(0)}, back), b.line(line, {p.n(1)}, back), 2};
  };
  if (code == 0x30039) return {b.close(back), MeanOfAverages(b, p, back), 0};
  if (!HasHistory(b, p, code >= 0x30037 ? 1 : 2)) return {{}, {}, 0};
  switch (code) {
    case kAveragesCross:
      return two_periods(kCloseAverage);
    case kMacdCross:
      return {MacdLine(b, p, kMacdDifference, back), MacdLine(b, p, kMacdSignal, back), 3};
    case kStochasticsCross:
      return {Stochastic(b, p, kStochasticK, back), Stochastic(b, p, kStochasticD, back), 3};
    case 0x30035:
      return two_periods(kSmoothedRsi);
    case kVolumeAveragesCross:
      return two_periods(kVolumeAverage);
    case 0x30037:
      return {b.line(kPlusDi, {p.n(0)}, back), b.line(kMinusDi, {p.n(0)}, back), 1};
    default:
      return {b.williams(p.n(0), back), p[2], 1};
  }
}

bool SigCross(Cursor b, const Par& p) {
  const Pair now = PairOf(b, p, p.code(), 0), before = PairOf(b, p, p.code(), 1);
  const bool down = p.n(now.direction) != 0;
  return Beyond(now.first, now.second, down) && Beyond(before.second, before.first, down);
}

bool SigSeriesOrder(Cursor b, const Par& p) {
  if (p.is({0x300FB, 0x300FC, 0x300FD})) {
    const Pair pair = PairOf(b, p, p.code() - 200, 0);  // the lines of the crossing with the same last digits
    return (p.code() != 0x300FB || HasHistory(b, p, 3)) && Beyond(pair.first, pair.second, p.n(pair.direction) != 0);
  }
  const bool closes = p.code() == 0x300FA;
  const int direction = closes ? 4 : 3, line = closes ? kCloseAverage : kVolumeAverage;
  int count = 0;
  while (count < direction && p.n(count) >= 1) ++count;
  return HasHistory(b, p, count) && All(1, count - 1, [&](int k) {
           return Beyond(b.line(line, {p.n(k - 1)}), b.line(line, {p.n(k)}), p.n(direction) != 0);
         });
}

bool SigNewExtreme(Cursor b, const Par& p) {
  return HasHistory(b, p, 1) &&
         All(1, p.n(0), [&](int k) { return p.n(1) != 0 ? b.low() <= b.low(k) : b.high() >= b.high(k); });
}

bool SigVolumeBurst(Cursor b, const Par& p) {
  const int n = p.n(0);
  const bool down = p.n(1) != 0;
  if (n < 1 || n >= b.i) return false;
  const auto apart = [&](int k) { return down ? b.volume() <= 0.75 * b.volume(k) : b.volume() >= 1.5 * b.volume(k); };
  return All(1, n, apart) && Beyond(b.volume(), b.vma(n, 1) * (down ? 0.5 : 2), down);
}

bool SigBlockTurn(Cursor b, const Par& p) {
  return Beyond(b.of(b.lines.Kept(kBlockTurns, {}, [&] { return ThreeLineBreakTurns(b.bars()); })), 0, p.n(0) != 0);
}

bool SigTowerTurn(Cursor b, const Par& p) {
  return Beyond(b.line(kTowerDirection), 0, p.n(0) != 0) && Beyond(0, b.line(kTowerDirection, {}, 1), p.n(0) != 0);
}

// A part of the candle, in percent of its close or of the edge of a gap, is more (p3 0) or less than p2.
bool HasShape(Cursor b, const Par& p) {
  enum { kWhite, kBlack, kCross, kUpperShadow, kLowerShadow, kBody, kGapUp, kGapDown };
  const auto passes = [&](Num top, Num bottom, Num base) {
    return base > 0 && Beyond(top, bottom + base * p[2] / 100, p.n(3) != 0);
  };
  const Num close = b.close(), top = std::max(b.open().v, close.v), bottom = std::min(b.open().v, close.v);
  switch (p.n(0)) {
    case kWhite:
      return b.white() && passes(top, bottom, close);
    case kBlack:
      return b.black() && passes(top, bottom, close);
    case kCross:
      return close == b.open() && passes(b.high(), close, close) && passes(close, b.low(), close);
    case kUpperShadow:
      return passes(b.high(), top, close);
    case kLowerShadow:
      return passes(bottom, b.low(), close);
    case kBody:
      return passes(top, bottom, close);
    case kGapUp:
      return b.low() >= b.high(1) && passes(b.low(), b.high(1), b.high(1));
    case kGapDown:
      return b.low(1) >= b.high() && passes(b.low(1), b.high(), b.low(1));
  }
  return false;
}
bool SigShapeRun(Cursor b, const Par& p) {
  return p.n(1) >= 1 && All(0, p.n(1) - 1, [&](int k) { return HasShape(b.before(k), p); });
}
bool SigShapeBack(Cursor b, const Par& p) { return p.n(1) >= 0 && HasShape(b.before(p.n(1)), p); }

// Kinds 0 and 3: within three days of crossing the trend line upwards, downwards; 6 and 7: on that side; the others:
// the day of that change of the trend state.
bool SigTrendState(Cursor b, const Par& p) {
  const auto day = b.its_day();
  const int kind = p.n(0);
  if (!day || kind < 0 || kind > 7) return false;
  if (kind % 3 != 0 && kind < 6) return day->of(TrendStates(day->lines.evaluation())) == kind;
  const Num days = day->line(kSignedDaysOnSide) * (kind == 0 || kind == 6 ? 1 : -1);
  return days > 0 && (kind >= 6 || days <= 3);
}

bool SigAverageTurn(Cursor b, const Par& p) {
  const auto average = [&](int back) {
    return b.line(p.code() == 0x301C2 ? kCloseAverage : kVolumeAverage, {p.n(0)}, back);
  };
  return Beyond(average(0), average(1), p.n(1) != 0) && Beyond(average(2), average(1), p.n(1) != 0);
}

// The close has come to within p1 percent of its average of p0 bars: from above, or (`down`) from below.
bool Touches(Cursor b, const Par& p, bool down) {
  const int n = p.n(0);
  const Num factor = down ? Down(p[1]) : Up(p[1]);
  return n < b.i && Beyond(b.close(), b.ma(n), down) && Beyond(b.ma(n) * factor, b.close(), down) &&
         Beyond(b.close(1), b.ma(n, 1) * factor, down);
}
bool SigAverageTouch(Cursor b, const Par& p) { return Touches(b, p, p.code() == 0x302EE); }
bool SigAverageBounce(Cursor b, const Par& p) {
  const bool down = p.code() == 0x302BC;
  return Beyond(b.rise(), 0, down) && Beyond(b.close(), b.open(), down) && Touches(b.before(), p, down);
}

// A body of p2 to p3 percent leaves a band of p0 bars and p1 percent.
bool SigBandBreakout(Cursor b, const Par& p) {
  const bool down = p.code() == 0x30321;
  const Num top = down ? b.open() : b.close(), bottom = down ? b.close() : b.open();
  return Within(top, bottom + b.reference() * p[2] / 100, bottom + b.reference() * p[3] / 100) &&
         (down ? b.below_lows(b.close(), p.n(0)) : b.above_highs(b.close(), p.n(0))) &&
         IsWithinBand(b.before(), p[1], p[1], p.n(0), b.close(1));
}

// A cross after p0 bars that each moved by p1 percent or more.
bool SigDojiAfterRun(Cursor b, const Par& p) {
  const bool down = p.code() == 0x30323;
  const auto moved = [&](int k, Num percent) {
    return down ? b.close(k) <= b.close(k + 1) * Down(percent) : b.close(k) >= b.close(k + 1) * Up(percent);
  };
  return b.i >= p.n(0) + 2 && b.open() == b.close() && b.close() < b.high() && b.close() > b.low() && moved(0, 0) &&
         All(1, p.n(0), [&](int k) { return moved(k, p[1]); });
}

// Two or three averages lie within (p3 1) or beyond p4 percent of each other.
bool SigAverageSpread(Cursor b, const Par& p) {
  Num averages[3];
  int count = 0;
  for (int k = 0; k < 3; ++k)
    if (p.n(k) != 0 &&
        !((averages[count++] = b.line(p.code() == 0x30352 ? kCloseAverage : kVolumeAverage, {p.n(k)})) > 0))
      return false;
  double widest = 0;
  for (int first = 0; first < count; ++first)
    for (int second = first + 1; second < count; ++second)
      widest = std::max(widest, std::fabs(averages[second].v / averages[first].v - 1));
  return count >= 2 && HasHistory(b, p, 3) && Beyond(widest, p[4] / 100, p.n(3) == 1);
}

// The last p0 entries of a company's figure up to the bar are above p2, or (p1 1) below.
bool SigFundamentalStreak(Cursor b, const Par& p) {
  constexpr int kFirst = 0x303E8, kLastGrowth = 0x303ED, kYearsPriceToEarnings = 0x303FC;
  constexpr int kFigureCodes[] = {0x15004, 0x15006, 0x1301E, 0x1301F, 0x13020, 0x13021, 0x13022,
                                  0x13025, 0x13026, 0x13023, 0x13024, 0x14021, 0x14022, 0x14023,
                                  0x14024, 0x14025, 0x14020, 0x17007, 0x17008, 0x17009, 0x13027};
  const auto list = [&] { return FundListOf(b.lines.evaluation(), kFigureCodes[p.code() - kFirst]); };
  const Series& values = b.lines.Kept(kFigures, {p.values[6]}, [&] { return list().values; });
  const Series& dates = b.lines.Kept(kFigureDates, {p.values[6]}, [&] {
    const auto words = list().dates;
    return Series(words.begin(), words.end());
  });
  int newest = static_cast<int>(dates.size()) - 1;
  while (newest >= 0 && dates[newest] > b.bars().date(b.i)) --newest;
  const bool down = p.n(1) == 1;
  return newest >= 0 && All(0, p.n(0) - 1, [&](int k) {
           const Num value = At(values, newest - k);
           return Beyond(value, down && p.code() <= kLastGrowth ? -p[2] : p[2], down) &&
                  (p.code() != kYearsPriceToEarnings || value > 0);
         });
}

struct Signal {
  int first, last;
  Rule* rule;
};
constexpr Signal kSignals[] = {
    {0x30014, 0x30017, SigBarFieldCompare},
    {0x3001E, 0x30031, SigThreshold},
    {kAveragesCross, 0x30039, SigCross},
    {0x30046, 0x30046, SigNewExtreme},
    {0x30047, 0x30047, SigVolumeBurst},
    {0x30048, 0x30048, SigBlockTurn},
    {0x30049, 0x30049, SigTowerTurn},
    {0x30082, 0x30082, SigShapeRun},
    {0x30083, 0x30083, SigShapeBack},
    {0x300C8, 0x300C8, SigTrendState},
    {0x300FA, 0x300FE, SigSeriesOrder},
    {0x301C2, 0x301C3, SigAverageTurn},
    {0x30258, 0x30258, SigAverageBounce},
    {0x3028A, 0x3028A, SigAverageTouch},
    {0x302BC, 0x302BC, SigAverageBounce},
    {0x302EE, 0x302EE, SigAverageTouch},
    {0x30320, 0x30321, SigBandBreakout},
    {0x30322, 0x30323, SigDojiAfterRun},
    {0x30352, 0x30353, SigAverageSpread},
    {0x303E8, 0x303FC, SigFundamentalStreak},
    {0x303FD, 0x303FF, SigThreshold},
    {0x30400, 0x307D0, [](Cursor, const Par&) { return false; }},  // kept free for more figures
};

Rule* RuleOf(int code) {
  return std::find_if(std::begin(kSignals), std::end(kSignals),
                      [code](const Signal& signal) { return code <= signal.last; })
      ->rule;
}

Series SignalLine(const Call& call) {
  Par par(call.par);
  par.values[6] = static_cast<float>(call.code);
  return RunRule(call, RuleOf(call.code), par);
}

constexpr auto kRows = [] {
  std::array<Row, std::size(kSignals)> rows{};
  for (std::size_t i = 0; i < rows.size(); ++i)
    rows[i] = {kSignals[i].first, kSignals[i].last, SignalLine, {0, 0, 0, 0, 0, 0}, Needs::kNothing, Reach::kWindow};
  return rows;
}();

}  // namespace

bool CalcNumberedSignal(Cursor b, const Par& p) { return RuleOf(p.code())(b, p); }

RowGroup SignalRows() { return {CodeInfo::kSignal, kRows}; }

}  // namespace secu_calc
