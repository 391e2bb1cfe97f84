#pragma once
// The layout texts that the boards write to their files, without the line of the version.
#include <initializer_list>
#include <string>

struct StockMarket;

std::string ListedSectorsLayout();
std::string OtcSectorsLayout();
std::string MarketStateLayout();

enum class FlowUnit { Volumes = 0, Values = 1 };
std::string LeadingLayout(const StockMarket& market, FlowUnit unit);

// Rankings of the slots from `first_slot` on, four side by side, each with so many rows.
std::string RankingsLayout(int first_slot, std::initializer_list<int> rows);
