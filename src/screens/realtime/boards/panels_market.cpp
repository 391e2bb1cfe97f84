// The tables on the state of a market.
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "screens/base/cells/cell_text.h"
#include "screens/realtime/boards/board_values.h"
#include "screens/realtime/boards/panels.h"

namespace {

namespace of_market = live::of_market;

const StockMarket& MarketOf(const BoardPanel& panel) {
  return panel.Argument(0) == kOtcMarket.index_id ? kOtcMarket : kListedMarket;
}

Cell Label(float left, float row, float width, std::string text, Cell::Align align = Cell::kCentre) {
  return {left, row, width, std::move(text), ui::kYellow, {}, align};
}

std::string Amount(float value) { return AbsoluteText(kTwoDecimals, value); }
std::string Sign(float value) { return !HasValue(value) ? "" : value >= 0 ? "＋" : "－"; }

void AddIndexRow(Cells& cells, float row, const std::string& caption, float index, float reference,
                 Cell::Align amounts) {
  const PriceChange change(index, reference);
  const ui::Color color = change.Color();
  cells.insert(cells.end(), {Label(0, row, 4, caption),
                             {4, row, 4, Amount(index), color},
                             {8.25, row, 1, Sign(change.amount), color},
                             {9.25, row, 2.75, Amount(change.amount), color, {}, amounts},
                             {12.25, row, 1, Sign(change.percent), color},
                             {13.25, row, 2.5, PercentText(kTwoDecimals, change.percent), color, {}, amounts}});
}

float Quotient(float dividend, float divisor) {
  return HasValue(dividend) && HasValue(divisor) && divisor != 0 ? dividend / divisor : 0;
}

}  // namespace

Cells MainIndexCells(const PanelView& view) {
  const StockMarket& market = MarketOf(view.panel);
  const float time = LatestValues("", {market.Code(of_market::kRecordTime)}, kNoValue)[0];  // hhmmss
  const int minute = ToInteger(time) / 100;
  const TArrayOfSingle values =
      LatestValues(view.panel.Argument(0), {live::kLast, live::kReference, market.Code(of_market::kTurnover)});
  Cells cells{Label(0, 0, 4, "昨收指數"),
              {4, 0, 4, Amount(values[1]), ui::kLime},
              {9,
               0,
               5.5,
               minute > 0 ? Format("%2.2d:%2.2d", minute / 100, minute % 100) : "",
               ui::kWhite,
               {},
               Cell::kRight,
               1.5},
              Label(0, 2, 4, "成交總值"),
              {4.25, 2, 4, Amount(values[2]), ui::kWhite},
              Label(8.35f, 2, 2.5, "億元", Cell::kLeft)};
  AddIndexRow(cells, 1, market.index_name, values[0], values[1], Cell::kLeft);
  return cells;
}

Cells ClassicGroupCells(const PanelView& view) {
  Cells cells;
  const TArrayOfString& pairs = view.panel.arguments;
  for (std::size_t i = 0; i + 1 < pairs.size(); i += 2) {
    const TArrayOfSingle values = LatestValues(pairs[i], {live::kLast, live::kReference});
    AddIndexRow(cells, static_cast<float>(i / 2), pairs[i + 1], values[0], values[1], Cell::kRight);
  }
  return cells;
}

Cells BreadthCells(const PanelView& view) {
  constexpr struct {
    const char *left, *right;
    ui::Color color;
  } kRows[] = {{"上漲", "漲停板", ui::kRed}, {"下跌", "跌停板", ui::kAqua}, {"平盤", "未成交", ui::kWhite}};
  Cells cells;
  int code = MarketOf(view.panel).Code(of_market::kRising);  // the six follow each other
  float row = 0;
  for (const auto& [left, right, color] : kRows) {
    const TArrayOfSingle counts = LatestValues("", {code, code + 1});
    cells.insert(cells.end(), {Label(0, row, 2.25, left),
                               {2.5, row, 2.5, TGxU::FormatByCode(kNoDecimals, counts[0]), color},
                               Label(5, row, 1.25, "家"),
                               Label(7.25, row, 3.25, right),
                               {10.75, row, 2.5, TGxU::FormatByCode(kNoDecimals, counts[1]), color},
                               Label(13.25, row, 1.25, "家")});
    code += 2, ++row;
  }
  return cells;
}

Cells SectorListCells(const PanelView& view) {
  const TArrayOfSingle turnovers = LatestValues("", {of_market::kTurnover, kOtcMarket.Code(of_market::kTurnover)});
  const TArrayOfString& pairs = view.panel.arguments;
  Cells cells;
  for (std::size_t i = 0; i + 1 < pairs.size(); i += 2) {
    const StockMarket* const market = MarketOfCode(pairs[i]);
    if (!market) continue;
    const TArrayOfSingle values = LatestValues(pairs[i], {live::kLast, live::kReference, live::kVolume});
    const PriceChange change(values[0], values[1]);
    const float row = static_cast<float>(i / 2);
    const float share = HasValue(values[2]) ? 100 * Quotient(values[2], turnovers[market->otc]) : kNoValue;
    const ui::Color color = change.Color();
    cells.insert(cells.end(), {Label(0, row, 3, pairs[i + 1]),
                               {3.25, row, 1, Sign(change.amount), color},
                               {4.25, row, 2.5, PercentText(kTwoDecimals, change.percent), color},
                               {7, row, 3.25, Amount(values[2]), color},
                               Label(10.25, row, 1.25, "億", Cell::kRight),
                               {11.75, row, 3, PercentText(kTwoDecimals, share), color}});
  }
  return cells;
}

Cells OrderStatisticsCells(const PanelView& view) {
  constexpr int kNone = -1;
  constexpr struct {
    const char* name;
    int lots, orders, average;  // without an average: at a limit, and known of the listed market only
  } kPairs[] = {{"委買", of_market::kBidLots, of_market::kBidOrders, of_market::kLotsPerBid},
                {"委賣", of_market::kAskLots, of_market::kAskOrders, of_market::kLotsPerAsk},
                {"成交", of_market::kTradedLots, of_market::kTrades, of_market::kLotsPerTrade},
                {"漲停買進", of_market::kBidLotsAtLimitUp, of_market::kBidOrdersAtLimitUp, kNone},
                {"漲停賣出", of_market::kAskLotsAtLimitUp, of_market::kAskOrdersAtLimitUp, kNone},
                {"跌停買進", of_market::kBidLotsAtLimitDown, of_market::kBidOrdersAtLimitDown, kNone},
                {"跌停賣出", of_market::kAskLotsAtLimitDown, of_market::kAskOrdersAtLimitDown, kNone}};
  const StockMarket& market = MarketOf(view.panel);
  Cells cells;
  float row = 0;
  for (const auto& [name, lots, orders, average] : kPairs) {
    TArrayOfSingle values(3, 0);
    if (average != kNone || !market.otc)
      values = LatestValues(view.panel.Argument(0), {market.Code(lots), market.Code(orders), market.Code(average)});
    if (average == kNone) values[2] = Quotient(values[0], values[1]);
    cells.insert(cells.end(), {Label(0, row, 6, std::string(name) + "張數", Cell::kLeft),
                               {6.25, row, 4.75, TGxU::FormatByCode(kWholeOrBlank, values[0]), ui::kRed},
                               Label(0, row + 1, 6, std::string(name) + "筆數", Cell::kLeft),
                               {6.25, row + 1, 4.75, TGxU::FormatByCode(kWholeOrBlank, values[1]), ui::kAqua},
                               {11.25, row + 1, 3.25, TGxU::FormatByCode(kThreeOrBlank, values[2]), ui::kWhite}});
    row += 2;
  }
  return cells;
}
