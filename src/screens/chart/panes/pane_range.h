#pragma once
// Which values a pane's height stands for. The results go into the record's own fields, where renderers and drawings
// look for them.
#include "chart/renderers/bar_window.h"
#include "foundation/market/TGxSTKPRC.h"
#include "screens/chart/series/PaneLook.h"

struct RangeInput {
  const PaneSlots& slots;
  const PaneLook& look;
  BarWindow bars;
  int height = 0, rows = 0;  // of the pane, in pixels and in cells
  bool log = false;          // the user wants prices on a logarithmic scale
  int scale_step = 0;        // each adds a thirtieth of the range at both ends of a price chart
  TGxSTKPRC::Grid grid{};    // of the security's prices
};

struct ValueRange {
  float high, low;
  bool operator==(const ValueRange&) const = default;
};

// Value range, world, extremes of the main chart, and grid values.
void CalcPaneRange(TrDispInfo& record, const RangeInput& in);
void CalcMainChartRange(TrDispInfo& record, const RangeInput& in);  // the same, as if there were no lines
ValueRange OwnScaleOfLine(const TrDispInfo& record, const RangeInput& in, int item);

// Of some slots, from element `from` to `to`. None: there is no value.
std::optional<ValueRange> RangeOfSlots(const PaneSlots& slots, std::span<const int> which, int from, int to,
                                       bool with_zeros = true);
