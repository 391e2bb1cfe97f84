#pragma once
// The dialogs for the style of a chart type. One that is confirmed stores the style at once and answers true; a type
// without a style opens none.
#include <string>

#include "toolkit/Form.h"

// Lines, bars, dots and arrows. The basic ones of the first three have the line's own colour, and edit that too.
bool EditLineStyle(ui::Form* owner, int chart_type, int bar_width, ui::Color& of_line);
// Candles, OHLC bars, two-colour bars and ribbons; the preview shows that security.
bool EditMainChartStyle(ui::Form* owner, int chart_type, const std::string& id);
