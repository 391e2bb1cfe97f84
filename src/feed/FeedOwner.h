#pragma once
// What the kernel asks of the data service, and tells it. The defaults are those of a program without history files
// and calculations.
//
// Any thread may call, also while the kernel is being made or freed. No security's lock is held then, so the owner may
// ask the kernel anything; but decode threads hold the lock that packets, the rebuild of the lists and the market clear
// share. Hence the owner holds no lock of its own while it calls one of these three, and notices return soon.
#include <array>
#include <optional>
#include <string>

#include "foundation/time/TGxUnionDate.h"
#include "records/layouts/history_records.h"

struct SettlementDays {  // the next two of the futures exchange
  int this_month = 0, next_month = 0;
  std::string first, second;  // as the calendar writes them
};

class FeedOwner {
 public:
  virtual ~FeedOwner() = default;

  virtual TrDateW GetPrevTradeDate() { return 0; }  // the newest day in the history of the weighted index
  // The newest day record of a security before that date; before 0: the newest of all.
  virtual std::optional<TrSTKDATA> GetPreviousDay(const std::string& /*id*/, TrDateW /*before*/) { return {}; }
  virtual float GetCapital(const std::string& /*id*/) { return 0; }
  // The five-minute volumes of the weighted index, a series for each of the first three records of its file.
  virtual TArraysOfSingle GetWeightIndexVolumes() { return {}; }
  virtual TArrayOfString GetStkInfoIds() { return {}; }  // of the stock-information records, in their order
  virtual std::string GetDocText(const std::string& /*name*/) { return {}; }  // of a document such as "PRODUCT.INX"
  virtual std::optional<SettlementDays> GetSettlementDays() { return {}; }    // from "TAIMEX.DAT"
  // The value of a function code on the day bar of that date.
  virtual float GetKalcValue(int /*code*/, const std::string& /*id*/, TrDateW, const std::array<float, 4>& /*params*/) {
    return kNoValue;
  }
  virtual std::string MapSecuId(const std::string& id) { return id; }  // the alias of a contract to its listed id
  virtual std::string MapSecuIdBack(const std::string& id) { return id; }
  virtual bool AllKinds() { return true; }  // false: stocks of kinds above 3 are neither announced nor backfilled

  virtual void ProcessWarnStk(const std::string& /*id*/) {}   // a stock has a new trade or price; must only queue
  virtual void OtherTradesCame(const std::string& /*id*/) {}  // earlier ones, or not a stock's; must only queue
  virtual void StockListRebuilt() {}
  virtual void CancelCalculations() {}  // the market clear begins
  virtual void MarketCleared() {}       // it is about to end: time to forget hits, conditions and live bars

  // Only while there is a raw-data manager does the kernel call those below.
  virtual bool HasRawDataMgr() { return false; }
  virtual void RefreshBars(const std::string& /*id*/) {}           // it has new ticks, or a minute has passed
  virtual void DoUpdateRealClearMkt(const std::string& /*id*/) {}  // its reference or limit prices have changed
  virtual void TicksMerged(const std::string& /*id*/) {}  // earlier ticks came: reload its bars, reset its conditions
  virtual void AddToCheckIdList(const std::string& /*id*/) {}  // a stock traded or paused: check its subscriptions
};
