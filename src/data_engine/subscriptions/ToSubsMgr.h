#pragma once
// Subscribed warnings, for clients of the data service: they send commands, drive the checks and fetch the hits. The
// texts are told in subs_text.h. The user's own warnings do not come this way.
//
// Any thread may call it, once the service has a kernel and its raw data. The registry is locked for one security at a
// time, so that commands and the kernel's notices get in between.
#include <atomic>
#include <mutex>
#include <unordered_set>

#include "data_engine/subscriptions/SubsView.h"
#include "data_engine/subscriptions/ToSubsCri.h"

class DataService;

class ToSubsMgr {
 public:
  explicit ToSubsMgr(DataService& service) : service_(service) {}

  // ---- The registry
  // Lines "SUBSCRIBE;single", "SUBSCRIBE#composite", "UNSUBSCRIBE;either" and "UNSUBSCRIBE;ALL"; the first line's
  // separator holds for all. Answers those that were accepted.
  std::string SubscribeK1000(std::string_view commands);
  // Subscribes each line as a single criterion; without lines cancels all single ones. Answers those subscriptions.
  std::string InitK1000(std::string_view lines);
  void SaveCriList();  // for diagnosis: six files "L....TXT"

  // ---- Checks. A record is "hhmmssnnn,id,price,hits..."; that of a future has no price.
  TArrayOfString DoCheckWarn(const TArrayOfString& ids);
  void GetCheckIdList();            // of the stocks that have traded, for half a second at most; into the hit buffer
  enum class Pass { kDue, kWash };  // kWash: every composite criterion, due or not, and how long that took
  void ProcessSubsCalcPeriod(Pass pass);  // of the criteria with a period; into the hit buffer
  std::string GetCheckWarnList();         // empties the hit buffer: records, each followed by CR

  // ---- What the kernel tells
  void AddToCheckIdList(const std::string& id);
  void TicksMerged(const std::string& id);
  void MarketCleared();

 private:
  struct Request;
  std::optional<Request> Parse(const std::string& subscription);
  bool RunCommand(const std::string& verb, char separator, const std::string& rest);
  bool AddSubsCri(const std::string& subscription);
  bool AddSubsCriComp(const std::string& subscription);
  bool DecSubsCri(const std::string& subscription);
  bool DecSubsCriComp(const std::string& subscription);
  void Watch(const std::string& id, const std::string& criterion);
  void DropUnsubscribed();

  std::optional<SubsView> View(const std::string& id);  // none: no stock or future, or the market is being cleared
  bool IsTradingDay();
  TArrayOfString Check(const std::string& id, bool testing);
  void TraceCounts(const Civil& now);
  TArrayOfString ChkWarnStk(const SubsView& stock, DueMode mode, bool testing);
  TArrayOfString ChkWarnStkComp(const SubsView& stock, bool testing);
  TArrayOfString ChkWarnFut(const SubsView& contract);
  TArrayOfString CheckPeriodicSingles(bool testing);
  void CheckPeriodicComposites(Pass pass);
  int ChkWarnStkCompBatch(const ToSubsCriComp& criterion);
  void Push(const TArrayOfString& records);

  DataService& service_;
  std::atomic<bool> has_subscriptions_ = false;
  std::atomic<std::int64_t> next_pass_ = 0;  // ticks; ahead only while a periodic pass runs

  std::mutex cycle_mutex_;  // held by the check cycle, whose are the next three
  TArrayOfString batch_;
  std::size_t cursor_ = 0;
  int test_second_ = -1;

  std::mutex mutex_;  // guards the next four; the kernel and the raw data are asked under it
  TolSubsCri<ToSubsCri> singles_;
  TolSubsCri<ToSubsCriComp> composites_;
  int last_periodic_minute_ = 0, traced_minute_ = -1;

  std::mutex queue_mutex_;  // guards the rest; nothing is called under it
  TArrayOfString traded_;   // in the order of arrival
  std::unordered_set<std::string> traded_index_;
  std::string hits_;
};
