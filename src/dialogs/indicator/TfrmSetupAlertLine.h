#pragma once
#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Form.h"

// Value, width, colour and pen style of as many alert lines as the record has.
bool ExecuteSetupAlertLine(ui::Form* owner, TrDispInfo& record);
