#pragma once
// What becomes of a range of bars that the user has marked: its figures, or a criterion that looks for its like. Bars
// count back from the newest.
#include "screens/chart/drawing/DrawingTools.h"

namespace ui {
class Form;
}

TGenericDrawRect& CreateRangeBox(ChartPane& pane, int bar);  // among the pane's overlays, both corners on that bar
// Volume by price for candles; else the holdings or the return that the pane's indicator is about.
void ShowRangeFigures(ui::Form* owner, ChartPane& pane, int newer, int older);

// Asks for name and precision, then adds a pattern to the active criteria group. `lines` are the pane's visible ones
// of the sample's kind.
void MakeLikenessCri(ui::Form* owner, ChartPane& pane, PointerMode sample, std::vector<int> lines, int newer,
                     int older);
