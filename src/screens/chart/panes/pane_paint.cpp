#include "screens/chart/panes/pane_paint.h"

#include <cmath>

#include "chart/panes/ToPict.h"
#include "chart/renderers/TGxDRAW.h"
#include "chart/renderers/bar_plot.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "indicators/catalogue/TGxKOVAU.h"

namespace {

using namespace TGxDRAW;

bool HasSignalColours(int indicator) { return indicator == 620 || indicator == 623; }

// ---- Behind the bars

void DrawGridLines(ToPict& pane, const TrDispInfo& record, bool log) {
  pane.canvas.pen = {record.GridColor};
  for (int i = 0; i < record.GridCount; ++i) {
    const int y = pane.Coord.YToPixel(record.GridValues[i], log);
    pane.canvas.Line(0, y, pane.canvas.Width(), y);
  }
}

void DrawAlertLines(ToPict& pane, const TrDispInfo& record, bool log) {
  ui::Canvas& canvas = pane.canvas;
  for (const TrAlertLine& line : std::span(record.AlertLines).first(record.AlertLineCount)) {
    const int y = pane.Coord.YToPixel(line.Value, log);
    if (!IsNear(line.Value) || y < 0 || y >= canvas.Height()) continue;
    canvas.pen = {line.Color, 1, static_cast<ui::PenStyle>(line.Style)};
    for (int row = y - line.Width / 2, end = row + line.Width; row < end; ++row)
      canvas.Line(0, row, canvas.Width() - 1, row);
    const std::string text = TGxU::FloatToText(2, true, ScaleValue(record, line.Value), false, -7);
    pane.SetCanvasFontHeight(1.3f);
    canvas.font = TextFont(text, canvas.font.height);
    const ui::Size size = canvas.TextSize(text);
    DrawTextValue(canvas, pane.MakePaneTextRectInfo(ui::Rect::Box(2, y - size.height / 2, size.width + 2, size.height),
                                                    text, line.Color));
  }
}

// ---- The main chart

void DrawCandles(ToPict& pane, const TrDispInfo& record, const RangeInput& in, bool log) {
  const ChartStyle& look = in.look.main;
  const CandleStyle style =
      record.MainChartType == GT_PACK_KLINE
          ? CandleStyle{.log_scale = log}
          : CandleStyle{look.Color(0), look.Color(1), look.Color(2), look.Color(3), look.Flag(4), look.Flag(5), log};
  ui::TArrayOfColor bodies;
  if (HasSignalColours(record.IdxNumber) && LinesEnd(record) > kFirstLine) {
    const ui::Color by_state[] = {style.wick, ui::kFuchsia, ui::kRed, ui::kAqua, ui::kYellow};  // from -2 on
    for (const float state : in.slots[LinesEnd(record) - 1])
      bodies.push_back(by_state[HasValue(state) ? std::clamp(RoundToInteger(state), -2, 2) + 2 : 0]);
  }
  const auto part = [&](int which) -> const TArrayOfSingle& { return in.slots[in.look.sources[which]]; };
  DrawSeriesK(pane, in.bars, style, part(kOpenSlot), part(kHighSlot), part(kLowSlot), part(kCloseSlot), bodies);
}

// At the top and the bottom, the bar that each moving average will drop next.
void DrawBarMarks(ToPict& pane, const TrDispInfo& record, const RangeInput& in) {
  constexpr int kAverages[] = {code::kCloseAverage, 0x11038};
  const BarWindow& bars = in.bars;
  for (int item = kFirstLine; item < std::min<int>(record.Count(), kFirstLine + std::ssize(record.Colors)); ++item) {
    const int length = record.IdxParams[0][item];
    if (!std::ranges::count(kAverages, int{record.IdxItemIds[item]}) || length < 1 || length < bars.start ||
        length > bars.Last() || !HasValue(At(in.slots[kCloseSlot], std::max(0, length - 1 - bars.start))))
      continue;
    SetPanePen(pane, LineColor(record, item));
    const int x = bars.BarToX(length - 1, pane.canvas.Width()), height = pane.canvas.Height();
    for (const auto& [tip, foot] : {std::pair(2, 8), std::pair(height - 2, height - 8)}) {
      pane.canvas.Line(x - 3, foot, x, tip);
      pane.canvas.Line(x, tip, x + 3, foot);
      pane.canvas.Line(x + 3, tip, x - 3, tip);
    }
  }
}

void DrawMainChart(ToPict& pane, const TrDispInfo& record, const RangeInput& in) {
  const int type = record.MainChartType;
  const ChartStyle& look = in.look.main;
  const PaneSlots& slots = in.slots;
  const auto part = [&](int which) -> const TArrayOfSingle& { return slots[in.look.sources[which]]; };
  if (IsInFamily(type, GT_KLINE) || type == GT_PACK_KLINE) {
    DrawCandles(pane, record, in, TGxKOVAU::IsValidRecord(record, in.log));
  } else if (IsInFamily(type, GT_OHLC)) {
    const int high = in.look.formulas_fill_slots ? 1 : kHighSlot;  // its formulas begin with the high
    DrawSeriesOHLC(pane, in.bars, {look.Color(0), look.Color(1)}, part(high), part(high + 1), part(high + 2));
  } else if (IsInFamily(type, GT_DUAL_BAR)) {
    DrawSeriesTwoColourBars(pane, in.bars, {look.Color(0), look.Color(1), look.Flag(2), look.Flag(3)}, part(1),
                            part(2));
  } else if (IsInFamily(type, GT_DUAL_BAND)) {
    DrawSeriesRibbon(pane, in.bars, {look.Color(0), look.Color(1), look.Color(2), look.Color(3)}, part(1), part(2));
  } else if (type == GT_VOLUME) {
    DrawVolumeBars(pane, in.bars, part(kOpenSlot), part(kCloseSlot), part(kVolumeSlot), ui::kRed);
  } else if (type == GT_TOWER) {
    DrawTowerLine(pane, in.bars, slots[kCloseSlot], slots[7], slots[8], slots[kOpenSlot]);
  } else if (type == GT_CLOCK) {
    DrawClockChart(pane, in.bars.start, in.bars.count, slots[8], slots[7]);
  } else if (type == GT_OX) {
    DrawPointFigure(pane, in.bars, slots[8], slots[9], slots[10]);
  } else if (type == GT_THREE_PRICE) {
    DrawThreeLineBreak(pane, in.bars, slots[10], slots[8], slots[9]);
  } else if (type == GT_TWIN_STAR) {
    // Its parts are four lines from the highest to the lowest, the kind of the bar, and two averages.
    const TArrayOfSingle levels[] = {part(1), part(2), part(5), part(6)};
    DrawDoubleStar(pane, in.bars, record, in.log, part(0), part(3), part(4), levels);
  }
  if (type == GT_KLINE) DrawBarMarks(pane, record, in);
}

void DrawPriceTags(ToPict& pane, const TrDispInfo& record, const RangeInput& in) {
  DrawLastPriceTag(pane, in.bars, record, in.log);
  DrawRefPriceTag(pane, in.bars, record, in.log);
}

void OnMainScale(decltype(DrawMainChart) draw, ToPict& pane, const TrDispInfo& record, const RangeInput& in) {
  if (!record.MainOwnScale) return draw(pane, record, in);
  TrDispInfo alone = record;
  CalcMainChartRange(alone, in);
  SetWorld(pane, alone, in.log);
  draw(pane, alone, in);
  SetWorld(pane, record, in.log);
}

// ---- Over them

void DrawOverlays(ToPict& pane, const TrDispInfo& record, const RangeInput& in, const PaintOptions& options, bool log) {
  const int indicator = record.IdxNumber, signal = record.IdxParams[0][TrDispInfo::kItems - 1];
  if (signal < 0 || signal >= TrDispInfo::kItems - 1) return;
  if (indicator == 400 || HasSignalColours(indicator)) {
    ChartStyle style = in.look.marks;
    if (indicator != 400) style.SetColor(0, ui::kFuchsia), style.SetColor(1, ui::kWhite);
    DrawSignalMarks(pane, in.bars, record, style, log, in.slots[signal], in.slots[in.look.sources[kHighSlot]],
                    in.slots[in.look.sources[kLowSlot]]);
  } else if ((indicator == 808 || indicator == 809) && options.averages) {
    DrawMarksLabelled(pane, in.bars, log, in.slots[kFirstLine], in.slots[signal]);
  }
}

}  // namespace

void SetWorld(ToPict& pane, const TrDispInfo& record, bool log) {
  const auto y = [&](float value) { return TGxKOVAU::IsValidRecord(record, log) ? std::log(value) : value; };
  pane.Coord.SetWorldRect(record.WorldLeft, y(record.WorldBottom), record.WorldRight, y(record.WorldTop));
}

void PaintPane(ToPict& pane, const TrDispInfo& record, const RangeInput& in, const PaintOptions& options) {
  const bool log = TGxKOVAU::IsValidRecord(record, in.log);
  const bool main_in_front = record.MainInFront && record.MainChartType != GT_VOLUME;
  if (record.ShowDateScale)
    DrawDateSeparators(pane, in.bars, record, in.slots[kDateSlot], record.ShowScaleText, options.grid);
  if (options.grid && record.GridVisible) DrawGridLines(pane, record, log);
  if (record.AlertLinesVisible) DrawAlertLines(pane, record, log);
  if (record.MainVisible && !main_in_front) OnMainScale(DrawMainChart, pane, record, in);
  if (record.AlertLinesVisible && record.IdxNumber == 605) DrawAlertLines(pane, record, log);  // its columns hide them
  PlotLines(pane, record, in, options);
  if (record.MainVisible && main_in_front) OnMainScale(DrawMainChart, pane, record, in);
  if (record.MainVisible && IsPriceScaled(record.MainChartType)) OnMainScale(DrawPriceTags, pane, record, in);
  DrawOverlays(pane, record, in, options, log);
}
