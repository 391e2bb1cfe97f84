#pragma once
// The parameters of one calculation of a screen's table.
#include "application/TrFuncParam.h"
#include "foundation/values/TGxCIS.h"

struct TrCalcFilePar : TrFuncParam {
  TrCalcFilePar() = default;
  explicit TrCalcFilePar(const TrFuncParam& parameters) : TrFuncParam(parameters) {}

  std::string Formula;  // the criterion of a screen that screens, for evaluating it here
  std::string CriGrpID = "999999";
  std::string ServerCriterion;  // the same, compiled for the provider's server
  TArrayOfInteger Codes;        // whose values the screen keeps in the result's header
  TArrayOfInteger ColumnIds;    // the code of each value slot; negative: the screen fills it
  TGxCIS::Set RequiredSlots{};  // that a write pass checks
};
