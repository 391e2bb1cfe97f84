#pragma once
// Warnings for one stock that need no formula: a comparison from a list, and a number.
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

// Lines "caption=template" of "PVWARN.LST" beside the program, which is written when missing: users may add their own.
StringList LoadAlertComparisons();

// The end of a criterion's record, "security;name;formula". In the template "%s" is the stock, and "%.2f" and its like
// the number, without zeros at the end of its decimals.
std::string FillAlertTemplate(std::string_view text, std::string_view stock, double number);
