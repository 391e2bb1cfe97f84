#pragma once
// Screens by their numbers: the ones that others name, and what the base knows of whole families.
#include <string>

#include "foundation/Series.h"

inline constexpr int kHomeScreen = 10000, kBrokerStocksScreen = 10300, kStockBrokersScreen = 10302,
                     kScreeningScreen = 10515, kTrackingScreen = 10516, kNewsScreen = 10600,
                     kMultiScreeningScreen = 10601, kOwnCandlePatternScreen = 10602, kOwnPricePatternScreen = 10603,
                     kChartScreen = 10800, kMultiChartScreen = 10801, kBrokerChartScreen = 10802,
                     kWatchListScreen = 11000, kCategoryQuotesScreen = 11001, kRankedQuotesScreen = 11002,
                     kWarningRecordsScreen = 11005, kTrendScreen = 11101, kEditStartScreen = 20000,
                     kEditDayBarsScreen = 20100;
inline constexpr int kFirstCommand = 1000000;  // from here on a quick code names a menu command
inline constexpr int kWarnedStocksMode = 11;   // the category of the ranked quotes that lists the user's warnings

constexpr bool IsChartScreen(int screen) { return screen >= kChartScreen && screen <= 10803; }
constexpr bool IsQuoteListScreen(int screen) { return screen >= kWatchListScreen && screen <= kWarningRecordsScreen; }
bool IsRealTimeScreen(int screen);

std::string GetScreenHelpLine(int screen);
std::string PatternGroupName(int screen);    // "" outside the pattern screens
TArrayOfInteger DataFamiliesOf(int screen);  // the families of calculation codes on which its results depend
int HistoryGroupOf(int screen);              // a switch inside one group leaves no trace in the history
