#pragma once
#include <functional>

#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Form.h"

struct CallingChart {
  int bar_width = 7;
  // While a dialog is still open: the style of a main chart has changed; an indicator of the user's own was saved or
  // deleted.
  std::function<void()> OnStyleChanged = {};
  std::function<void(int number)> OnOwnIndicatorChanged = {};
};

// What a pane shows: its lines, the chart behind them, alert lines and scales; of a custom indicator also its name and
// formulas, which are stored. There is no cancel.
void EditIndicatorComposition(ui::Form* owner, const CallingChart& chart, TrDispInfo& record);
