// Kernels of the daily statistics of who buys and sells. Their series are newest first, so each walks from the oldest
// bar, the last one, towards the first.
#include <cmath>

#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

// What the open credit positions cost on average: the balance of the day before keeps its cost, and what was added
// enters at the price of the day.
Series CalcMarginCost(const Call& c) {
  const Series &balance = c.in[0], &added = c.in[1], &price = c.in[2];
  Series result(balance.size(), kNoValue);
  double cost = 0;
  for (std::size_t i = balance.size(); i-- > 0;) {
    if (!haveValues({balance[i], added[i], price[i]}) || balance[i] < 1) continue;
    if (cost == 0) cost = price[i];
    const double kept = static_cast<double>(balance[i]) - added[i];
    if (kept > 0) cost = (cost * kept + static_cast<double>(added[i]) * price[i]) / balance[i];
    result[i] = static_cast<float>(cost);
  }
  return result;
}

Series CalcPopularity(const Call& c) { return ReverseSeries(FallShare(ReverseSeries(c.in[0]), c.period(0))); }

namespace {

// The average cost of what the main force traded on one side, every day weighing a tenth less than the next. A day on
// which that side outweighs the other counts at the upper half of its range, else at the lower half.
Series MainForceCost(const Call& c, const Series& side, const Series& other) {
  const Series &middle = c.in[0], &high = c.in[1], &low = c.in[2];
  Series result(middle.size(), kNoValue);
  double cost = 0, weight = 0;
  for (std::size_t i = middle.size(); i-- > 0;) {
    if (!haveValues({middle[i], high[i], low[i], side[i], other[i]})) continue;
    const double end = side[i] > other[i] ? high[i] : side[i] < other[i] ? low[i] : middle[i];
    weight *= 0.9;
    if (side[i] > 1) cost = (weight * cost + (middle[i] + end) / 2 * side[i]) / (weight + side[i]);
    weight += std::max(side[i], 0.0f);
    result[i] = static_cast<float>(cost);
  }
  return result;
}

}  // namespace

Series CalcMainForceLongCost(const Call& c) { return MainForceCost(c, c.in[3], c.in[4]); }
Series CalcMainForceShortCost(const Call& c) { return MainForceCost(c, c.in[4], c.in[3]); }

Series CalcHolding(const Call& c) {
  Series result(c.in[0].size());
  double sum = 0;
  for (std::size_t i = result.size(); i-- > 0;) {
    if (HasValue(c.in[0][i])) sum += c.in[0][i];
    result[i] = static_cast<float>(sum);
  }
  return result;
}

}  // namespace TGxIDXCALC
