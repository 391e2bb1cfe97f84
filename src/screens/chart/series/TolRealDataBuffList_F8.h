#pragma once
// Today's values of the formulas that a chart shows, by time word, so that a tick costs one bar of each instead of the
// whole day. ToKOVA::CalcFormula uses and fills them.
#include <compare>
#include <map>

#include "foundation/Series.h"

struct SeriesKey {
  std::string code;
  int period = 0;
  std::string formula;
  std::string group = "999999";  // of the criteria that the formula refers to
  std::string tag = {};          // broker or dealer codes
  auto operator<=>(const SeriesKey&) const = default;
};

class TolRealDataBuffList_F8 {
 public:
  bool Has(const SeriesKey& key) const { return entries_.contains(key); }
  TArrayOfSingle& Values(const SeriesKey& key);  // for a calculation; a new entry has no values
  void ClearLastValue(const std::string& code);  // of each entry, once between two calculations
  void Remove(const std::string& code);          // "": all

 private:
  struct ToRealDataBuff_F8 {
    TArrayOfSingle values;
    bool cleared = true;
  };
  std::map<SeriesKey, ToRealDataBuff_F8> entries_;
};
