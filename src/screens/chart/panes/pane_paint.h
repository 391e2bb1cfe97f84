#pragma once
// Drawing a pane whose numbers and range are known, and what stands beside it.
#include "application/requests.h"
#include "screens/chart/panes/chart_cells.h"
#include "screens/chart/panes/pane_range.h"

class ToPict;

struct PaintOptions {
  bool grid = true, averages = true;
};

void SetWorld(ToPict& pane, const TrDispInfo& record, bool log);  // that of the record
// Date separators, grid, alert lines, main chart, lines and marks.
void PaintPane(ToPict& pane, const TrDispInfo& record, const RangeInput& in, const PaintOptions& options);
void PlotLines(ToPict& pane, const TrDispInfo& record, const RangeInput& in, const PaintOptions& options);

// Sizes are in cells.
int CaptionHeight(const ToPict& pane, float size);  // in pixels
void DrawPaneCaption(ToPict& pane, float size, int period, const ChartCell& name, bool adjusted);
void DrawRefusal(ToPict& pane, std::string_view text, float size);
void DrawPqlChart(ToPict& pane, const PriceVolume& traded, const std::string& caption, float size);
// The grid values at their heights in the chart, and at the bottom the cursor's price, unless that is kNoValue.
void DrawScaleLabels(ToPict& scale, const ToPict& chart, const TrDispInfo& record, bool log, float cursor_price);
