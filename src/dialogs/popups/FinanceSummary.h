#pragma once
// The figures of the summary of a stock: three lists of eleven, each with the date of its figures in a last row.
#include <array>
#include <string>

#include "foundation/time/TGxUnionDate.h"

struct FinanceSummary {
  static constexpr int kLists = 3, kRows = 12, kDateRow = 11;
  enum List { kChips, kReports, kBalance };
  struct Row {
    std::string caption;
    int code = 0;
    std::string unit = {};
    TArrayOfString parameters = {};
    std::string text = {};  // of the value; "": it has none
  };

  FinanceSummary();
  void SetFieldDefs(const TArrayOfString& definitions);  // comma texts: list, row, caption, "code,parameters", unit
  void Load(const std::string& id, int period, PackedDateTime date);
  static std::string ValueText(int list, int row, float value);

  std::array<std::array<Row, kRows>, kLists> lists;
  std::string price_text;  // with its day
};
