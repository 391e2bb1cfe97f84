// The screen's own security, from the same parts as its trend screen. No built-in layout has these panels.
#include "application/TolStkGrpMgr.h"
#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/base/security_cells.h"
#include "screens/realtime/base/security_chart.h"
#include "screens/realtime/boards/panels.h"

namespace {

constexpr float kLabelMinutes = 25;  // left of the opening, a chart has room for its scale

SecurityQuote QuoteOf(const PanelView& view) { return LoadQuote(view.screen.GetFuncStockId()); }

// A board counts its minutes from 09:00, also for a contract that opens earlier.
MinuteSeries MinutesOfBoard(const std::string& id) {
  MinuteSeries m = LoadMinuteSeries(id);
  if (!KOVA().IsFutSession(id)) return m;
  for (TArrayOfSingle* series : {&m.highs, &m.lows, &m.closes, &m.volumes, &m.inner, &m.outer})
    series->erase(series->begin(), series->begin() + std::min<std::ptrdiff_t>(kLeadOfContracts, std::ssize(*series)));
  return m;
}

ui::Color NameColor(const PanelView& view, const SecurityQuote& quote) {
  return view.screen.Handler->GetStockColor(quote.id, quote.StatusColorKind());
}

// Sets the world and the font of the labels, and answers the pixel at which these end.
int BeginChart(ToPict& pane, const PanelView& view, PriceRange range) {
  if (range.Empty()) range = {0, 1};
  pane.Coord.SetWorldRect(-kLabelMinutes, range.low, kStockChartMinutes, range.high);
  pane.SetCrossX(view.position);
  pane.Coord.SetPenBrush(ui::kLime, 1, ui::PenStyle::Solid, ui::Mode::Copy, pane.BackColor(), ui::BrushStyle::Clear);
  pane.Coord.FrameRectValues(0, range.low, kStockChartMinutes, range.high);
  pane.SetCanvasFontHeight(1);
  return pane.Coord.XToPixel(0) - 2;
}

}  // namespace

Cells DescriptionCells(const PanelView& view) {
  const std::string text = DescriptionText(view.screen.GetFuncStockId(), view.screen.Child.GetStkInfoSection());
  return {{0, 0, view.panel.place.Cols, text, ui::kSilver, {}, Cell::kLeft, 0.9487f}};
}

Cells OverviewCells(const PanelView& view) { return StockQuoteCells(QuoteOf(view)); }

Cells TickListCells(const PanelView& view) {
  const SecurityQuote quote = QuoteOf(view);
  ListPosition& list = view.panel.list;
  const TickPage page = Gateway::GetTickList(
      quote.Ticks(), quote.id, list.ShowsNewest() ? ListPosition::kNewest : list.last, view.panel.CellCount() + 1);
  if (list.ShowsNewest()) list.last = ListPosition::kNewest;
  list.total = page.total;

  const bool wide = view.panel.kind == PanelKind::QuotedTicks;
  const TradeBlocks blocks{ToInteger(view.panel.place.Rows), ToInteger(view.panel.place.Cols)};
  Cells cells =
      wide ? WideTradeCells(quote, page.ticks, blocks) : ShortTradeCells(quote, page.ticks, blocks, TradeTime::Seconds);
  const float units = wide ? kWideTradeCells : kShortTradeCells;  // a column of this pane is a whole block
  for (Cell& cell : cells) cell.left /= units, cell.width /= units, cell.font_factor = 0.9f;
  return cells;
}

void DrawTickBlocks(ToPict& pane, const PanelView&) { DrawBlockLines(pane, pane.Grid.Cols(), ui::kLime); }

Cells TickTitleCells(const PanelView& view) {
  const SecurityQuote quote = QuoteOf(view);
  return TickHeaderCells(quote, NameColor(view, quote), view.panel.place.Cols);
}

Cells BookPanelCells(const PanelView& view) {
  const SecurityQuote quote = QuoteOf(view);
  return StockBookCells(quote, LoadOrderBook(quote.id));
}

Cells MinuteInfoCells(const PanelView& view) {
  const SecurityQuote quote = QuoteOf(view);
  const MinuteSeries minutes = MinutesOfBoard(quote.id);
  return StockReadoutCells(quote, NameColor(view, quote), view.screen.Capital, minutes,
                           std::min(view.position, static_cast<int>(minutes.closes.size())));
}

void HintLongName(ToPict& pane, const PanelView& view) {
  pane.SetHint(KOVA().Groups().GetStkName(view.screen.GetFuncStockId(), StkName::Long));
}

void DrawMinuteChart(ToPict& pane, const PanelView& view) {
  const SecurityQuote quote = QuoteOf(view);
  const PriceLimits limits = quote.Limits();
  const MinuteSeries minutes = MinutesOfBoard(quote.id);
  const PriceScale scale = StockPriceScale(limits, minutes, view.screen.Child.Record.RealTime.Enlarged);
  const int right = BeginChart(pane, view, scale.range);
  if (scale.range.Empty() || !HasValue(limits.reference)) return;

  const TArrayOfSingle labels = QuarterLabels(scale.range, limits);
  for (const float price : labels) {
    const bool at_limit =
        limits.up > 0 && limits.up < PriceLimits::kNoLimit && (price >= limits.up || price <= limits.down);
    DrawAxisLabel(pane, right, price, Format("%.2f", price),
                  at_limit ? limits.ColorsOf(price) : CellColors{ui::kWhite});
  }
  const auto kind = static_cast<StockOverlay::Kind>(view.panel.step % StockOverlay::kKinds);
  DrawStockPriceChart(pane, limits.reference, labels, minutes,
                      LoadStockOverlay(kind, quote.id, !view.screen.Handler->IsSortEnabled()), view.position);
}

void DrawMinuteVolume(ToPict& pane, const PanelView& view) {
  const std::string& id = view.screen.GetFuncStockId();
  const MinuteSeries minutes = MinutesOfBoard(id);
  const VolumeScale scale = VolumeScaleOf(minutes.volumes);
  const int right = BeginChart(pane, view, {0, std::max(1.0f, scale.highest)});
  const std::string industry = IndustryText(id);
  for (const float volume : scale.labels)
    if (volume > 0) DrawAxisLabel(pane, right, volume, TGxU::FloatToText(0, true, volume), {ui::kWhite});
  if (industry.empty())
    DrawAxisLabel(pane, right, 0, "0", {ui::kWhite});
  else
    DrawAxisLabel(pane, right, 0, industry, {ui::kYellow}, true);
  DrawStockVolumeChart(pane, scale, minutes);
}
