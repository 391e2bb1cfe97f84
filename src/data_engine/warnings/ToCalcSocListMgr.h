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

struct ToCalcSoc {
  std::string key;  // of the search: warning id and user id
  std::string formula, id;
  int period = 0;
  std::string owner;      // the user id and "|"; "S" in front when a trade brought it about
  unsigned revision = 0;  // of the search: a result for an older one is of no use
};

class ToCalcSocListMgr {
 public:
  using Work = std::function<void(const ToCalcSoc&)>;  // runs on the worker
  explicit ToCalcSocListMgr(Work work);                // the worker starts suspended
  ~ToCalcSocListMgr();                                 // what still waits is written to "WarnChk.TXT" and "WarnLst.TXT"

  void AddCalcSocObj(ToCalcSoc calculation);  // unless the same security, period and search is waiting
  void CancelCalc(std::string_view owner);    // also those with "S" in front; "": all
  int Count() const;

  // These take effect between two calculations. A stopped worker does not start again.
  void SetSuspended(bool suspended);
  void StopWorker();
  void JoinWorker();  // stops it too

 private:
  std::optional<ToCalcSoc> GetCalcSocD2ObjInfo();  // waits for one; none: the worker is to end

  const Work work_;
  mutable std::mutex mutex_;  // guards all below but the thread
  std::condition_variable wake_;
  std::deque<ToCalcSoc> queue_;
  std::set<std::string> check_keys_;  // one for each of the queue
  bool suspended_ = true, stopped_ = false;
  std::thread worker_;
};
