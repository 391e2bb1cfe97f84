#pragma once
// The texts of the trend of a contract or an index, and of the tick list. Each function names the grid of its pane;
// a cursor counts the minutes after the opening.
#include "screens/realtime/base/security_cells.h"
#include "screens/realtime/trend/TrendData.h"

Cells ContractReadoutCells(const TrendData& data, ui::Color name_color, int cursor);  // 31 x 1
Cells ContractQuoteCells(const TrendData& data);                                      // 33 x 7, with the book
Cells SettlementCells(const TrendData& data);                                         // 4 x 2
Cells PressureReadoutCells(const TrendData& data, int cursor);                        // 4 x 12

Cells IndexTitleCells(const TrendData& data, ui::Color name_color);  // 8 x 1
Cells IndexReadoutCells(const TrendData& data, int cursor);          // 28 x 1
Cells IndexQuoteCells(const TrendData& data);                        // 14 x 4
Cells IndexTradeCells(const TrendData& data);                        // 14 x 20

inline constexpr int kTickListCells = 12;  // of one block
enum class TradeNumbers { Hidden, Shown };
Cells TickListCells(const TrendData& data, TradeNumbers numbers);  // 48 x 25
std::string PageMarkText(int total, int offset);                   // it counts whole pages only
