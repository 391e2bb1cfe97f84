#pragma once
// What the data-file service is made of: its start and end, and what the kernel asks of it.
// ToFilesIMPL and ToKovadata are its fronts.
//
// It is entered from the graphical thread, which makes, starts and frees it, from the kernel's decode threads and from
// those that calculate warnings. It has no lock of its own: each part guards itself.
#include "calc_manager/DataSources.h"
#include "calc_manager/ToKalcDataMgr.h"
#include "calc_manager/stored/HistoryStamps.h"
#include "data_engine/maintenance/Maintenance.h"
#include "data_engine/warnings/ToWarnStockMgr.h"
#include "feed/FeedOwner.h"
#include "feed/ToShareMem.h"

class ToSubsMgr;
struct StartOptions;

class DataService : public FeedOwner {
 public:
  DataService();
  ~DataService() override;

  void Start(const StartOptions& options, bool real_time);  // throws when there is no such data root
  void ShutDown();                                          // timers and warnings stop; questions are still answered

  DataSources& Sources() { return sources_; }
  ToKernel* Kernel() const { return sources_.kernel; }  // null: not started, or without real time
  ToShareMem& Exchange() { return exchange_; }
  ToKalcDataMgr& Calculations() { return calculations_; }
  ToWarnStockMgr& Warnings() { return warnings_; }
  Maintenance& Upkeep() { return maintenance_; }

  // A second store, for bulk requests and subscriptions. It exists only once it has been asked for; flags between
  // commas, 0 or 1: leave out bars without volume, minute periods, chip records, all kinds of stocks.
  void ReloadRawData(std::string_view flags);
  ToRawDataMgr* RawData() { return has_raw_data_ ? &raw_data_ : nullptr; }
  ToSubsMgr* Subscriptions() { return has_raw_data_ && Kernel() ? subscriptions_.get() : nullptr; }

  // A digit: the ids of that stock group of the kernel, a line each; so too a list of three or more. Else as it is.
  std::string GetStkGroupText(std::string_view group) const;

  void DisableRankings();  // and with them the calculation of warnings
  void SuspendWarnings(bool suspended);
  TrDateW LastDataDay(HistoryKind kind, std::string_view id);  // 0: no records
  // Changes with anything stored that the lines of that security are calculated from.
  std::uint64_t HistoryStamp(const std::string& id);
  std::uint64_t MarketStamp() { return stamps_.OfAll(); }  // the same for all securities at once

  TrDateW GetPrevTradeDate() override;
  std::optional<TrSTKDATA> GetPreviousDay(const std::string& id, TrDateW before) override;
  float GetCapital(const std::string& id) override;
  TArraysOfSingle GetWeightIndexVolumes() override;
  TArrayOfString GetStkInfoIds() override;
  std::string GetDocText(const std::string& name) override;
  std::optional<SettlementDays> GetSettlementDays() override;
  float GetKalcValue(int code, const std::string& id, TrDateW date, const std::array<float, 4>& parameters) override;
  bool AllKinds() override { return all_kinds_; }
  void ProcessWarnStk(const std::string& id) override;
  void OtherTradesCame(const std::string& id) override;
  void StockListRebuilt() override;
  void CancelCalculations() override;
  void MarketCleared() override;
  bool HasRawDataMgr() override { return has_raw_data_; }
  void RefreshBars(const std::string& id) override;
  void DoUpdateRealClearMkt(const std::string& id) override;
  void TicksMerged(const std::string& id) override;
  void AddToCheckIdList(const std::string& id) override;

 private:
  void StartKernel(const StartOptions& options);
  void HistoryChanged(std::string_view id);
  std::optional<ToWarnStockMgr::Trade> LastTrade(std::string_view id);
  float WarningValue(const ToCalcSoc& calculation);

  DataSources sources_;
  ToShareMem exchange_;
  ToKalcDataMgr calculations_{sources_};
  ToRawDataMgr raw_data_{sources_};
  std::atomic<bool> has_raw_data_ = false, all_kinds_ = true, without_rankings_ = false;
  HistoryStamps stamps_{sources_.files, [this](const std::string& id) {
                          HistoryChanged(id);
                          if (id.empty()) StockListRebuilt();
                        }};
  Maintenance maintenance_;
  ToWarnStockMgr warnings_;
  const std::unique_ptr<ToSubsMgr> subscriptions_;
  std::unique_ptr<LiveMarket> market_;
  std::unique_ptr<ToKernel> kernel_;  // the last, so that it ends first: its threads use all of the above
};
