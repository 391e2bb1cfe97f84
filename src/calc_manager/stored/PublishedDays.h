#pragma once
// On which days the chips of the market are there. A kind of records begins later than another, or lacks a day; and in
// the evening one comes after the other. Whom it does not name has done nothing on a day only if it names others then.
// Any thread may call.
#include <map>
#include <mutex>
#include <utility>
#include <vector>

#include "calc_manager/stored/SystemLists.h"
#include "calc_manager/stored/TolFileBuff.h"
#include "security_calc/CalcStore.h"

class PublishedDays {
 public:
  PublishedDays(TolFileBuff& files, SystemLists& lists) : files_(files), lists_(lists) {}

  // Of one board, a TrStkInfoRec::Markets. Its largest companies tell: every group trades some of them each day.
  std::shared_ptr<const DaySet> Of(HistoryKind kind, int market);

 private:
  struct Known {
    std::shared_ptr<const DaySet> days;
    std::shared_ptr<const void> securities;  // of which these are the largest
    std::vector<FileWatch> files;
  };
  TolFileBuff& files_;
  SystemLists& lists_;
  std::mutex mutex_;                            // held while files are read: others would only read the same
  std::map<std::pair<int, int>, Known> known_;  // by file type and board
};
