#pragma once
// How far the chips of the whole market are published. In the evening of a day one kind of files comes after another:
// whom one of them does not name has done nothing that day only if it names others. Any thread may call.
#include <map>
#include <mutex>
#include <optional>

#include "calc_manager/stored/TolFileBuff.h"
#include "foundation/time/TGxUnionDate.h"

class PublishedDays {
 public:
  explicit PublishedDays(TolFileBuff& files) : files_(files) {}

  // The newest day of which any security has a record; one that is not before `wanted` is enough. Without such a day it
  // has read the files of all, and does so again only when one of them has changed.
  TrDateW Newest(HistoryKind kind, TrDateW wanted);

 private:
  struct Known {
    TrDateW newest = 0;
    std::optional<std::uint64_t> all_read;  // as the files were then
    std::int64_t looked_at = 0;
  };
  TolFileBuff& files_;
  std::mutex mutex_;            // held while files are read: others would only read the same
  std::map<int, Known> known_;  // by file type
};
