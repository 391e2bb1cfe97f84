#pragma once
// The warning formulas that wait to be calculated, and the thread that takes them one at a time. Any thread may call
// it.
#include <condition_variable>
#include <deque>
#include <functional>
#include <mutex>
#include <optional>
#include <set>
#include <string>
#include <thread>
#include <vector>

struct ToCalcSoc {
  std::string key;  // of the search: warning id and user id
  std::string formula, id;
  int period = 0;
  std::string owner;      // the user id and "|"; "S" in front when a trade brought it about
  unsigned revision = 0;  // of the search: a result for an older one is of no use
};

class ToCalcSocListMgr {
 public:
  using Work = std::function<void(const ToCalcSoc&)>;         // runs on the worker
  using Traded = std::function<void(const std::string& id)>;  // adds the calculations that a trade asks for
  ToCalcSocListMgr(Work work, Traded traded);                 // the worker starts suspended
  ~ToCalcSocListMgr();  // what still waits is written to "WarnChk.TXT" and "WarnLst.TXT"

  // For the decode threads, which must not be held up: the id is only noted. The worker hands it to `Traded` within
  // a few hundredths of a second, also while suspended; QueueTrades does so at once.
  void NoteTrade(std::string_view id);
  void QueueTrades();

  void AddCalcSocObj(ToCalcSoc calculation);  // unless the same security, period and search is waiting
  void CancelCalc(std::string_view owner);    // also those with "S" in front; "": all
  void CancelSearch(std::string_view key);
  int Count() const;

  // These take effect between two calculations. A stopped worker does not start again.
  void SetSuspended(bool suspended);
  void StopWorker();
  void JoinWorker();  // stops it too

 private:
  void CancelIf(const std::function<bool(const ToCalcSoc&)>& cancelled);  // under the lock
  std::optional<ToCalcSoc> GetCalcSocD2ObjInfo();                         // waits for one; none: the worker is to end

  const Work work_;
  const Traded traded_;
  std::mutex handing_over_;   // held during QueueTrades; taken before any other
  mutable std::mutex mutex_;  // guards all below but the thread
  std::condition_variable wake_;
  std::deque<ToCalcSoc> queue_;
  std::set<std::string> check_keys_;  // one for each of the queue
  std::vector<std::string> trades_;
  std::int64_t quiet_naps_ = 0;  // since the last trade
  bool asleep_ = false;          // until woken, not for a nap
  bool suspended_ = true, stopped_ = false;
  std::thread worker_;
};
