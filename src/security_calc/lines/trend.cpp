// The trend of a security bar by bar: a vote of indicators and the states made of it, the swings between crossings of
// the trend line, and prices of support and pressure.
#include "foundation/market/TGxSTKPRC.h"
#include "security_calc/ToSecuRawData.h"
#include "security_calc/conditions/cursor.h"
#include "security_calc/lines/lines.h"

namespace secu_calc {
namespace {

using C = const Call&;

enum Code {
  kWeeklySide = 0x307D2,
  kVote,
  kDuration,
  kDaysOnSide,
  kZone,
  kBestGain = 0x307D8,
  kTotalGain,
  kWinRate,
  kCrossings,
  kStateChange,
  kSignal,
  kPressure,
  kSupport,
  kOpenGain = 0x307E2
};
enum State { kBull, kBackToBull, kBullToNeutral, kBear, kBackToBear, kBearToNeutral, kNeutralAbove, kNeutralBelow };

int Sign(double x) { return (x > 0) - (x < 0); }

// Every bar of a week has that week's average of 20 weeks.
Series MapWeeklyMA(Evaluation& evaluation) {
  Evaluation& weeks = evaluation.InPeriod(Period::kWeek);
  const Series& average = weeks.Get(kCloseAverage, {20});
  int week = 0;
  return PerBar(evaluation.bars().all(), [&](int i) {
    while (week + 1 < weeks.bars().size() && weeks.bars().date(week) < evaluation.bars().date(i)) ++week;
    return At(average, week);
  });
}

Series CalcWeeklyMASide(C call) {
  const Series average = MapWeeklyMA(call.evaluation);
  return PerBar(call.window, [&](int i) { return Sign(call.bars().close[i] - average[i]); });
}

// Inside the channel: a bounce from the low of four bars or a break of the high of three, and their mirrors.
Series CalcTrendSignal(C call) {
  const Bars& bars = call.bars();
  const Series &high4 = call.line(kHighestHigh, {4}), &high3 = call.line(kHighestHigh, {3});
  const Series &low4 = call.line(kLowestLow, {4}), &low3 = call.line(kLowestLow, {3});
  const Series &top = call.line(kChannelTop), &bottom = call.line(kChannelBottom);
  return PerBar(call.window, [&](int j) {
    const Num close = bars.close[j], before = At(bars.close, j - 1), high = bars.high[j], low = bars.low[j];
    if (!(close > At(bottom, j) && close < At(top, j))) return 0;
    if ((before <= 1.035 * At(low4, j - 1) && close > 1.035 * At(low4, j)) || close > At(high3, j - 1) ||
        (high > At(high3, j - 1) && high + low < 2 * close))
      return 1;
    const bool falls = (before >= 0.965 * At(high4, j - 1) && close < 0.965 * At(high4, j)) ||
                       close < At(low3, j - 1) || (low < At(low3, j - 1) && high + low > 2 * close);
    return falls ? -1 : 0;
  });
}

enum { kScores, kStates };

const TArraysOfSingle& CalcTrendVote(Evaluation& e) {
  return e.Kept(kVote, {}, [&e] {
    const Series &k = e.Get(kStochasticK), &d = e.Get(kStochasticD);
    RuleLines rules(e);
    const Series &top = e.Get(kChannelTop), &bottom = e.Get(kChannelBottom), &signal = e.Get(kSignal),
                 &side = e.Get(kWeeklySide);
    TArraysOfSingle lines(2);
    int state = -1, last_side = -1;  // the latter is never neutral
    for (int i = 0; i < e.bars().size(); ++i) {
      const double close = e.bars().close[i], weekly = At(side, i);
      const Num williams = Cursor{rules, i}.williams(10);
      const int for_bull = (At(k, i) > At(d, i)) + (williams <= 50), for_bear = (At(k, i) < At(d, i)) + (williams > 50);
      const int bulls = for_bull + (close > At(top, i)), bears = for_bear + (close < At(bottom, i));
      lines[kScores].push_back(static_cast<float>(bulls >= 2 ? bulls - 1 : bears >= 2 ? 1 - bears : 0));

      const int before = state;
      if (bulls == 3 || (weekly > 0 && bulls == 2) || for_bull + (At(signal, i) > 0) >= 2)
        state = kBull;
      else if (bears == 3 || (weekly < 0 && bears == 2) || for_bear + (At(signal, i) < 0) >= 2)
        state = kBear;
      else if (weekly > 0 || weekly < 0)
        state = weekly > 0 ? kNeutralAbove : kNeutralBelow;
      int shown = state;
      if (before >= kNeutralAbove && state == last_side) shown = state == kBull ? kBackToBull : kBackToBear;
      if (state >= kNeutralAbove && (before == kBull || before == kBear))
        shown = before == kBull ? kBullToNeutral : kBearToNeutral;
      if (state == kBull || state == kBear) last_side = state;
      lines[kStates].push_back(shown < 0 ? kNoValue : static_cast<float>(shown));
    }
    return lines;
  });
}

// For how many bars a state has lasted; bull and bear last through the neutral bars that follow them.
Series CountTrendState(C call) {
  const Series& states = TrendStates(call.evaluation);
  const int mode = call.n();
  int count = 0;
  return PerBar(call.window, [&](int i) {
    if (!HasValue(states[i])) return 0;
    const int state = ToInteger(states[i]);
    const bool whole_side = mode == kBull || mode == kBear;
    const bool lasts =
        whole_side ? (state >= mode && state <= mode + 2) || (state >= kNeutralAbove && count > 0) : state == mode;
    return count = lasts ? count + 1 : 0;
  });
}

Series CalcTrendStateCode(C call) {
  if (call.evaluation.InPeriod(Period::kWeek).bars().size() < 20) return {};
  const Series& states = TrendStates(call.evaluation);
  return PerBar(call.window, [&](int i) {
    return (states[i] == +kBackToBull || states[i] == +kBackToBear) -
           (states[i] == +kBullToNeutral || states[i] == +kBearToNeutral);
  });
}

// value(bar, side, crossed) for each bar; the side is that of the close against the trend line, 0 before there is one.
template <class Value>
Series AlongTrendLine(Evaluation& evaluation, BarSpan window, Value value) {
  const Series& line = evaluation.Get(kTrendLine);
  if (line.empty()) return {};
  int side = 0;
  return PerBar(window, [&](int i) {
    const int now = Sign(evaluation.bars().close[i] - line[i]);
    const bool crossed = now != 0 && now != side;
    if (crossed) side = now;
    return value(i, side, crossed);
  });
}

Series DaysOnSide(C call) {
  constexpr int kBelow = 30000;
  int days = 0;
  return AlongTrendLine(call.evaluation, call.window, [&](int, int side, bool crossed) {
    days = crossed ? 1 : days + (side != 0);
    return side >= 0 ? days : call.code == kDaysOnSide ? kBelow + days : -days;
  });
}

Series Zone(C call) {
  const Series& average = call.line(kCloseAverage, {100});
  return AlongTrendLine(call.evaluation, call.window, [&](int i, int side, bool) -> double {
    const double above = call.bars().close[i] - At(average, i);
    if (!Known(above)) return kNoValue;
    return side > 0 ? (above > 0 ? 1 : 2) : side == 0 ? (above > 0 ? 3 : 6) : above >= 0 ? 5 : 4;
  });
}

// A position that turns at the open of each bar which crosses the trend line, and one figure of it at each bar.
Series SwingFigures(Evaluation& evaluation, int code, BarSpan window) {
  const Bars& bars = evaluation.bars();
  double entry = 0, best = 0, total = 0, wins = 0, trades = 0;
  return AlongTrendLine(evaluation, window, [&](int i, int side, bool crossed) {
    const auto gain = [&](int position, double price) { return Ratio(position * (price - entry) * 100, entry); };
    if (crossed) {
      if (const double result = gain(-side, bars.open[i]); entry > 0) total += result, wins += result > 0, ++trades;
      entry = bars.open[i];
      best = 0;
    }
    best = std::max(best, gain(side, side > 0 ? bars.high[i] : bars.low[i]));
    return code == kBestGain    ? best
           : code == kTotalGain ? total
           : code == kWinRate   ? Ratio(wins * 100, trades)
                                : gain(side, bars.close[i]);
  });
}

// The figure reached at the last bar, trading from p0 bars before the first, stands at all of them.
Series SwingResult(C call) {
  const int first = std::max(call.window.first - std::max(call.n(), 0), 0);
  const Series figures = SwingFigures(call.evaluation, call.code, {first, call.window.last});
  return figures.empty() ? figures : Series(call.window.size(), figures.back());
}

// The median of three estimates; all prices are negated for the support, which mirrors the pressure.
Series SupportOrPressure(C call) {
  const Bars& bars = call.bars();
  const int sign = call.code == kPressure ? 1 : -1;
  const TGxSTKPRC::Grid grid = call.evaluation.security().identity().grid;
  const Series weekly = MapWeeklyMA(call.evaluation);
  const Series &k = call.line(kStochasticK), &d = call.line(kStochasticD);
  const Series &high9 = call.line(kHighestHigh, {9}), &low9 = call.line(kLowestLow, {9});
  const Series &high20 = call.line(kHighestHigh, {20}), &low20 = call.line(kLowestLow, {20});
  const Series &behind = call.line(sign > 0 ? kLowestLow : kHighestHigh, {4}),
               &ahead = call.line(sign > 0 ? kHighestHigh : kLowestLow, {3});
  const Series &far = call.line(sign > 0 ? kChannelTop : kChannelBottom),
               &near = call.line(sign > 0 ? kChannelBottom : kChannelTop);
  return PerBar(call.window, [&](int j) {
    const auto seen = [&](const Series& line, int back = 0) { return sign * At(line, j - back); };
    const auto bounce = [&](int back) { return seen(behind, back) * (1 + sign * 0.035); };
    const double at_crossing = At(low9, j) + (3 * At(d, j - 1) - 2 * At(k, j - 1)) * (At(high9, j) - At(low9, j)) / 100;
    double of_short_range = kNoValue;
    if (Known(bounce(0) + bounce(1) + seen(ahead, 1) + seen(weekly) + seen(far) + seen(near))) {
      const double start = Num(seen(bars.close, 1)) <= bounce(1) ? bounce(0) : -std::numeric_limits<double>::infinity();
      const double nearest = std::min({start, seen(ahead, 1), (seen(bars.high) + seen(bars.low)) / 2});
      of_short_range = std::min(std::max(nearest, seen(near)), std::max(seen(far), seen(weekly)));
    }
    std::array estimates = {sign * at_crossing, of_short_range, (seen(high20) + seen(low20)) / 2};
    for (double& estimate : estimates) estimate = Known(estimate) ? estimate : 0;
    std::sort(estimates.begin(), estimates.end());
    const Num close = seen(bars.close);
    const Num estimate = estimates[1] >= close ? estimates[1] : estimates[2] >= close ? estimates[2] : 0;
    const Num price = estimate == close ? close : estimate;  // without what the estimate lost on its way
    return price == 0 ? 0 : TGxSTKPRC::RoundToTick(sign, RealPrice(bars, j, sign * price.v), grid) * bars.Factor(j);
  });
}

constexpr Row kRows[] = {
    {kWeeklySide, kWeeklySide, CalcWeeklyMASide},
    {kVote, kVote, [](C c) { return CalcTrendVote(c.evaluation)[kScores]; }},
    {kDuration, kDuration, CountTrendState, {kRequired}},
    {kDaysOnSide, kDaysOnSide, DaysOnSide},
    {kSignedDaysOnSide, kSignedDaysOnSide, DaysOnSide},
    {kZone, kZone, Zone},
    {kBestGain, kWinRate, SwingResult, {250}, Needs::kNothing, Reach::kWindow},
    {kOpenGain, kOpenGain, SwingResult, {250}, Needs::kNothing, Reach::kWindow},
    {kCrossings, kCrossings,
     [](C c) {
       return AlongTrendLine(c.evaluation, c.window, [](int, int side, bool crossed) { return crossed * side; });
     }},
    {kStateChange, kStateChange, CalcTrendStateCode},
    {kSignal, kSignal, CalcTrendSignal},
    {kPressure, kSupport, SupportOrPressure},
};

}  // namespace

const Series& TrendStates(Evaluation& evaluation) { return CalcTrendVote(evaluation)[kStates]; }

Series BestGainsOfSwings(Evaluation& evaluation) {
  return SwingFigures(evaluation, kBestGain, evaluation.bars().all());
}

RowGroup TrendRows() { return {CodeInfo::kIndicator, kRows}; }

}  // namespace secu_calc
