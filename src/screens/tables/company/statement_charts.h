#pragma once
// The small charts under a table of reports. The rows are those of the chart's years, newest first.
#include <algorithm>
#include <span>

#include "screens/tables/company/statements.h"

class ToPict;

inline int ChartSlots(int rows) { return std::max(12, rows); }  // row i stands in the slot that ends at slots - i
void DrawStatementChart(ToPict& pane, const StatementChart& chart, std::span<const TrKovaFile> rows);
