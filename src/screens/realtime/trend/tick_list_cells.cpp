#include "foundation/text/Text.h"
#include "screens/realtime/trend/trend_cells.h"

Cells TickListCells(const TrendData& data, TradeNumbers numbers) {
  const bool numbered = numbers == TradeNumbers::Shown;
  const auto boxes =
      SampleColumns(Format("^,%s,99:99:99,99999.99,^,99999,^", numbered ? "999999" : ""), kTickListCells);
  const SecurityQuote& quote = data.quote;
  const PriceLimits limits = quote.Limits();
  Cells cells;
  const auto add_trade = [&](const TrTick& tick, float block, float row, ui::Color side) {
    const auto at = [&](std::size_t column) {
      return CellBox{block * kTickListCells + boxes[column].left, row, boxes[column].width};
    };
    if (numbered) cells.push_back(MakeCell(at(1), std::to_string(tick.Sequence), {ui::kGray}, Cell::kLeft));
    cells.push_back(MakeCell(at(2), TradeTimeText(tick, TradeTime::Seconds), {ui::kSilver}, Cell::kLeft));
    cells.push_back(MakeCell(at(3), quote.PriceText(tick.Price), limits.ColorsOf(tick.Price)));
    cells.push_back(MakeCell(at(5), VolumeText(quote, tick.VolumeAfter), {side}));
  };
  ForEachShownTrade(data.trades.ticks, {kTickListRows, kTickListBlocks}, add_trade);
  return WithFont(numbered ? 0.8f : 1, std::move(cells));
}

std::string PageMarkText(int total, int offset) {
  const auto page = [](int trades) { return std::max(1, trades / kTickListPage); };
  return Format("%d/%d", page(total + offset + 1), page(total));
}
