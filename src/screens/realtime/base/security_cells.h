#pragma once
// The texts about one security that the trend screen and the boards share. Each function names the grid of its pane.
#include <functional>

#include "feed/TrTick.h"
#include "screens/realtime/base/cells.h"
#include "screens/realtime/base/security_data.h"

struct CellBox {
  float left, top, width;
};
Cell MakeCell(CellBox box, std::string text, const CellColors& colors, Cell::Align align = Cell::kRight);
// The columns of a line, each as wide as its item of the comma text, and all together `total` cells.
std::vector<CellBox> SampleColumns(std::string_view samples, float total);
std::string SampleFor(const std::string& text);  // as wide as the text, which may hold commas

std::string SignText(float change);                                // "＋", "－" or nothing
std::string VolumeText(const SecurityQuote& quote, float volume);  // lots; an index's is turnover, in 億
float ValueAt(const TArrayOfSingle& series, int index);            // kNoValue outside

Cells StockQuoteCells(const SecurityQuote& quote);                        // 12 x 7
Cells StockBookCells(const SecurityQuote& quote, const OrderBook& book);  // 13 x 5
// 11 x 2. The cursor counts minutes after 09:00.
Cells StockReadoutCells(const SecurityQuote& quote, ui::Color name_color, float capital, const MinuteSeries& minutes,
                        int cursor);
Cells TickHeaderCells(const SecurityQuote& quote, ui::Color name_color, float columns);  // columns x 1

// The last trades that fit, oldest first, down one block after the other. One more gives the first its side.
struct TradeBlocks {
  int rows, count = 1;
};
void ForEachShownTrade(std::span<const TrTick> ticks, TradeBlocks blocks,
                       const std::function<void(const TrTick&, float block, float row, ui::Color side)>& show);
inline constexpr int kWideTradeCells = 13, kShortTradeCells = 7;  // of one block
// Time, bid, ask, price and volume.
Cells WideTradeCells(const SecurityQuote& quote, std::span<const TrTick> ticks, TradeBlocks blocks);
enum class TradeTime { Minutes, Seconds };
Cells ShortTradeCells(const SecurityQuote& quote, std::span<const TrTick> ticks, TradeBlocks blocks, TradeTime time);
std::string TradeTimeText(const TrTick& tick, TradeTime time);
