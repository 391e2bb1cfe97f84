#pragma once
// How much stretches of a security's lines are like a sample, and what followed such stretches.
#include "foundation/market/TGxSTKPRC.h"
#include "indicators/formulas/TGxSOC.h"
#include "security_calc/rows.h"

namespace secu_calc {

bool IsLikenessCode(int code);
int LikenessKind(int code);  // a TGxLIKE::Kind

// The score, 0 to 100, of each stretch of the sample's length in lines of one length: so many fewer than they have
// values, oldest first. A gap takes the value behind it.
Series CalcLikenessScan(const TrKalcPar& sample, TArraysOfSingle lines);

// What the close did so many bars after each bar whose signal is not 0; the signals end at the newest bar. Lines: the
// number of signals followed by the other three for each horizon; how often it fell, rose, and its mean change, in
// percent.
TArraysOfSingle CALC_UpR_DnR(const Bars& bars, const Series& signals, std::span<const float> horizons);

// The newest `history` bars up to `last` and `ahead` coming ones, made of those that followed the most similar twenty
// closes. Seven values for each: date-time (0 for coming ones), open, high, low, close, change, volume.
Series Likeness_Predict_K(const Bars& bars, int last, int ahead, int history, TGxSTKPRC::Grid grid);

}  // namespace secu_calc
