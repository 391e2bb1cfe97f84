// The lines of an indicator, each in its style.
#include "chart/panes/ToPict.h"
#include "chart/renderers/TGxDRAW.h"
#include "indicators/catalogue/TGxKOVAU.h"
#include "screens/chart/panes/pane_paint.h"

namespace {

using namespace TGxDRAW;

struct Plot {  // of one line
  ToPict& pane;
  const TrDispInfo& record;  // with the world that the line is drawn in
  const RangeInput& in;
  int item;
  bool log;

  const ChartStyle& style = in.look.lines[item];
  const TArrayOfSingle& series = in.slots[item];
  const int indicator = record.IdxNumber;

  // The basic type of a family has the line's own colour, the others three of their style.
  bool Is(int basic) const { return record.IdxChartTypes[item] == basic; }
  ThreeColors OwnColor() const { return {LineColor(record, item), LineColor(record, item), LineColor(record, item)}; }
  ThreeColors StyleColors() const { return {style.Color(0), style.Color(1), style.Color(2)}; }
};

void DrawColumns(const Plot& line) {
  const ChartStyle& style = line.style;
  if (line.Is(GT_BAR)) {
    const float base = style.Count() > 1 ? float{line.record.WorldBottom} : 0;
    return DrawSeriesColumns(line.pane, line.in.bars, {line.OwnColor(), base, style.Pixels(0), false, line.log},
                             line.series);
  }
  ColumnStyle columns{line.StyleColors(), style.Number(3), style.Pixels(4, 10), style.Flag(5), line.log};
  const TArrayOfSingle* states = nullptr;  // each column's choice among the three colours
  if (std::ranges::count(std::array{618, 619, 626, 627}, line.indicator)) {
    columns.colors = {ui::kRed, ui::kAqua, ui::kYellow};
    states = &line.in.slots[8];
  } else if (line.indicator == 704) {
    columns.colors = {ui::kRed, ui::kLime, ui::kGray};
    states = &line.in.slots[9];
  } else if (line.indicator == 622) {
    columns = {{ui::kRed, ui::kAqua, ui::kGray}, 0, columns.width, false, line.log};
  }
  ui::TArrayOfColor own;
  if (states)
    for (const float state : *states)
      own.push_back(columns.colors[HasValue(state) ? std::min(RoundToInteger(state) & 0xFF, 2) : 2]);
  DrawSeriesColumns(line.pane, line.in.bars, columns, line.series, own);
}

void DrawDots(const Plot& line) {
  const int size_at = line.Is(GT_DOT) ? 0 : 3;
  DrawSeriesDots(line.pane, line.in.bars,
                 {line.Is(GT_DOT) ? line.OwnColor() : line.StyleColors(), line.style.Pixels(size_at),
                  line.style.Flag(size_at + 1), line.log},
                 line.series);
}

void DrawPolyline(const Plot& line) {
  LineStyle style{line.StyleColors(), line.style.Pixels(3), line.log};
  if (line.Is(GT_LINE))
    style = {line.OwnColor(), line.style.Pixels(0), line.log};
  else if (line.indicator == 621)
    style.colors = {ui::kYellow, ui::kLime, ui::kAqua};
  else if (line.indicator == 624 || line.indicator == 625 || line.indicator == 628)
    style.colors = {ui::kRed, ui::kLime, ui::kAqua};
  DrawSeriesLine(line.pane, line.in.bars, style, line.record, line.series);
}

void DrawArrows(const Plot& line) {
  const auto [high, low] = ArrowSlots(line.item);
  DrawSignalMarks(line.pane, line.in.bars, line.record, line.style, line.log, line.series, line.in.slots[high],
                  line.in.slots[low]);
}

}  // namespace

void PlotLines(ToPict& pane, const TrDispInfo& record, const RangeInput& in, const PaintOptions& options) {
  static constexpr std::pair<int, void (*)(const Plot&)> kFromBackToFront[] = {
      {GT_BAR, DrawColumns}, {GT_DOT, DrawDots}, {GT_LINE, DrawPolyline}, {GT_ARROW, DrawArrows}};
  for (const auto& [family, draw] : kFromBackToFront) {
    for (int item = kFirstLine; item < LinesEnd(record); ++item) {
      if (!IsInFamily(record.IdxChartTypes[item], family) || record.HiddenItems.Has(item) ||
          (record.AverageItems.Has(item) && !options.averages))
        continue;
      if (!record.OwnScaleItems.Has(item)) {
        draw({pane, record, in, item, TGxKOVAU::IsValidRecord(record, in.log)});
        continue;
      }
      const ValueRange range = OwnScaleOfLine(record, in, item);
      TrDispInfo alone = record;
      alone.RangeHigh = alone.WorldTop = range.high;
      alone.RangeLow = alone.WorldBottom = range.low;
      SetWorld(pane, alone, false);
      draw({pane, alone, in, item, false});
      SetWorld(pane, record, in.log);
    }
  }
}
