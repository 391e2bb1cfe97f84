#pragma once
// The day of an index as a chart. Prices are drawn as changes against the reference, so that a second index can lie
// over it.
#include <string>

#include "foundation/Series.h"

class ToPict;

struct IndexSpot {
  float first = 0, last = 272;  // the world's x
  float margin = 1.0f / 35;     // of the range, above and below
  float reference = 0;          // 0: the first price
  float low = 0, high = 0;      // of the day; 0: those of the series
  TArrayOfSingle main = {};
  // What is given of the following is drawn.
  TArrayOfSingle highs = {}, lows = {};
  TArrayOfSingle volumes = {};  // in the lower third
  TArrayOfSingle second = {};   // yellow, against its own reference
  float second_reference = 0;
  TArrayOfSingle third = {};   // green
  TArrayOfSingle levels = {};  // prices that get a dotted line
  bool grid = false, bars_by_move = false, turning_points = false;
};
// Nothing when the id is no index. Afterwards the pane's world is first..last by prices.
void DrawIndicesSpot(ToPict& pane, const std::string& index_id, const IndexSpot& spot);

struct ChangeRange {
  float lowest = 999999, highest = 0;
};
// Gaps and zeros get no value. A reference of 0 becomes the first price; the range is widened.
TArrayOfSingle ChangeRatioSeries(const TArrayOfSingle& prices, float& reference, ChangeRange& range);
