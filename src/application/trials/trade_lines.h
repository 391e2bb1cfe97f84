#pragma once
// The trades and figures of a back-test as the lines of its report.
#include <vector>

#include "application/trials/return_trial.h"

class TrialBars;

enum class TradeLines { Plain, WithNextBar };  // the second also tells the bar after each signal

// The heading, a line for each trade, an empty one, and the figures. `dates` are those of the run, newest first.
TArrayOfString ReportLines(const std::vector<Trade>& trades, const TrialFigures& figures, const TrialBars& bars,
                           const TArrayOfSingle& dates, TradeLines style);
