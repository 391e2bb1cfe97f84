#pragma once
// What stands beside the bars: signal marks, price tags, labels of highs and lows, date separators; and the sample
// drawings of patterns. `pane_data` is the chart's table of series, 32 for each pane.
#include <span>
#include <string>
#include <utility>

#include "chart/bar_window.h"
#include "foundation/Series.h"
#include "foundation/StringList.h"
#include "indicators/TrDispInfo.h"
#include "toolkit/Types.h"

class ToPict;

namespace TGxDRAW {

// Kinds come in pairs: the even one stands below the point, the odd one above it. 0 arrow to the right, 2 arrow, 4
// circle, 6 cross, 8 square, 10 triangle.
void DrawMark(ToPict& pane, int x, int y, int size, ui::Color color, int kind);
void DrawSignalMarks(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, const StringList& style,
                     bool log_scale, int signal, int high, int low, std::span<const TArrayOfSingle> pane_data);
void DrawMarks(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, std::pair<int, int> kinds,
               const StringList& style, bool log_scale, int signal, int high, int low,
               std::span<const TArrayOfSingle> pane_data);
void DrawMarksLabelled(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale, int value,
                       int signal, std::span<const TArrayOfSingle> pane_data);

void DrawPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale, int v_align,
                  ui::Color color, int offset, float value, float position);
void DrawLastPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale);
void DrawRefPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale);

bool IsSwingHigh(const TArrayOfSingle& series, int i, int n);  // the newest of equal ones
bool IsSwingLow(const TArrayOfSingle& series, int i, int n);
void DrawHighLowLabels(ToPict& pane, const TArrayOfSingle& highs, const TArrayOfSingle& lows, bool enabled, bool bold);
void FormatScaleValue(ToPict& pane, int offset, float value, std::string& text, int& width, int& y);

// `dates` holds the packed date and time of each bar, one array for each pane.
void DrawDateSeparators(ToPict& pane, const BarWindow& bars, const TrDispInfo& record,
                        std::span<const TArrayOfSingle> dates, bool labels, bool lines);

// Day i is drawn at x = days - 1 - i, level k at y = k - 1.
void DrawLikenessRanges(ToPict& pane, std::span<const TArrayOfInteger> levels);
void DrawLikenessCandles(ToPict& pane, std::span<const TArrayOfInteger> levels, bool flagged);
void DrawLikenessPolylines(ToPict& pane, std::span<const TArrayOfInteger> levels);

}  // namespace TGxDRAW
