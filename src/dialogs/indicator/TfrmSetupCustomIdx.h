#pragma once
#include <functional>

#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Form.h"

struct CallingChart {
  int bar_width = 7;
  std::function<void()> OnStyleChanged = {};  // of a main chart, while the dialog is still open
};

// What a pane shows: its lines, the chart behind them, alert lines and scales; of a custom indicator also its name and
// formulas, which are stored. There is no cancel.
void EditIndicatorComposition(ui::Form* owner, const CallingChart& chart, TrDispInfo& record);
