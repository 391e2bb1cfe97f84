#pragma once
// Screening one security by a list of conditions.
#include <string_view>

#include "security_calc/Evaluation.h"

struct ConditionBase {
  int base = -1;  // the first member of its family; -1: none
  int period = Period::kDay;
};
ConditionBase GetCDBaseCode(int code);

// The labels of those lines "label=parameters=CD1004=name" that hold at the evaluation's newest bar, each condition on
// the days, weeks or months that it is made for.
TArrayOfString MatchConditionList(Evaluation& evaluation, std::string_view list);
