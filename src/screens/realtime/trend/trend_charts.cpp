#include "screens/realtime/trend/trend_charts.h"

#include <algorithm>

#include "application/Gateway.h"
#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_marks.h"
#include "chart/renderers/draw_text.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "screens/base/cells/session_scales.h"
#include "screens/realtime/base/index_spot.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/base/security_cells.h"

namespace {

void SetWorld(ToPict& pane, const TrendData& data, PriceRange y, float left = 0) {
  if (y.Empty()) y = {0, 1};
  pane.Coord.SetWorldRect(left, y.low, left + data.hours.ChartWidth(), y.high);
}

// Solid at every half hour; `nine` is the x of 09:00.
void DrawTimeGrid(ToPict& pane, int nine) {
  const int left = RoundToInteger(pane.Coord.XMin()), right = RoundToInteger(pane.Coord.XMax());
  DrawMinuteGrid(pane, {.first = left + 5, .last = right, .solid_phase = nine});
}

void DrawContractChart(ToPict& pane, const TrendData& data) {
  SetWorld(pane, data, {0, 3 * data.volumes.top});
  DrawTimeGrid(pane, data.hours.lead);
  if (!data.mode.HasPressure()) DrawSidedVolumes(pane, data.minutes);
  if (data.prices.range.Empty()) return;

  SetWorld(pane, data, data.prices.world);
  const float reference = data.quote[live::kReference];
  DrawLevelLines(pane, data.prices.labels, kGridColor);
  if (HasValue(reference) && reference > 0) DrawLevelLines(pane, {&reference, 1}, ui::kLime);
  if (HasValue(reference) && reference != 0) {
    DrawLevelLines(pane, {&data.related.reference, 1}, ui::kYellow);
    SetWorld(pane, data, data.prices.world, -static_cast<float>(data.hours.lead));
    DrawPlainLine(pane, 1, ui::kYellow, data.related.reference, data.related.closes);
    SetWorld(pane, data, data.prices.world);
  }
  DrawMinutePrices(pane, reference, data.minutes);
  if (data.minutes.highs.size() < 2) return;
  pane.SetCanvasFontHeight(1);
  TGxDRAW::DrawHighLowLabels(pane, data.minutes.highs, data.minutes.lows, true, TGxDRAW::display.bold);
}

void DrawIndexChart(ToPict& pane, const TrendData& data) {
  const bool has_market = HasValue(data.related.reference) && data.related.reference != 0;
  DrawIndicesSpot(pane, data.quote.id,
                  {.reference = data.quote[live::kReference],
                   .low = data.prices.range.low,
                   .high = data.prices.range.high,
                   .main = data.minutes.closes,
                   .highs = data.minutes.highs,
                   .lows = data.minutes.lows,
                   .volumes = data.minutes.volumes,
                   .second = has_market ? data.related.closes : TArrayOfSingle{},
                   .second_reference = data.related.reference,
                   .levels = data.prices.labels,
                   .grid = true,
                   .turning_points = true});
}

}  // namespace

void DrawPriceAxis(ToPict& pane, const TrendData& data) {
  const PriceLimits limits = data.quote.Limits();
  const TrendMode::Kind kind = data.mode.kind;
  SetWorld(pane, data, data.prices.world);
  pane.SetCanvasFontHeight(kind == TrendMode::kStock ? -1 : 1);
  TArrayOfInteger taken;  // the labels that matter most come first; one that would cover them is left out
  for (const float price : data.prices.labels) {
    const int y = pane.Coord.YToPixel(price);
    if (std::ranges::any_of(taken, [&](int other) { return std::abs(y - other) < pane.canvas.font.height; })) continue;
    taken.push_back(y);
    const std::string text = kind == TrendMode::kStock
                                 ? TGxU::FormatByCode(kTwoDecimals, price)
                                 : RoundedToFit(5, Gateway::GetFloatPos(data.quote.id, price), price);
    DrawAxisLabel(pane, pane.Grid.GetRect().right - 2, price, text, limits.ColorsOf(price), kind == TrendMode::kIndex);
  }
}

void DrawTrendTimeAxis(ToPict& pane, const TrendData& data) {
  const int lead = data.hours.lead;
  SetWorld(pane, data, {});
  pane.SetCanvasFontHeight(1);
  DrawTimeLabels(pane, {.first = lead > 0 ? lead : 30, .last = 270 + lead, .opening = data.hours.Opening()});
}

void DrawPriceChart(ToPict& pane, const TrendData& data, int cursor) {
  SetWorld(pane, data, data.prices.world);
  if (data.mode.kind == TrendMode::kContract)
    DrawContractChart(pane, data);
  else if (data.mode.kind == TrendMode::kIndex)
    DrawIndexChart(pane, data);
  else if (!data.prices.range.Empty())
    DrawStockPriceChart(pane, data.quote[live::kReference], data.prices.labels, data.minutes, data.overlay, cursor);
}

ui::Rect IndustryStrip(const ToPict& pane) {
  ui::Rect strip = pane.Grid.GetRect();
  strip.top = strip.bottom - RoundToInteger(pane.Grid.GetCellSize());
  return strip;
}

void DrawVolumeAxis(ToPict& pane, const TrendData& data) {
  pane.SetCanvasFontHeight(-1);
  pane.Coord.DrawTextRect(
      SetTextRectInfo(IndustryStrip(pane), IndustryText(data.quote.id), ui::kYellow, pane.BackColor()));
  if (data.volumes.highest <= 0) return;
  SetWorld(pane, data, {0, data.volumes.top});
  for (const float volume : data.volumes.labels)
    if (volume > 0)
      DrawAxisLabel(pane, pane.Grid.GetRect().right - 2, volume, TGxU::FormatByCode(kNoDecimals, volume), {ui::kWhite});
}

void DrawVolumeChart(ToPict& pane, const TrendData& data) {
  SetWorld(pane, data, {0, data.volumes.top});
  DrawStockVolumeChart(pane, data.volumes, data.minutes);
}

void DrawPressureChart(ToPict& pane, const TrendData& data) {
  constexpr PriceRange kOscillator{-101, 101};
  constexpr float kZero = 0;
  const float left = -static_cast<float>(data.hours.lead);
  SetWorld(pane, data, kOscillator, left);
  DrawTimeGrid(pane, 0);
  if (data.selling.empty() || data.buying.empty()) return;
  DrawLevelLines(pane, {&kZero, 1}, ui::kGray);
  DrawValueScale(pane, data.buying, data.selling,
                 {0, PressureTop(data.selling, data.buying), left, left + data.hours.ChartWidth()});
  SetWorld(pane, data, kOscillator, left);
  DrawPlainLine(pane, 2, ui::kYellow, ValueAt(data.pressure, 0), data.pressure);
}
