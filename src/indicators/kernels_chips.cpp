// Kernels of the daily statistics of who buys and sells. Their series are newest first, so each walks from the oldest
// bar, the last one, towards the first.
#include <cmath>

#include "indicators/TGxCALC.h"
#include "indicators/kernels.h"
#include "indicators/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

// What the open credit positions cost on average: the balance of the day before keeps its cost, and what was added
// enters at the price of the day.
TArrayOfSingle CalcMarginCost(const Call& c) {
  const TArrayOfSingle &balance = c.in[0], &added = c.in[1], &price = c.in[2];
  TArrayOfSingle result(balance.size(), kNoValue);
  double cost = 0;
  for (std::size_t i = balance.size(); i-- > 0;) {
    if (!HasValue(balance[i]) || !HasValue(added[i]) || !HasValue(price[i]) || balance[i] < 1) continue;
    if (cost == 0) cost = price[i];
    const double kept = static_cast<double>(balance[i]) - added[i];
    if (kept > 0) cost = (cost * kept + static_cast<double>(added[i]) * price[i]) / balance[i];
    result[i] = static_cast<float>(cost);
  }
  return result;
}

// The falling part of all that moved, in percent, smoothed over n bars; a bar without a value repeats the last result.
TArrayOfSingle CalcPopularity(const Call& c) {
  const TArrayOfSingle& x = c.in[0];
  const int n = c.period(0);
  if (n < 1) return {};
  TArrayOfSingle result(x.size(), kNoValue);
  double up = 0, total = 0;
  for (int i = LastValidIndex(x); i >= 0; --i) {
    if (HasValue(x[i])) {
      up = (up * (n - 1) + std::max(x[i], 0.0f)) / n;
      total = (total * (n - 1) + std::fabs(x[i])) / n;
    }
    result[i] = total > 0 ? static_cast<float>((1 - up / total) * 100) : 50;
  }
  return result;
}

namespace {

// The average cost of what the main force traded on one side, every day weighing a tenth less than the next. A day on
// which that side outweighs the other counts at the upper half of its range, else at the lower half.
TArrayOfSingle MainForceCost(const Call& c, const TArrayOfSingle& side, const TArrayOfSingle& other) {
  const TArrayOfSingle &middle = c.in[0], &high = c.in[1], &low = c.in[2];
  TArrayOfSingle result(middle.size(), kNoValue);
  double cost = 0, weight = 0;
  for (std::size_t i = middle.size(); i-- > 0;) {
    if (!HasValue(middle[i]) || !HasValue(high[i]) || !HasValue(low[i]) || !HasValue(side[i]) || !HasValue(other[i]))
      continue;
    const double end = side[i] > other[i] ? high[i] : side[i] < other[i] ? low[i] : middle[i];
    weight *= 0.9;
    if (side[i] > 1) cost = (weight * cost + (middle[i] + end) / 2 * side[i]) / (weight + side[i]);
    weight += std::max(side[i], 0.0f);
    result[i] = static_cast<float>(cost);
  }
  return result;
}

}  // namespace

TArrayOfSingle CalcMainForceLongCost(const Call& c) { return MainForceCost(c, c.in[3], c.in[4]); }
TArrayOfSingle CalcMainForceShortCost(const Call& c) { return MainForceCost(c, c.in[4], c.in[3]); }

TArrayOfSingle CalcHolding(const Call& c) {
  TArrayOfSingle result(c.in[0].size());
  double sum = 0;
  for (std::size_t i = result.size(); i-- > 0;) {
    if (HasValue(c.in[0][i])) sum += c.in[0][i];
    result[i] = static_cast<float>(sum);
  }
  return result;
}

}  // namespace TGxIDXCALC
