#pragma once
// All kinds of drawings that the user puts on a chart.
#include "chart/TGenericDrawGoldPeriod.h"   // IWYU pragma: export
#include "chart/TGenericDrawLine.h"         // IWYU pragma: export
#include "chart/TGenericDrawRect.h"         // IWYU pragma: export
#include "chart/TGenericDrawStockBox.h"     // IWYU pragma: export
#include "chart/TGenericEditTextLabel.h"    // IWYU pragma: export
#include "chart/TGenericGraphPriceLabel.h"  // IWYU pragma: export
#include "chart/TolGraph.h"                 // IWYU pragma: export

// Adds the drawing that a saved line tells of, by its first field; null: no kind of that name, or a note, which charts
// keep apart. The two series are those of TGenericGraphPriceLabel.
ToGraph* AddSavedGraph(TolGraph& list, const TGenericGraphEnv& env, const std::string& line, int series_a,
                       int series_b);
