#pragma once
// Screens by their numbers: the ones that others name, and what the base knows of whole families.
#include <string>

#include "foundation/Series.h"

inline constexpr int kHomeScreen = 10000, kNewsScreen = 10600, kEditStartScreen = 20000;
inline constexpr int kHoldersScreen = 10210, kInvestmentsScreen = 10211, kGlossaryScreen = 10221, kEventsScreen = 10222;
inline constexpr int kBrokerStocksScreen = 10300, kStockBrokersScreen = 10302;
inline constexpr int kTrackingScreen = 10516, kOwnCandlePatternScreen = 10602, kOwnPricePatternScreen = 10603;
inline constexpr int kChartScreen = 10800, kMultiChartScreen = 10801, kBrokerChartScreen = 10802,
                     kDealerChartScreen = 10803;
inline constexpr int kWatchListScreen = 11000, kCategoryQuotesScreen = 11001, kRankedQuotesScreen = 11002,
                     kWarningRecordsScreen = 11005;
inline constexpr int kTrendScreen = 11101, kHotStocksScreen = 11111, kOptionsScreen = 11120, kCrossRatesScreen = 11121;
inline constexpr int kFirstCommand = 1000000;  // from here on a quick code names a menu command
inline constexpr int kWarnedStocksMode = 11;   // the category of the ranked quotes that lists the user's warnings

constexpr bool IsChartScreen(int screen) { return screen >= kChartScreen && screen <= kDealerChartScreen; }
constexpr bool IsQuoteListScreen(int screen) { return screen >= kWatchListScreen && screen <= kWarningRecordsScreen; }
bool IsRealTimeScreen(int screen);

std::string GetScreenHelpLine(int screen);
std::string PatternGroupName(int screen);    // "" outside the pattern screens
TArrayOfInteger DataFamiliesOf(int screen);  // the families of calculation codes on which its results depend
int HistoryGroupOf(int screen);              // a switch inside one group leaves no trace in the history
