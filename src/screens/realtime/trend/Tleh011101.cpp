#include "screens/realtime/trend/Tleh011101.h"

#include "application/TolStkGrpMgr.h"
#include "indicators/series/TGxCALC.h"
#include "screens/base/Screen.h"
#include "screens/realtime/trend/trend_cells.h"
#include "screens/realtime/trend/trend_charts.h"

using enum TrendSection;

// ---- Painting

Cells Tleh011101::CellsOf(TrendSection section) {
  const TrendMode::Kind kind = Data.mode.kind;
  const SecurityQuote& quote = Data.quote;
  const auto name_color = [&] {
    return GetStockColor(quote.id, kind == TrendMode::kStock ? quote.StatusColorKind() : 0);
  };
  const TradeBlocks trades{GetRowsPerPage(kind)};
  switch (section) {
    case Label:
      return {MakeCell({0, 0, 3},
                       kind == TrendMode::kTickList ? PageMarkText(Data.trades.total, TickPager.Offset()) : quote.id,
                       {ui::kWhite}, Cell::kCentre)};
    case Title:
      return IndexTitleCells(Data, name_color());
    case Readout:
      if (kind == TrendMode::kContract) return ContractReadoutCells(Data, name_color(), Position());
      if (kind == TrendMode::kIndex) return IndexReadoutCells(Data, Position());
      return StockReadoutCells(quote, name_color(), Screen.Capital, Data.minutes, Position());
    case Quote:
      if (kind == TrendMode::kContract) return ContractQuoteCells(Data);
      if (kind == TrendMode::kIndex) return IndexQuoteCells(Data);
      if (kind == TrendMode::kTickList) return TickHeaderCells(quote, name_color(), 40);
      return StockQuoteCells(quote);
    case Book:
      return StockBookCells(quote, Data.book);
    case Trades:
      if (kind == TrendMode::kContract) return ShortTradeCells(quote, Data.trades.ticks, trades, TradeTime::Minutes);
      if (kind == TrendMode::kIndex) return IndexTradeCells(Data);
      if (kind == TrendMode::kStock) return WideTradeCells(quote, Data.trades.ticks, trades);
      return TickListCells(Data,
                           KOVA().settings.user.GetBool("IsShowSeq") ? TradeNumbers::Shown : TradeNumbers::Hidden);
    case Description:
      return {{0, 0, 36, DescriptionText(quote.id, Child.GetStkInfoSection()), ui::kSilver, {}, Cell::kLeft, 0.95f}};
    case Settlement:
      return SettlementCells(Data);
    case PressureReadout:
      return PressureReadoutCells(Data, Position());
    default:
      return {};
  }
}

void Tleh011101::handler_DrawPicture(PaneEvent& event) {
  ToPict& pane = event.Pane;
  const TrendSection section = panes_.SectionOf(event.PaneIndex);
  switch (section) {
    case Base:
      return Tleh0110::handler_DrawPicture(event);
    case PriceAxis:
      return DrawPriceAxis(pane, Data);
    case VolumeAxis:
      return DrawVolumeAxis(pane, Data);
    case TimeAxis:
      return DrawTrendTimeAxis(pane, Data);
    case PriceChart:
      DrawPriceChart(pane, Data, Position());
      return MoveCursorLine(pane);
    case VolumeChart:
      DrawVolumeChart(pane, Data);
      return MoveCursorLine(pane);
    case PressureChart:
      DrawPressureChart(pane, Data);
      return MoveCursorLine(pane);
    default:
      DrawCells(pane, CellsOf(section));
      if (section == Trades && Data.mode.kind == TrendMode::kTickList)
        DrawBlockLines(pane, kTickListBlocks, ui::kGreen);
  }
}

// ---- The cursor

int Tleh011101::LastPosition() {
  return TGxCALC::BarsOfToday(Data.hours.Opening(), Data.hours.Bars(), KOVA().TradingDate(), 1) - 1;
}

void Tleh011101::MoveCursorLine(ToPict& chart) { chart.SetCrossX(chart.Coord.XMin() + static_cast<float>(Position())); }

void Tleh011101::PositionChanged() {
  for (int i = 0; i < panes_.GetPaneCount(); ++i)
    if (IsChart(panes_.SectionOf(i))) MoveCursorLine(*panes_.GetPane(i));
  panes_.Refresh({Readout, PressureReadout});
  if (Data.overlay.kind == StockOverlay::kCdp) panes_.Refresh({PriceChart});  // its captions stand beside the cursor
}

// ---- The mouse

void Tleh011101::MoveCursorTo(const PaneEvent& mouse) {
  const TQDCoord& world = mouse.Pane.Coord;
  if (IsChart(panes_.SectionOf(mouse.PaneIndex)))
    SetDisplayOption(RoundToInteger(world.PixelToX(mouse.Mouse.x) - world.XMin()));
}

bool Tleh011101::IsOnIndustry(const PaneEvent& mouse) const {
  return panes_.SectionOf(mouse.PaneIndex) == VolumeAxis && mouse.Mouse.y >= IndustryStrip(mouse.Pane).top;
}

void Tleh011101::DoMouseDown(PaneEvent& event) {
  Tleh0110::DoMouseDown(event);
  if (event.Mouse.button != ui::kLeftButton) return;
  if (!IsOnIndustry(event)) return MoveCursorTo(event);
  if (const auto industry = KOVA().Groups().GetStkIndustry(Data.quote.id)) Screen.DoTypedCommand(industry->code);
}

void Tleh011101::DoMouseMove(PaneEvent& event) {
  if (panes_.SectionOf(event.PaneIndex) == VolumeAxis)
    event.Pane.SetCursor(IsOnIndustry(event) ? ui::Cursor::Hand : ui::Cursor::Default);
  if (event.Mouse.shift & ui::kLeftButton) MoveCursorTo(event);
}

void Tleh011101::DoClick(PaneEvent& event) {
  if (panes_.SectionOf(event.PaneIndex) == Description) Child.DoStkShortcut(TfrmBaseChild::Shortcut::Finance);
}
