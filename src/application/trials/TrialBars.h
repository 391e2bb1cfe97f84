#pragma once
// The bars of one security and period over which a trial may run, and the texts by which the user picks a range of
// them.
#include <string>
#include <string_view>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"

class TrialBars {
 public:
  TrialBars() = default;
  TrialBars(const TArrayOfSingle& newest_first, int period, int opening);  // a minute of the day
  // From the application object, but without today's before the security has traded.
  static TrialBars Of(std::string_view id, int period);

  // Places count from the oldest bar.
  int Count() const { return static_cast<int>(bars_.size()); }
  TArrayOfString Texts() const;            // "113-07-17", of minute bars "1130717 09:05"
  int DefaultStart() const;                // of days, weeks and months the start of the year before last
  int Find(std::string_view typed) const;  // the first bar not before that date, which may be cut short; else the last
  TArrayOfSingle Range(int a, int b) const;  // newest first

  std::string ReportText(PackedDateTime bar) const;  // "1130717", "1130717 09:05"
  bool OfMinutes() const;

 private:
  int MinuteOf(PackedDateTime bar) const;

  std::vector<PackedDateTime> bars_;
  int period_ = 0, opening_ = 0;
};
