#pragma once
// The price that the next bar would need for an indicator to reach a state. Where the last parameter is a direction, 0
// (or the even number of the condition) asks about a change upwards and 1 (the odd one) downwards.
#include "security_calc/ToSecuRawData.h"

class Evaluation;

namespace TsoSRD_CalcPredictPrice {

enum Code {
  kAveragesMeet = 258,        // two periods, direction
  kAveragesInOrder = -258,    // ascending periods, direction
  kVolumesInOrder = 259,      // the same; the "price" is the second average's volume
  kRsiLevel = 513,            // period, level
  kRsisMeet = 1 << 20 | 513,  // two periods, not 0: the first is above now
  kStochasticsMeet = 527,     // period, smoothing, the next high and low, direction
  kMacdMeetsSignal = 531,     // fast, slow, signal period, direction
  kWilliamsLevel = 532,       // period, the next high and low, level, direction
  kMomentumLevel = 539,       // period, percent
  kPivotLevel = 555,          // 0 to 4: AH, NH, CDP, NL, AL
  kChannelEdge = 567,         // period, width: above 0 the upper edge
  kDirectionsMeet = 574,      // period, the next high and low, direction
};

// From the bars up to `index`. Not pending and 0: no such code, too few bars or parameters, or no such price.
ToSecuRawData::Prediction CalcPredictPrice(Evaluation& evaluation, int code, std::span<const float> parameters,
                                           int index);

}  // namespace TsoSRD_CalcPredictPrice
