#pragma once
// The system lists as the data service reads them: read again when their file changes, and with the answers that are
// put together from several. Any thread may call it.
#include <map>
#include <memory>
#include <mutex>
#include <optional>
#include <vector>

#include "calc_manager/stored/FileWatch.h"
#include "records/layouts/list_records.h"

class TGxSysFileMgr;
class ToIDedFile;

class SystemLists {
 public:
  explicit SystemLists(std::shared_ptr<TGxSysFileMgr> manager) : manager_(std::move(manager)) {}
  const std::shared_ptr<TGxSysFileMgr>& Manager() const { return manager_; }

  std::shared_ptr<ToIDedFile> List(int type);  // a file_type; nullptr: there is none, or it cannot be read
  void Rebuild(bool without_warrants);         // all lists anew; the flag also leaves bonds out of StockInfo

  std::optional<TrRealStkE26File> Security(std::string_view id);
  std::optional<TrNdxIdLst> Index(std::string_view id);
  std::optional<TrFutureAll> Contract(std::string_view id);
  std::string DisplayName(std::string_view id);  // "": no list has it
  float GetCapital(std::string_view id);         // in 億 * 100; 0: not known
  std::shared_ptr<const std::vector<TrStkInfoRec>> GetStkInfoRecs();

 private:
  bool ChangedOnDisk(int type);

  const std::shared_ptr<TGxSysFileMgr> manager_;
  std::mutex mutex_;  // guards all below; the manager is never called under it
  std::map<int, FileWatch> watches_;
  bool without_warrants_ = false;
  std::shared_ptr<ToIDedFile> info_securities_, info_capitals_;  // what `info_` was made of
  std::shared_ptr<const std::vector<TrStkInfoRec>> info_;
};
