#pragma once
// What calculations read: the stored data and the live market.
#include "calc_manager/stored/PublishedDays.h"
#include "calc_manager/stored/SystemLists.h"
#include "calc_manager/stored/TolFileBuff.h"

class LiveMarket;
class ToKernel;

struct DataSources {
  explicit DataSources(std::shared_ptr<TGxSysFileMgr> system_files) : lists(std::move(system_files)) {}

  TolFileBuff files;
  SystemLists lists;
  PublishedDays published{files, lists};

  // Set at the start, before other threads ask.
  std::string weight_id = "0000";
  ToKernel* kernel = nullptr;  // both null: history only
  LiveMarket* market = nullptr;
};
