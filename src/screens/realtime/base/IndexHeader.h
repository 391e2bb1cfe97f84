#pragma once
// The summary of a market under the quote lists and the trend: index, turnover, breadth and the order book.
#include <map>

#include "screens/realtime/base/StockMarket.h"
#include "screens/realtime/base/cells.h"

class IndexHeader {
 public:
  void Refresh(const StockMarket& market);  // a value that is not answered stays as it was
  void Clear() { values_.clear(); }
  Cells Lay(int columns) const;  // captions and values for a pane with so many

 private:
  float Value(int listed_code) const;
  const StockMarket* market_ = &kListedMarket;
  std::map<int, float> values_;  // by the code of the listed market
};
