#pragma once
// The warning searches of the users. Trades and sweeps are only queued; the worker calculates their formulas, and
// whenever the hits of a search change its user hears of it by an event line. Any thread may call it.
//
// A key is a warning id of eight characters and the user id, up to a "|"; a shorter one is ignored.
#include <atomic>
#include <map>

#include "data_engine/warnings/ToCalcSocListMgr.h"
#include "data_engine/warnings/ToWarnStk.h"

class ToWarnStockMgr {
 public:
  struct Trade {
    bool of_stock;
    float volume = 0;  // known of stocks only
  };
  struct Market {  // called under no lock of this class
    // None: the security has not traded today, or there is nothing to check now.
    std::function<std::optional<Trade>(std::string_view id)> last_trade;
    std::function<float(const ToCalcSoc&)> calculate;  // the value at the newest bar
    std::function<void(const std::string& line)> post_event;
  };
  explicit ToWarnStockMgr(Market market);

  // An empty formula removes the search, the warning id "FFFFFFFF" all of the user's.
  void OpenWarnStk(std::string_view formula, int period_value, std::string_view key, std::string_view comma_ids);

  enum Trades { kNewOfStock, kOthers };                                   // the ticker tells only of the first
  void ProcessWarnStk(std::string_view id, Trades trades = kNewOfStock);  // it has traded
  bool ProcessWarnObj(std::string_view key, std::string_view id_lines);  // true: something was queued or checked

  // A line each; none: no such search. The ticker warning tells each hit only once.
  std::optional<std::string> GetWarnStkRetStkList(std::string_view key);
  void doClrGloWarnStkList();  // a new day

  ToCalcSocListMgr& Pending() { return pending_; }

 private:
  enum class Searches { kTickers, kFormulas, kAll };
  bool Check(Searches which, std::string_view only_key, const std::string& id);
  void DoCalcSocD2ThrdMgr(const ToCalcSoc& calculation);
  void Announce(std::string_view key) const;

  const Market market_;
  std::mutex mutex_;  // guards the next two; taken before the lock of the queue
  std::map<std::string, ToWarnStk, std::less<>> searches_;
  unsigned revision_ = 0;
  std::atomic<bool> has_searches_ = false, has_tickers_ = false;
  ToCalcSocListMgr pending_;  // the last, so that its worker ends first
};
