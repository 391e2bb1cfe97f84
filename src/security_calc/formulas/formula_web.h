#pragma once
// Stored formulas: a few terms, and one of the ready-made ways to judge them bar by bar.
#include "security_calc/CalcRequest.h"
#include "security_calc/Evaluation.h"

namespace FormulaWeb {
enum Code {
  kCross = 0x301F4,
  kTurn,
  kOrder,
  kSpread,
  kNewExtreme,
  kProducts,
  kSums,
  kRise,
  kValue,
  kFirstOfTicks = 0x30226,  // five judgements of today's trades
  kLastOfTicks = 0x3022A,
  kOneTerm = 0x30257,
};
}

// 0 above, 1 below, 2 equal, 3 at least, 4 at most, else other than: how y stands to x, within 0.00001.
bool CompareWithTolerance(int type, double x, double y);

// 1 or 0 for each bar of the window (kValue and kOneTerm: the term's values), on the evaluation's own period; empty: a
// term has no answer. The judgements of ticks answer one value.
TArrayOfSingle DO_CALC_faVORWEB_DSDE_500(Evaluation& evaluation, int code, const TrStkDataObjParInfo& stored,
                                         BarSpan window);

// The same for a request with its buffer, in the stored formula's period: when that is another, at the bar that the
// trading day has reached there, which must have traded.
TArrayOfSingle CalcValue_faVORWEB_500(Evaluation& evaluation, const CalcRequest& request);
