#pragma once
// From a pane's record to its numbers.
#include "chart/renderers/bar_window.h"
#include "screens/chart/series/PaneLook.h"
#include "screens/chart/series/SeriesStore.h"

// Runs a calculation of that item's line which may take a while.
using SlowWork = std::function<void(int item, const std::function<void()>& work)>;

// Cuts the bars in view out of the store, which fetches what it lacks. Every slot gets `bars.count` elements. An error
// is logged and leaves the slots that were made before it.
void CalcPaneSeries(PaneSlots& slots, SeriesStore& store, const TrDispInfo& record, const PaneLook& look,
                    const BarWindow& bars, const SlowWork& slow = {});

// What an item shows, as a formula for that security and period ("X" and -1: any). No text: there is no such line.
ChartStyle::Formula ItemFormula(const TrDispInfo& record, int item, int period, const std::string& code);

// A field that is dated by records of its own, summed from the newest bar backwards. All are newest first.
TArrayOfSingle TotalByDates(std::span<const float> bars, std::span<const float> dates, std::span<const float> values);
