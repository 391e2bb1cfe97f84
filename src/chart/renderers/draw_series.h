#pragma once
// The renderers of bar charts. All series are newest first, element 0 is the bar at `bars.start`; a missing value draws
// nothing.
#include <array>
#include <span>

#include "chart/renderers/bar_window.h"
#include "foundation/Series.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Types.h"

class ToPict;

namespace TGxDRAW {

using ThreeColors = std::array<ui::Color, 3>;  // rising, falling, unchanged

// ---- Prices

struct CandleStyle {
  ui::Color rising = ui::kRed, falling = ui::kAqua, unchanged = ui::kLime, wick = ui::kWhite;
  bool hollow_rising = false, hollow_falling = false;
  bool log_scale = false;
};
// With `own_colors` (as long as the series) each body takes its own.
void DrawSeriesK(ToPict& pane, const BarWindow& bars, const CandleStyle& style, const TArrayOfSingle& open,
                 const TArrayOfSingle& high, const TArrayOfSingle& low, const TArrayOfSingle& close,
                 std::span<const ui::Color> own_colors = {});

struct OhlcStyle {
  ui::Color range, close;
};
void DrawSeriesOHLC(ToPict& pane, const BarWindow& bars, const OhlcStyle& style, const TArrayOfSingle& high,
                    const TArrayOfSingle& low, const TArrayOfSingle& close);

struct TwoColourStyle {
  ui::Color a, b;
  bool hollow_a = false, hollow_b = false;
};
void DrawSeriesTwoColourBars(ToPict& pane, const BarWindow& bars, const TwoColourStyle& style, const TArrayOfSingle& a,
                             const TArrayOfSingle& b);

struct RibbonStyle {
  ui::Color line_a, line_b;
  ui::Color a_above, b_above;  // between the lines
};
void DrawSeriesRibbon(ToPict& pane, const BarWindow& bars, const RibbonStyle& style, const TArrayOfSingle& a,
                      const TArrayOfSingle& b);

void DrawVolumeBars(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& open, const TArrayOfSingle& close,
                    const TArrayOfSingle& volume, ui::Color color);

// ---- Indicators

struct ColumnStyle {
  ThreeColors colors;  // above, below and equal to the base
  float base = 0;
  int width = 0;
  bool hollow = false, log_scale = false;
};
void DrawSeriesColumns(ToPict& pane, const BarWindow& bars, const ColumnStyle& style, const TArrayOfSingle& series,
                       std::span<const ui::Color> own_colors = {});

struct DotStyle {
  ThreeColors colors;
  int size = 0;
  bool hollow = false, log_scale = false;
};
void DrawSeriesDots(ToPict& pane, const BarWindow& bars, const DotStyle& style, const TArrayOfSingle& series);

struct LineStyle {
  ThreeColors colors;
  int width = 1;
  bool log_scale = false;
};
void DrawSeriesLine(ToPict& pane, const BarWindow& bars, const LineStyle& style, const TrDispInfo& record,
                    const TArrayOfSingle& series);

// ---- Special charts

void DrawTowerLine(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& close, const TArrayOfSingle& upper,
                   const TArrayOfSingle& lower, const TArrayOfSingle& reference);
void DrawThreeLineBreak(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& direction,
                        const TArrayOfSingle& upper, const TArrayOfSingle& lower);
void DrawPointFigure(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& high, const TArrayOfSingle& low,
                     const TArrayOfSingle& direction);
void DrawClockChart(ToPict& pane, int start, int count, const TArrayOfSingle& x, const TArrayOfSingle& y);
void DrawDoubleStar(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale,
                    const TArrayOfSingle& p, const TArrayOfSingle& q, const TArrayOfSingle& kind,
                    std::span<const TArrayOfSingle> levels);

}  // namespace TGxDRAW
