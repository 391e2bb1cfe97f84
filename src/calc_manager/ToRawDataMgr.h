#pragma once
// The calculation objects of the securities used last, loaded from the history files as they are needed. Any thread may
// call it. An object whose files have changed is replaced; one that was handed out stays whole.
#include <atomic>
#include <list>
#include <mutex>
#include <unordered_map>

#include "calc_manager/stored/FileWatch.h"
#include "security_calc/CalcStore.h"

struct DataSources;

class ToRawDataMgr : public CalcStore {
 public:
  explicit ToRawDataMgr(DataSources& sources) : sources_(sources) {}

  struct Options {
    bool skip_bars_without_volume = false, minute_periods = true, chips = true;
  };
  void Reload(Options options);  // empty again

  // With today's bars as they are now. Null: it is no id.
  std::shared_ptr<ToSecuRawData> FindSecuData(std::string_view id) override;
  // The same for a walk over many securities: one that is not kept yet does not push out those that are.
  std::shared_ptr<ToSecuRawData> Borrow(std::string_view id);

  void RefreshIfLoaded(std::string_view id);  // its bars of today
  void Drop(std::string_view id = {});        // without an id: all

  Bytes ReadRecords(std::string_view id, int type, int period) override;
  TarZdtStkData ReadSlots(std::string_view id, int period) override;
  std::shared_ptr<const DaySet> ChipDays(std::string_view id, int family) override;
  std::string WeightIndexId() override;
  bool SkipsBarsWithoutVolume() override { return skip_; }
  float CapitalTotal(int market) override;
  LiveMarket* Market() override;

 private:
  struct Kept {
    std::string id;
    std::shared_ptr<ToSecuRawData> security;
    std::shared_ptr<const void> lists;  // the stock information that its capital and kind come from
    std::vector<FileWatch> files = {};
    std::size_t weight = 0;
  };
  std::shared_ptr<ToSecuRawData> Loaded(const std::string& id);
  std::shared_ptr<ToSecuRawData> Make(const std::string& id);
  void NoteRead(std::string_view id, FileWatch file, std::size_t bytes);
  void Weigh(Kept& kept, std::size_t bytes);
  void Erase(std::list<Kept>::iterator kept);

  DataSources& sources_;
  std::atomic<bool> skip_ = false, minute_periods_ = true, chips_ = true;
  std::mutex mutex_;      // guards all below; neither an object nor the market is called under it
  std::list<Kept> kept_;  // the one used last in front
  std::unordered_map<std::string, std::list<Kept>::iterator> by_id_;
  std::size_t weight_ = 0;
};
