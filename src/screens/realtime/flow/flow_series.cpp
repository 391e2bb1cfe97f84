#include "screens/realtime/flow/flow_series.h"

#include <cmath>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "chart/panes/ToPict.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_compare.h"
#include "indicators/series/TGxCALC.h"
#include "screens/realtime/base/index_spot.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/base/security_data.h"

namespace flow {

// ---- The axis

int Axis::LastBar() const {
  return TGxCALC::BarsOfToday(kOpeningMinute, kMinutesOfStocks, KOVA().TradingDate(), bar_minutes) - 1;
}

std::string Axis::TimeOf(int bar) const { return MinuteText(kOpeningMinute + bar * bar_minutes); }

void Axis::DrawGrid(ToPict& pane) const {
  pane.Coord.SetWorldRect(0, 0, extent, 1);
  DrawMinuteGrid(pane, {.first = 0, .last = ToInteger(extent), .step = grid_step, .solid_step = 60 / bar_minutes});
}

void Axis::DrawLabels(ToPict& pane) const {
  pane.Coord.SetWorldRect(0, 0, extent, 1);
  pane.SetCanvasFontHeight(1);
  DrawTimeLabels(pane, {label_step, ToInteger(extent), label_step, kOpeningMinute, bar_minutes});
}

// ---- Series

TArraysOfSingle LoadSeries(const StockMarket& market, const Axis& axis, std::span<const Statistic> statistics) {
  TArrayOfInteger codes;
  for (const Statistic statistic : statistics) codes.push_back(market.Code(statistic));
  TArraysOfSingle series = Gateway::GetRealDataList_BCDKLM(codes, axis.period);
  series.resize(codes.size());
  return series;
}

void IndexDay::Load(const StockMarket& market, const Axis& axis) {
  const float answer = LoadReference(market.index_id);
  reference = HasValue(answer) && answer > 0 ? answer : kNoValue;
  closes = Gateway::GetRealValueListOfT(code::kClose, market.index_id, axis.period);
  turnovers = Gateway::GetRealValueListOfT(code::kVolume, market.index_id, axis.period);
}

float IndexDay::At(int bar) const {
  const float index = bar == 0 ? reference : ValueAt(closes, bar - 1);
  return HasValue(index) && index > 0 ? index : kNoValue;
}

float IndexDay::ChangeAt(int bar) const {
  return HasValue(At(bar)) && HasValue(reference) ? At(bar) - reference : kNoValue;
}

// ---- Strokes

void DrawIndexDay(ToPict& pane, const StockMarket& market, const Axis& axis, const IndexDay& day, IndexStyle style) {
  IndexSpot spot{.last = axis.extent,
                 .margin = 1 / static_cast<float>(pane.Grid.Rows()),
                 .reference = HasValue(day.reference) ? day.reference : 0,
                 .main = day.closes,
                 .bars_by_move = true};
  if (style == IndexStyle::WithTurnover) spot.volumes = day.turnovers;
  DrawIndicesSpot(pane, market.index_id, spot);
}

void DrawSeriesLine(ToPict& pane, const TArrayOfSingle& series, std::size_t first, ui::Color color) {
  TQDCoord& world = pane.Coord;
  world.SetPen(color, 2, ui::PenStyle::Solid, ui::Mode::Copy);
  bool begun = false;
  for (std::size_t i = first; i < series.size(); ++i) {
    if (!HasValue(series[i])) continue;
    if (!std::exchange(begun, true))
      world.MoveToValue(static_cast<double>(i), series[i]);
    else if (series[i] >= world.YMin() && series[i] <= world.YMax())
      world.LineToValue(static_cast<double>(i), series[i]);
  }
}

// ---- Read-outs

float Magnitude(float value) { return HasValue(value) ? std::fabs(value) : kNoValue; }

ReadOut& ReadOut::Add(float width, std::string text, ui::Color font, Cell::Align align) {
  cells_.push_back({width_, 0, width, std::move(text), font, {}, align, 0.9f});
  width_ += width;
  return *this;
}

ReadOut& ReadOut::AddIndex(const IndexDay& day, const Axis& axis, int bar) {
  const ui::Color color = TGxU::ColorOfChange(day.ChangeAt(bar));
  const float change = bar > 0 ? day.ChangeAt(bar) : kNoValue;
  const std::string percent =
      HasValue(change) ? TGxU::FloatToText(2, true, 100 * std::fabs(change) / day.reference) + "%" : "";
  return Add(2.75, axis.TimeOf(bar))
      .Add(4, TGxU::FloatToText(2, false, day.At(bar)), color)
      .Add(1, SignText(change), color, Cell::kRight)
      .Add(3.5, TGxU::FloatToText(2, true, Magnitude(change)), color)
      .Add(1, SignText(change), color, Cell::kRight)
      .Add(2.75, percent, color)
      .Add(3, TGxU::FloatToText(2, true, bar == 0 ? 0 : ValueAt(day.turnovers, bar - 1)), ui::kSilver, Cell::kRight)
      .Add(1, "億");
}

void ReadOut::Draw(ToPict& pane) const {
  pane.Grid.SetSize(ToInteger(std::ceil(width_)), 1);
  DrawCells(pane, cells_);
}

}  // namespace flow
