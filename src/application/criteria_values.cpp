#include "application/criteria_values.h"

#include "application/ToKOVA.h"
#include "records/layouts/result_records.h"

void FillValuesOfCriteria(std::span<TrKovaFile* const> records, std::span<const CriteriaColumn> columns,
                          const TrFuncParam& parameters) {
  constexpr int kValueSlots = TrKovaFile::kSlots - 1;  // the last one is the screening flag
  for (TrKovaFile* record : records) {
    if (!record) continue;
    for (int slot = 0; slot < kValueSlots; ++slot) record->Values[slot] = kNoValue;
    ValueRequest request{.id = record->Info.Code.str(), .period = parameters.Period, .bar = parameters.DateEnd};
    for (const CriteriaColumn& column : columns) {
      if (column.position < 0 || column.position >= kValueSlots || column.formula.empty()) continue;
      request.formula = column.formula;
      request.group = column.group;
      record->Values[column.position] = KOVA().GetValueAt(request);
    }
  }
}
