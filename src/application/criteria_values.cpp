#include "application/criteria_values.h"

#include "application/ToKOVA.h"
#include "records/layouts/result_records.h"

void FillValuesOfCriteria(std::span<TrKovaFile* const> records, std::span<const CriteriaColumn> columns,
                          const TrFuncParam& parameters) {
  constexpr int kValueSlots = TrKovaFile::kSlots - 1;  // the last one is the screening flag
  std::vector<TrKovaFile*> rows;
  TArrayOfString ids;
  for (TrKovaFile* record : records) {
    if (!record) continue;
    for (int slot = 0; slot < kValueSlots; ++slot) record->Values[slot] = kNoValue;
    rows.push_back(record);
    ids.push_back(record->Info.Code.str());
  }
  TArrayOfInteger slots;
  std::vector<GroupFormula> formulas;
  for (const CriteriaColumn& column : columns) {
    if (column.position < 0 || column.position >= kValueSlots || column.formula.empty()) continue;
    slots.push_back(column.position);
    formulas.push_back({column.formula, column.group});
  }
  const TArrayOfSingle values = KOVA().GetValuesAt(ids, formulas, parameters.Period, parameters.DateEnd);
  for (std::size_t i = 0; i < values.size(); ++i) rows[i / slots.size()]->Values[slots[i % slots.size()]] = values[i];
}
