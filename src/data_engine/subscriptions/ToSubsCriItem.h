#pragma once
// One condition of a single criterion, "code,period,operator,values...", and what it remembers of each security.
// Work on history is done once, by the reset, and kept as a threshold, so that the check of a trade is cheap.
#include <map>
#include <optional>
#include <string>

#include "foundation/Series.h"

struct SubsView;

struct SubsTerms {
  int period = 0, op = 0;                    // the operators of TGxU::TestCondition
  std::vector<std::optional<float>> values;  // none: it is no number

  float a(std::size_t i, float otherwise = 0) const {
    return i < values.size() ? values[i].value_or(otherwise) : otherwise;
  }
  int n(std::size_t i = 0, float otherwise = 0) const { return RoundToInteger(a(i, otherwise)); }
};

struct SubsState {
  bool hit = false;
  float threshold = 0;              // 0: to be prepared at the next check
  float day_high = 0, day_low = 0;  // that the threshold rests on, if it does
  float previous = 0;
  int bar_end = 0;                                              // minute of the day; 0: none
  enum { kNotYet, kReady, kImpossible } preparation = kNotYet;  // kNotYet: it may be possible after the first trade

  bool RangeLeft(const SubsView& view) const;
};

class ToSubsCriItem {
 public:
  explicit ToSubsCriItem(std::string_view text);

  int F_WarnNo = -1;  // -1: invalid
  SubsTerms Written;  // futures go by these
  SubsTerms Terms;    // with what the code implies
  std::map<std::string, SubsState> States;

  // Of a stock; nothing for one without a state.
  bool doReset_Warn(const SubsView& stock);      // true: it is ready
  enum Verdict { kFails, kHolds, kHoldsStill };  // kHoldsStill: a crossing that has been reported
  Verdict doCheck_Warn(const SubsView& stock);
};
