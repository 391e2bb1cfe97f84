#pragma once
// The sheets of three rows of six that the program draws itself.
#include "toolkit/Canvas.h"

inline constexpr ui::Size kSheetSize{942, 504};

ui::Canvas DrawPatternSheet(int screen);  // the stored patterns of 10602 (candles) or 10603 (prices); else white
ui::Canvas DrawArrangementSheet();        // the arrangements of a chart's panes
