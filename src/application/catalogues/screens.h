#pragma once
// The numbers of the screens that the code names. The titles of all are in screens.inc.

inline constexpr int kHomeScreen = 10000, kNewsScreen = 10600, kEditStartScreen = 20000;
inline constexpr int kHoldersScreen = 10210, kInvestmentsScreen = 10211, kGlossaryScreen = 10221, kEventsScreen = 10222;
inline constexpr int kBrokerStocksScreen = 10300, kStockBrokersScreen = 10302;
inline constexpr int kSearchScreen = 10515, kTrackingScreen = 10516, kStatisticsScreen = 10517,
                     kMultiSearchScreen = 10601, kOwnCandlePatternScreen = 10602, kOwnPricePatternScreen = 10603;
inline constexpr int kChartScreen = 10800, kMultiChartScreen = 10801, kBrokerChartScreen = 10802,
                     kDealerChartScreen = 10803;
inline constexpr int kWatchListScreen = 11000, kCategoryQuotesScreen = 11001, kRankedQuotesScreen = 11002,
                     kWarningRecordsScreen = 11005;
inline constexpr int kTrendScreen = 11101, kHotStocksScreen = 11111, kOptionsScreen = 11120, kCrossRatesScreen = 11121;

constexpr bool IsChartScreen(int screen) { return screen >= kChartScreen && screen <= kDealerChartScreen; }
constexpr bool IsQuoteListScreen(int screen) { return screen >= kWatchListScreen && screen <= kWarningRecordsScreen; }
