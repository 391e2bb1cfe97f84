#pragma once
// What stands beside the bars: signal marks, price tags, labels of highs and lows, date separators; and the sample
// drawings of patterns. Labels and tags are inverting: the same call again removes them. Where two would lie over each
// other the older one is left out.
#include <string>
#include <utility>

#include "chart/ChartStyle.h"
#include "chart/renderers/bar_window.h"
#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Types.h"

class ToPict;
struct TrLikePar;

namespace TGxDRAW {

// Kinds come in pairs: the even one stands below the point, the odd one above it. 0 arrow to the right, 2 arrow, 4
// circle, 6 cross, 8 square, 10 triangle.
void DrawMark(ToPict& pane, int x, int y, int size, ui::Color color, int kind);
// A signal above 0 is a buy mark under the low, one below 0 a sell mark over the high, 2 both. `style` is one of
// arrows.
void DrawMarks(ToPict& pane, const BarWindow& bars, std::pair<int, int> kinds, const ChartStyle& style, bool log_scale,
               const TArrayOfSingle& signal, const TArrayOfSingle& high, const TArrayOfSingle& low);
void DrawSignalMarks(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, const ChartStyle& style,
                     bool log_scale, const TArrayOfSingle& signal, const TArrayOfSingle& high,
                     const TArrayOfSingle& low);  // the kinds are those of the indicator
// Where the signal changes its direction, with the value there.
void DrawMarksLabelled(ToPict& pane, const BarWindow& bars, bool log_scale, const TArrayOfSingle& value,
                       const TArrayOfSingle& signal);

// `position` counts from the newest bar in view.
void DrawPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale, int v_align,
                  ui::Color color, int offset, float value, float position);
void DrawLastPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale);  // the highest
void DrawRefPriceTag(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, bool log_scale);   // the lowest

// Within n bars on both sides; of equal ones the newest.
bool IsSwingHigh(const TArrayOfSingle& series, int i, int n);
bool IsSwingLow(const TArrayOfSingle& series, int i, int n);
void DrawHighLowLabels(ToPict& pane, const TArrayOfSingle& highs, const TArrayOfSingle& lows, bool enabled, bool bold);
struct ScaleLabel {
  std::string text;  // no decimals from 1000 on; none for 0
  int width, y;
};
ScaleLabel FormatScaleValue(ToPict& pane, int offset, float value);

// Between days, months, quarters or years, as the period asks. `dates` holds the date-time value of each bar.
std::string SeparatorText(int period, TrDateW older, TrDateW date);  // of two neighbours; "": they belong together
void DrawDateSeparators(ToPict& pane, const BarWindow& bars, const TrDispInfo& record, const TArrayOfSingle& dates,
                        bool labels, bool lines);

// The pattern fills the pane: these set its world rectangle.
void DrawLikenessRanges(ToPict& pane, const TrLikePar& like);  // bars on a base level
void DrawLikenessCandles(ToPict& pane, const TrLikePar& like);
void DrawLikenessPolylines(ToPict& pane, const TrLikePar& like);

}  // namespace TGxDRAW
