#pragma once
// All lists of a kernel, and how each is filled from its catalogue and its list file. Those of a feed that is not
// accepted are empty. Loading is for the holder of the market lock.
#include "feed/securities/TolSecu.h"

class TGxSysFileMgr;

class SecurityLists {
 public:
  SecurityLists(FeedContext& context, TGxSysFileMgr& system_files);

  ListOf<ToSecu_STK> stocks;
  ContractList futures, indices;
  ListOf<ToSecu_OPT> options;
  ListOf<ToSecu_EMG> emerging;
  ListOf<ToSecu_ZQ>& CoBrand(int leading) { return co_brands_[leading - kFirstCoBrand]; }
  std::vector<TolSecu*> OfFeed(int leading);
  std::vector<TolSecu*> All();

  std::shared_ptr<Security> Find(SecuType type, std::string_view id);
  std::shared_ptr<Security> FindAny(std::string_view id);
  std::shared_ptr<ToSecu_FUT> FindContract(std::string_view id);  // a future, else an index
  std::shared_ptr<ToSecu_FUT> FindFuture(std::string_view product, int month_year, int key3);

  void LoadStocks();   // stocks that remain keep their quote and ticks
  void LoadFutures();  // as with stocks
  void LoadIndices();
  void LoadOptions();
  void LoadEmerging();
  void LoadCoBrand(int leading);  // as with stocks

 private:
  FeedContext& context_;
  TGxSysFileMgr& system_files_;
  ListOf<ToSecu_ZQ> co_brands_[3];
};

struct TrCoBrandListRec {  // of "REALSTK.81" and its like
  FixedText<12> Id;
  FixedText<39> Name;
  std::uint8_t Flags;
  std::uint8_t Unused[2];
  I16 Scale;
};
static_assert(sizeof(TrCoBrandListRec) == 56);
