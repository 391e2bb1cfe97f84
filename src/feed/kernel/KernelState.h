#pragma once
// All that stands behind ToKernel. The operations are in the files of their topics.
#include <map>

#include "feed/ToKernel.h"
#include "feed/decoders/TGxPKTE26.h"
#include "feed/kernel/BackgroundResend.h"
#include "feed/kernel/BarRefresh.h"
#include "feed/kernel/ToDCodeThrd.h"
#include "feed/market/SideStores.h"
#include "feed/market/StockGroups.h"
#include "feed/market/ToSortedStkMgr.h"
#include "feed/securities/SecurityLists.h"
#include "foundation/threads/Loop.h"

void LogTime(std::string_view line);  // "TIMEPKT.TXT": what the hosts said of the time, and what came of it

// The index of each board. Its file also tells for which days the board's history has been downloaded.
inline constexpr const char *kExchangeIndex = "0000", *kOtcIndex = "00000";

struct KernelState {
  KernelState(FeedOwner& owner, TGxSysFileMgr& system_files, ToShareMem& exchange, const KernelOptions& options);

  // life_cycle.cpp
  void Start(const ByteSet& leading);
  void End();
  void SetLeadingSet(const ByteSet& leading);
  ByteSet LeadingSet() const;
  bool Accepts(int leading) const { return LeadingSet()[static_cast<std::size_t>(leading)]; }
  void DO_CREATE_STOCKLIST();
  void RecreateRealStk();  // the same for a new catalogue, while the connections wait; the screens are told
  void doOnTimer_RsndReqStkList();
  void doOnTimer_RawData();
  void WriteToKeep(std::string_view message);
  // trials.cpp
  void EndTrials();
  // market_clear.cpp
  void CheckClearMarket(int connection);
  void BeginNewDay(int connection);  // unless it has begun, or its hour has not come
  bool ClearTheRealMarket();
  void CheckLostDays();
  // saving.cpp
  void SaveAllListsAndTicks();
  void SaveFuturesOfNewDecimals();
  void SaveAllStores();
  void SaveAtEnd();
  void LoadBidAskVol();
  // dispatch.cpp
  void Dispatch(ByteView frame, const ToDCodeThrd& from);
  // market_stats.cpp
  void BuildTradeShareCurve();

  void PostEvent(const std::string& event) { context.exchange.doWriteEvent(event); }

  FeedContext context;
  TGxSysFileMgr& system_files;
  const bool index_series;
  std::atomic<bool> rankings_on, futures_on{true}, cease_decode{false};
  std::atomic<bool> decoded{false};         // a packet has come in this run
  std::atomic<bool> lost_days_told{false};  // today
  std::atomic<int> clear_time{825};         // hhmm
  std::atomic<bool> date_came_late{true};  // behind that hour, so that the clear has not waited for it; also at a start

  // The market lock: held while a packet is applied, the lists are loaded, or the market is cleared. Queries never wait
  // for it. It guards the next two.
  std::recursive_mutex market;
  std::uint32_t packet_counts[256]{};
  int packets_dumped = 0;

  SecurityLists lists{context, system_files};
  SideStores side{context.files};
  ToSortedStkMgr rankings{lists.stocks, context.exchange};
  StockGroups groups;
  OptionParameters option_parameters;
  CoBrandScales co_brand_scales;
  TGxPKTE26 transfers;
  BackgroundResend resend{*this};
  RequestStamp intl_tick_stamps[3]{RequestStamp(15), RequestStamp(15), RequestStamp(15)};
  RequestStamp intl_close_stamps[6]{RequestStamp(15), RequestStamp(15), RequestStamp(15),
                                    RequestStamp(15), RequestStamp(15), RequestStamp(15)};
  BarRefresh bar_refresh{context.owner};
  DecodeThreads decoders{*this};
  std::atomic<std::size_t> previous_days_read{std::numeric_limits<std::size_t>::max()};  // of the stock list
  Bytes saved_bid_ask;                                                                   // under DayFiles::Writing

  mutable std::mutex mutex;  // guards those below; nothing is called under it
  ByteSet leading;
  std::string keep_log;
  TArrayOfSingle share_curve;               // how much of a day's turnover is usually done by each minute
  std::optional<TArrayOfString> stock_ids;  // of the owner's stock information
  std::map<std::string, std::string> product_names;

  // The graphical thread's own.
  std::unique_ptr<Loop::Timer> second_timer, raw_data_timer;
  int seconds_run = 0;
  // Of the close and what comes behind it: the trades until 15:00, and the whole day for whoever connects late.
  RequestStamp saving_stamp{600};
  std::string saved_decimals;  // a character for each future

 private:
  bool IsDayLost();
  TrDateW StoredDay(const char* index, TrDateW before);  // the newest one; 0: none
  bool IsOtcBehind();
  bool IsReferenceUnknown();
  void TellOfLostDays();
  void LoadFeed(int leading);
  void ReloadStocks();
  void Do_Read_PreStkData();
  void WriteKeepResult();
  void SaveBidAskVol();
};
