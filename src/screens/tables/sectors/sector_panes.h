#pragma once
// The panes of the two sector screens. Their lists have a line for each sector, so there are no pages.
#include <memory>

#include "screens/tables/base/TfrmFunc010400.h"

// In the result's header: the weighted index's values of the first two slots.
inline constexpr std::size_t kMarketValuesAt = 224;
inline constexpr int kComparisonList = 1, kTurnoverList = 5;  // the table panes

ToLO* MakeComparisonLayout(TfrmFunc& screen, int sectors);
ToLO* MakeTurnoverLayout(TfrmFunc& screen, int sectors);
std::unique_ptr<ToLEH> MakeComparisonHandler(TfrmFunc010400& screen);
std::unique_ptr<ToLEH> MakeTurnoverHandler(TfrmFunc010400& screen);
