#include "data_engine/warnings/ToWarnStk.h"

#include "foundation/text/Text.h"

namespace {

int ThresholdIn(std::string_view formula) {
  constexpr std::string_view kBefore = "瞬間量大於", kAfter = ";[106505,-1,X]";
  const std::size_t start = formula.find(kBefore);
  if (start == formula.npos) return -1;
  formula.remove_prefix(start + kBefore.size());
  const std::size_t end = formula.find(kAfter);
  return end == formula.npos ? -1 : ParseInt(formula.substr(0, end), -1);
}

}  // namespace

void ToWarnStk::Define(std::string_view formula, int period, std::string_view comma_ids, unsigned revision) {
  StringList ids(true);
  for (const std::string& id : Split(comma_ids, ","))
    if (!Trim(id).empty()) ids.Add(Trim(id));
  if (formula == formula_ && period == period_ && ids.Text() == ids_.Text()) return;
  formula_ = formula, period_ = period, ids_ = std::move(ids);
  volume_threshold_ = ThresholdIn(formula);
  ClearResult(revision);
}

void ToWarnStk::ClearResult(unsigned revision) {
  hits_.Clear();
  revision_ = revision;
}

bool ToWarnStk::Watches(std::string_view id, bool is_stock) const {
  return ids_.Empty() ? is_stock && id.size() == 4 : ids_.IndexOf(id) >= 0;
}

bool ToWarnStk::SetHit(std::string_view id, bool holds) {
  const int place = hits_.IndexOf(id);
  if (holds == (place >= 0)) return false;
  if (holds)
    hits_.Add(std::string(id));
  else
    hits_.Delete(place);
  return true;
}
