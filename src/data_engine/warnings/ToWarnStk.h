#pragma once
// One warning as the data service knows it: a formula, the securities that it watches, and those for which it holds.
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

class ToWarnStk {
 public:
  // Another formula, period or list makes it another search: its hits go.
  void Define(std::string_view formula, int period, std::string_view comma_ids, unsigned revision);
  void ClearResult(unsigned revision);

  const std::string& Formula() const { return formula_; }
  int Period() const { return period_; }
  unsigned Revision() const { return revision_; }
  // Without a list: all stocks whose ids have four characters.
  bool Watches(std::string_view id, bool is_stock) const;
  int VolumeThreshold() const { return volume_threshold_; }  // of the ticker warning; below 1: it never holds

  bool SetHit(std::string_view id, bool holds);  // true: that changed the hits
  std::string HitsText() const { return hits_.Text(); }
  void ForgetHits() { hits_.Clear(); }

 private:
  std::string formula_;
  int period_ = 0;
  int volume_threshold_ = -1;
  unsigned revision_ = 0;
  StringList ids_{true}, hits_{true};
};
