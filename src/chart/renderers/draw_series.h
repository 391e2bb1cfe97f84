#pragma once
// The renderers of bar charts. All series are newest first, element 0 is the bar at `bars.start`; a missing value draws
// nothing. Colour tables and flags are those of the chart style.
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

// Colours: wick, unchanged, rising, falling. The text of a style gives them as rising, falling, unchanged, wick: the
// caller puts them in order. With color_index (as long as the series) each bar takes its own.
void DrawSeriesK(ToPict& pane, const BarWindow& bars, bool log_scale, const TArrayOfSingle& open,
                 const TArrayOfSingle& high, const TArrayOfSingle& low, const TArrayOfSingle& close,
                 std::span<const ui::Color> colors, bool hollow_up, bool hollow_down, const Bytes& color_index = {});
void DrawSeriesOHLC(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& high, const TArrayOfSingle& low,
                    const TArrayOfSingle& close, ui::Color range_color, ui::Color close_color);
void DrawSeriesTwoColourBars(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& a, const TArrayOfSingle& b,
                             ui::Color color_a, ui::Color color_b, bool hollow_a, bool hollow_b);
// Colours: line a, line b, between them where a is above, where b is.
void DrawSeriesRibbon(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& a, const TArrayOfSingle& b,
                      const std::array<ui::Color, 4>& colors);
void DrawVolumeBars(ToPict& pane, const BarWindow& bars, const TArrayOfSingle& open, const TArrayOfSingle& close,
                    const TArrayOfSingle& volume, ui::Color color);

// ---- Indicators

// Colours: above, below and equal to the base.
void DrawSeriesColumns(ToPict& pane, const BarWindow& bars, std::span<const ui::Color> colors, float base,
                       int body_width, bool hollow, bool log_scale, const TArrayOfSingle& series,
                       const Bytes& color_index = {});
void DrawSeriesDots(ToPict& pane, const BarWindow& bars, bool log_scale, bool hollow, int size,
                    const ThreeColors& colors, const TArrayOfSingle& series);
void DrawSeriesLine(ToPict& pane, const BarWindow& bars, bool log_scale, int width, const ThreeColors& colors,
                    const TrDispInfo& record, const TArrayOfSingle& series);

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
