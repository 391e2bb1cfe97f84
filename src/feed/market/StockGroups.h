#pragma once
// The numbered groups of security ids, each sorted. Any thread may call.
#include <mutex>

#include "feed/wire/frame.h"

class DayFiles;
class SecurityLists;
class TGxSysFileMgr;

class StockGroups {
 public:
  enum Group {
    kAll,
    kListed,
    kOverTheCounter,
    kCommon,
    kWarrants,
    kFutures,
    kDelisted,
    kEmerging,
    kCoBrand81,
    kCoBrand82
  };
  static Group GetStkGroupIndexOfSet(const ByteSet& leading);

  explicit StockGroups(int count) : groups_(static_cast<std::size_t>(std::max<int>(count, kCoBrand81))) {}
  int Count() const { return static_cast<int>(groups_.size()); }
  TArrayOfString Ids(int group) const;
  void Add(Group group, const std::string& id);

  void CREATE_STKGROUP(TGxSysFileMgr& system_files, const DayFiles& files);  // those of the main feed
  void CREATE_STKGROUP_81(int leading, SecurityLists& lists);

 private:
  void Set(Group group, TArrayOfString ids);

  mutable std::mutex mutex_;  // guards the groups; their number is fixed
  std::vector<TArrayOfString> groups_;
};
