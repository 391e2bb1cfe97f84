// Lists of the stocks that lead one of the kernel's rankings.
#include <algorithm>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "chart/panes/ToPict.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "screens/base/TfrmFunc.h"
#include "screens/base/ToLEH.h"
#include "screens/realtime/boards/panels.h"
#include "screens/realtime/boards/sort_types.h"

namespace {

struct RankedStock {
  std::string id;
  float price, value;
  TGxU::PriceState state = TGxU::kNoPrice;
  int side = 0, status = 0;
};

// The panel remembers who they are, for a double click.
std::vector<RankedStock> LoadRanking(const PanelView& view, int room) {
  constexpr int kMostLines = 25, kNoFlags = 255;
  std::vector<RankedStock> stocks;
  view.panel.ids.clear();
  for (const std::string& line : Gateway::zGetSortedIdList(view.sort_type)) {
    const TArrayOfString fields = Split(line, ",");
    if (fields.size() != 4 || std::ssize(stocks) >= std::min(room, kMostLines)) continue;
    RankedStock stock{Trim(fields[0]), TGxU::TextToFloat(fields[1]), TGxU::TextToFloat(fields[2])};
    if (const int flags = ParseInt(fields[3], kNoFlags) & 0xFF; flags != kNoFlags) {
      stock.state = static_cast<TGxU::PriceState>(std::min<int>(flags >> 5, TGxU::kNoPrice));
      stock.side = flags >> 3 & 3;
      stock.status = flags & 7;
    }
    view.panel.ids.push_back(stock.id);
    stocks.push_back(std::move(stock));
  }
  return stocks;
}

CellColors ValueColorsOf(const RankingType& type, const RankedStock& stock) {
  switch (type.ink) {
    case RankingType::kYellow:
      return {ui::kYellow};
    case RankingType::kWhite:
      return {ui::kWhite};
    case RankingType::kAroundOne:
      return {TGxU::ColorOfChange(HasValue(stock.value) ? stock.value - 1 : kNoValue)};
    case RankingType::kSide:
      return SideColors(stock.side);
    case RankingType::kSign:
      break;
  }
  return {TGxU::ColorOfChange(stock.value)};
}

}  // namespace

Cells InstantVolumeCells(const PanelView& view) {
  const float width = view.panel.place.Cols - 1;
  Cells cells;
  float row = 0;
  for (const RankedStock& stock : LoadRanking(view, ToInteger(view.panel.place.Rows) / 2)) {
    const ui::Color color = stock.side == kSideAtBid ? ui::kAqua : stock.side == kSideAtAsk ? ui::kRed : ui::kLime;
    cells.push_back({0.3f, row++, width, KOVA().Groups().GetStkName(stock.id), ui::kYellow});
    cells.push_back({0.3f, row++, width, TGxU::FloatToText(0, false, stock.value), color});
  }
  return cells;
}

void DrawRankingTitle(ToPict& pane, const PanelView&) {
  const ui::Rect title = pane.Grid.GetBoxRect(0, 0, static_cast<float>(pane.Grid.Cols()), 1);
  pane.canvas.pen = {ui::kGreen};
  pane.canvas.Line(title.left, title.bottom, title.right, title.bottom);
}

Cells RankingCells(const PanelView& view) {
  constexpr int kValueWidth = 6;
  const RankingType* const type = FindSortType(view.sort_type);
  const float tenth = view.panel.place.Cols / 10;
  Cells cells{{0, 0, 10 * tenth, type ? type->name : "＊＊＊", ui::kWhite, ui::kNavy, Cell::kCentre, 0.85f}};
  if (!type) return cells;
  float row = 1;
  for (const RankedStock& stock : LoadRanking(view, ToInteger(view.panel.place.Rows) - 1)) {
    const CellColors price = GetUpDownColors(0, stock.state), value = ValueColorsOf(*type, stock);
    cells.insert(
        cells.end(),
        {{0,
          row,
          3 * tenth,
          KOVA().Groups().GetStkName(stock.id),
          view.screen.Handler->GetStockColor(stock.id, stock.status),
          {},
          Cell::kLeft},
         {3 * tenth, row, 3 * tenth, HasValue(stock.price) ? Format("%.2f", stock.price) : "", price.font, price.back},
         {6.5f * tenth, row, 3 * tenth, TGxU::FloatToText(type->decimals, true, stock.value, type->plus, kValueWidth),
          value.font, value.back}});
    ++row;
  }
  return cells;
}
