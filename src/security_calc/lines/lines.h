#pragma once
// What conditions, signals and predictions need of the indicators beyond their lines.
#include "security_calc/rows.h"

namespace secu_calc {

// The averages behind the smoothed RSI at a bar.
struct RsiMoves {
  double rise = 0, fall = 0;
  double rsi() const { return rise + fall > 0 ? rise / (rise + fall) * 100 : 50; }
};
std::optional<RsiMoves> RsiMovesAt(const Bars& bars, int n, int last);

// The indicators that compute all their lines at once, on the bars up to `last`: their lines and behind them what the
// next bar would go on from, as TGxIDXCALC.h tells. Empty: too few bars, or no such parameters.
TArraysOfSingle Stochastics(const Bars& bars, int last, int n, int k, int d);
TArraysOfSingle Macd(const Bars& bars, int last, int signal, int fast, int slow);
TArraysOfSingle DirectionalMovement(const Bars& bars, int last, int n);

// For each bar: 1 or -1 when its close makes the first block of the three-line break in a new direction, else 0.
Series ThreeLineBreakTurns(const Bars& bars);

// 0 bull, 3 bear, 6 and 7 neutral above and below the weekly average; on the first bar of a change 1 back to bull, 2
// bull to neutral, 4 back to bear, 5 bear to neutral.
const Series& TrendStates(Evaluation& evaluation);
// In percent: how far the price has gone at best since it last crossed the trend line.
Series BestGainsOfSwings(Evaluation& evaluation);

}  // namespace secu_calc
