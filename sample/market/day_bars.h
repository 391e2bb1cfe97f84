#pragma once
// What happened to the cast: day bars, dividends, and the outline of the played day.
#include "sample/market/Market.h"

namespace sample {

// Fills them in for all of the cast, and adds the options.
void LiveThrough(std::vector<Security>& all, const std::vector<TrDateW>& dates, const Recipe& recipe);

float OnGrid(const Security& security, double price);  // the nearest price at which it can be traded
float NextPrice(const Security& security, float price, int direction);
float OptionValue(const Security& option, double underlying, TrDateW today);
TrDateW SettlementDay(int year, int month);  // the third Wednesday
Ymd FrontMonth(TrDateW today);               // of the next contract to be settled; its day means nothing

}  // namespace sample
