#include "screens/chart/Tleh0108.h"

#include "application/TolStkGrpMgr.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/time/period_names.h"
#include "screens/base/Screen.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/panes/ChartPane.h"

void Tleh0108::DrawPane0(ToPict& pane) {
  auto& screen = static_cast<TfrmFunc0108&>(Screen);
  // The window may have been given another security behind the chart's back.
  if (Screen.FuncType != kMultiChartScreen && Child.Screen() == &Screen && Child.StkID() != Screen.GetFuncStockId())
    screen.LoadStock(std::string(Child.StkID()));
  pane.SetHint(KOVA().Groups().GetStkName(screen.Chart().Active().Code(), StkName::Long));
  TGxDRAW::SetColumnWidths(pane, TitleTemplate(Screen.FuncType >= kBrokerChartScreen));
}

void Tleh0108::CellTextPane0(const TrCellTextEvent& cell, TrTextRectInfo& info) {
  ChartPane& pane = static_cast<Tlo0108&>(Layout).Active();
  const TrDispInfo& record = pane.Record;
  const bool with_broker = Screen.FuncType >= kBrokerChartScreen;
  if (cell.Column > kTitleName) return FillCell(info, TitleCell(pane.CursorBar(), cell.Column));
  if (cell.Column == kTitlePeriod)
    return FillCell(info, {with_broker ? "" : TGxU::PeriodName(0, record.PeriodIndex), ui::kRed});

  const bool long_code = !with_broker && KOVA().Groups().CheckIsOptionObj(pane.Code());  // it takes the name's place
  if (cell.Column == kTitleName)
    return FillCell(info, {long_code ? kOwnerDraw : record.Name(), GetStockColor(pane.Code()), ChartCell::kLeft});
  if (long_code) info.F_rRect.right = cell.Pane.Tabular.GetCellRect(cell.Item, kTitleName).right;
  FillCell(info, with_broker ? ChartCell{record.BrokerName.str(), ui::kAqua, ChartCell::kLeft}
                             : ChartCell{pane.Code(), ui::kAqua});
}
