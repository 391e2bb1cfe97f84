#pragma once
// The parameters of a request, as the texts that the data service reads.
#include "indicators/formulas/TrCalcParam.h"

inline constexpr std::string_view kAdjustedTag = "RW";  // asks for day bars without ex-rights gaps

TArrayOfString ArgumentsOf(const TrCalcParam& request);  // of its formula token
std::string LiveItemOf(const TrCalcParam& request);      // of a quote field; "": it is a text, not a number
