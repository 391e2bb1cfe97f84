#pragma once
// The option products that the feed knows, and the chain of one product and month.
#include <vector>

#include "feed/TOptObj.h"
#include "foundation/Series.h"

class ReferenceTables;
struct HeldService;

class OptionLists {
 public:
  OptionLists(const HeldService& service, ReferenceTables& tables) : service_(service), tables_(tables) {}

  const std::vector<TOptPID>& Products() const { return products_; }  // by id
  const TOptPID* FindProduct(std::string_view id) const;              // nullptr: none
  void ReloadProducts();                                              // those known before stay

  // Of the chain that was loaded last.
  const TArrayOfString& Symbols() const { return symbols_; }          // sorted
  const std::vector<TCallPutObj>& CallPuts() const { return rows_; }  // by strike
  void ReloadChain(std::string_view product, int month);              // 1 to 12

 private:
  const HeldService& service_;
  ReferenceTables& tables_;
  std::vector<TOptPID> products_;
  TArrayOfString symbols_;
  std::vector<TCallPutObj> rows_;
};
