#pragma once
// What the user may do to the stored data: edit bars, shorten and repair the history, list and delist securities.
// For the graphical thread; Recheck and KeepDays also for one other, and bars cannot be edited while they run.
// A file is changed whole or not at all, and one that cannot be read is left alone.
#include <atomic>
#include <functional>
#include <mutex>
#include <span>
#include <string>

#include "calc_manager/stored/history_names.h"
#include "foundation/time/TGxUnionDate.h"

class StringList;
class SystemLists;
class ToDatedFile;
class TolFileBuff;
struct TrSTKDATA;

class Maintenance {
 public:
  struct Listener {
    std::function<void(std::string_view id)> history_changed;  // "": of any security
    std::function<void()> lists_changed;
  };
  Maintenance(TolFileBuff& files, SystemLists& lists, Listener listener)
      : files_(files), lists_(lists), listener_(std::move(listener)) {}

  struct Outcome {
    enum Code { kDone = 0, kDoneWithLosses = 1, kFileFailed = -1, kRefused = -2 };
    Code code = kDone;
    std::string message = "完成";  // for the user
  };

  // history_upkeep.cpp. Periods: day, week, month.
  bool PutBar(int period, std::string_view id, const TrSTKDATA& bar);
  bool DeleteBar(int period, std::string_view id, TrDateW date);
  // A failure names the first file that it met. Losses are records that could not be kept; their files were copied.
  Outcome Recheck(std::initializer_list<HistoryKind> kinds);

  enum Retention { kSTKDAY, kWEEKDAY, kREALDAY, kBRKDAY, kPQLDAY, kMARDAY };
  int DaysKept(Retention which) const;
  bool KeepDays(Retention which, int count);  // held within its range; false: some file could not be cut
  void Stop() { stopped_ = true; }            // the Recheck or KeepDays that is running fails at its next file

  // listing.cpp
  Outcome List(std::string_view id, std::string_view name);
  Outcome Delist(std::string_view id);
  Outcome DelistKind(int kind);  // of TrStkInfoRec
  Outcome RestoreLists();

 private:
  std::string ChangeFiles(std::span<const HistoryKind> kinds, const std::function<bool(ToDatedFile&)>& change);
  Outcome ChangeDelisted(const std::function<void(StringList&)>& change);

  TolFileBuff& files_;
  SystemLists& lists_;
  const Listener listener_;
  std::mutex changing_;  // held from reading a history file until it is written
  std::atomic<bool> stopped_ = false;
  std::atomic<int> days_kept_[kMARDAY + 1] = {};  // 0: not set in this run. They reach the settings only later
};
