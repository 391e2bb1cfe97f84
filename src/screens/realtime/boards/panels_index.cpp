// The panels of the sector boards.
#include <algorithm>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "chart/panes/ToPict.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/values/utility_series.h"
#include "indicators/series/TGxCALC.h"
#include "screens/base/cells/cell_text.h"
#include "screens/realtime/base/index_spot.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/boards/board_values.h"
#include "screens/realtime/boards/panels.h"

namespace {

constexpr int kBarMinutes = 5;

bool IsIndexId(const std::string& id) { return KOVA().Groups().FindIndexNameRec(id); }

Cell Item(CellBox box, std::string text, ui::Color color, Cell::Align align = Cell::kLeft) {
  return MakeCell(box, std::move(text), {color}, align);
}

}  // namespace

Cells IndexHeaderCells(const PanelView& view) {
  const std::string &id = view.panel.Argument(0), &caption = view.panel.Argument(1);
  if (!IsIndexId(id)) return {};
  const DayPrices day(id, Period::kFiveMinutes);
  const float price = day.AfterOrReference(view.position);
  const PriceChange change(price, day.reference);
  const auto row = SampleColumns("," + SampleFor(caption) + ",^,9999.99,^,＋,,9.99%", view.panel.place.Cols);
  return {Item(row[1], caption, ui::kWhite), Item(row[3], TGxU::FormatByCode(kTwoOrBlank, price), change.Color()),
          Item(row[5], SignText(change.percent), change.Color(), Cell::kRight),
          Item(row[7], PercentText(kTwoOrBlank, change.percent), change.Color())};
}

Cells MainIndexHeaderCells(const PanelView& view) {
  const std::string &id = view.panel.Argument(0), &caption = view.panel.Argument(1);
  const DayPrices day(id, Period::kFiveMinutes);
  const float price = day.AfterOrReference(view.position);
  const PriceChange change(price, day.reference);
  const float turnover = LastValueOf(
      TGxCALC::CumulativeSum(Gateway::GetRealValueListOfT(code::kVolume, id, Period::kFiveMinutes)), view.position);
  const auto row =
      SampleColumns("^,99:99,^," + SampleFor(caption) +
                        ",^,99999.99,^,＋,,9999.99,^,＋,,9.99%,^,成交金額,^,9999.99,,億元,　　　　　　　　",
                    view.panel.place.Cols);
  const ui::Color color = change.Color();
  return {Item(row[1], MinuteText(kOpeningMinute + kBarMinutes * view.position), ui::kWhite, Cell::kRight),
          Item(row[3], caption, ui::kWhite),
          Item(row[5], TGxU::FormatByCode(kTwoOrBlank, price), color),
          Item(row[7], SignText(change.amount), color, Cell::kRight),
          Item(row[9], AbsoluteText(kTwoOrBlank, change.amount), color),
          Item(row[11], SignText(change.percent), color, Cell::kRight),
          Item(row[13], PercentText(kTwoOrBlank, change.percent), color),
          Item(row[15], "成交金額", ui::kWhite, Cell::kRight),
          Item(row[17], TGxU::FormatByCode(kTwoOrBlank, turnover), ui::kWhite, Cell::kRight),
          Item(row[19], "億元", ui::kWhite, Cell::kCentre)};
}

void DrawIndexChart(ToPict& pane, const PanelView& view) {
  constexpr float kLastBar = 55;
  const std::string& id = view.panel.Argument(0);
  pane.Coord.SetWorldRect(0, 0, kLastBar, 1);
  if (!IsIndexId(id)) return;
  const DayPrices day(id, Period::kFiveMinutes), compared(view.panel.Argument(1), Period::kFiveMinutes);
  IndexSpot spot{.last = kLastBar,
                 .reference = day.reference,
                 .main = day.closes.empty() ? TArrayOfSingle{day.reference} : day.closes,
                 .second = compared.closes,
                 .second_reference = compared.reference};
  for (const float close : day.closes)
    if (HasValue(close))
      spot.high = std::max(spot.high, close), spot.low = spot.low > 0 ? std::min(spot.low, close) : close;
  DrawIndicesSpot(pane, id, spot);
  pane.SetCrossX(CursorPoint(view.position, spot.main.size()));
}

void DrawSectorBars(ToPict& pane, const PanelView& view) {
  constexpr ui::Color kFall = kAzure;
  constexpr double kMargin = 0.02;
  TArrayOfSingle percents;
  ChangeRange range{999999, -999999};
  for (const std::string& id : view.panel.arguments) {
    const DayPrices day(id, Period::kFiveMinutes);
    const float percent = PriceChange(day.After(view.position), day.reference).percent;
    const bool known = HasValue(percent) && day.reference > 0;
    percents.push_back(known ? percent : 0);
    if (known) range = {std::min(range.lowest, percent), std::max(range.highest, percent)};
  }
  if (range.highest <= range.lowest) return;
  float top = std::max(range.highest, 0.0f), bottom = std::min(range.lowest, 0.0f);
  TGxU::AddRangeMargins(top, bottom, kMargin, kMargin);
  const auto count = static_cast<float>(percents.size());
  pane.Coord.SetWorldRect(0, bottom, count, top);
  pane.Coord.SetPen(ui::kWhite, 1, ui::PenStyle::Solid, ui::Mode::Copy);
  pane.Coord.DrawLine(0, 0, count, 0);

  const WorldMap map = pane.Coord.Map();
  const int zero = map.YToPixel(0);
  for (std::size_t i = 0; i + 1 < percents.size() && IsIndexId(view.panel.Argument(1)); ++i) {
    const int y = map.YToPixel(percents[i]);
    pane.canvas.brush = {percents[i] > 0 ? ui::kRed : percents[i] < 0 ? kFall : ui::kLime};
    pane.canvas.FillRect({map.XToPixel(static_cast<double>(i)) + 1, std::min(y, zero),
                          map.XToPixel(static_cast<double>(i + 1)) - 1, std::max(y, zero) + 1});
  }
  DrawLevelLines(pane, {&percents.back(), 1}, ui::kYellow);  // the market's own index
}

Cells BarNameCells(const PanelView& view) {
  Cells cells;
  for (std::size_t i = 0; i + 1 < view.panel.arguments.size(); ++i) {
    const std::string& caption = view.panel.arguments[i];
    if (Columns(caption) != 4) continue;
    const std::string upper = CutColumns(caption, 2);
    const ui::Color color = i % 2 ? ui::kLime : ui::kYellow;
    cells.push_back({static_cast<float>(i), 0, 1, upper, color, {}, Cell::kCentre});
    cells.push_back({static_cast<float>(i), 1, 1, caption.substr(upper.size()), color, {}, Cell::kCentre});
  }
  return cells;
}
