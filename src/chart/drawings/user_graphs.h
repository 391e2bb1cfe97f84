#pragma once
// All kinds of drawings that the user puts on a chart.
#include "chart/drawings/TGenericDrawGoldPeriod.h"   // IWYU pragma: export
#include "chart/drawings/TGenericDrawLine.h"         // IWYU pragma: export
#include "chart/drawings/TGenericDrawRect.h"         // IWYU pragma: export
#include "chart/drawings/TGenericDrawStockBox.h"     // IWYU pragma: export
#include "chart/drawings/TGenericEditTextLabel.h"    // IWYU pragma: export
#include "chart/drawings/TGenericGraphPriceLabel.h"  // IWYU pragma: export
#include "chart/drawings/TolGraph.h"                 // IWYU pragma: export

// Adds the drawing that a saved line tells of, by its first field; null: no kind of that name, or a note, which charts
// keep apart. The two series are those of TGenericGraphPriceLabel.
ToGraph* AddSavedGraph(TolGraph& list, const TGenericGraphEnv& env, const std::string& line, int series_a,
                       int series_b);
