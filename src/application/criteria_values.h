#pragma once
// The display fields of a screen, computed into its result records.
#include <span>

#include "application/TrFuncParam.h"

struct TrKovaFile;

struct CriteriaColumn {
  int position = 0;     // the value slot; only 0 to 23 are computed
  std::string group;    // whose criteria the formula refers to
  std::string formula;  // "": a column of texts
};

// Empties the 24 value slots of each record that is there, then fills those of the columns with their values at the
// parameters' end date and period.
void FillValuesOfCriteria(std::span<TrKovaFile* const> records, std::span<const CriteriaColumn> columns,
                          const TrFuncParam& parameters);
