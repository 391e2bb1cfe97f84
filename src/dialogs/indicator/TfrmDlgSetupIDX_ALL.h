#pragma once
#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Form.h"

// Parameters, colours, chart types and options of an indicator's lines. When it is confirmed the record changes and the
// colours are stored; styles and names that were changed on the way stay in any case.
bool ExecuteSetupIndicator(ui::Form* owner, int bar_width, TrDispInfo& record);
