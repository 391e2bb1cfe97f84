#pragma once
// What brokers bought and sold, summed and ranked. Nothing here needs a window or a file.
#include <functional>
#include <span>
#include <string>
#include <vector>

#include "application/requests.h"
#include "records/layouts/history_records.h"
#include "records/layouts/result_records.h"

namespace broker_slots {  // of a row of the brokers of one security. "Recent" are the last three days
enum {
  kBought,
  kSold,
  kNet,
  kNetShare,
  kBuyCost,
  kSellCost,
  kRecentBuyCost,
  kRecentSellCost,
  kNet3,
  kNet6,
  kNet9,
  kScore,
  kRecentBought,
  kRecentSold
};
}  // namespace broker_slots

class BrokerSums {  // of one broker, or of a list of them
 public:
  static constexpr int kLongestHorizon = 9;  // days
  struct Day {                               // a missing value counts as 0
    float buy_price, sell_price, bought, sold;
  };
  // Days count back from the end of the range, which has `range_days`; the last 3, 6 and 9 may reach beyond it.
  void AddDay(int back, int range_days, const Day& day);
  BrokerSums& operator+=(const BrokerSums& member);
  bool Traded() const { return bought_.lots > 0 || sold_.lots > 0; }  // inside the range
  void Fill(TrKovaFile& row) const;                                   // the score is 0

 private:
  struct Side {
    double lots = 0, money = 0;
    Side& operator+=(const Side& more);
    float Cost() const { return lots > 0 ? static_cast<float>(money / lots) : 0; }
  };
  Side bought_, sold_, recent_bought_, recent_sold_;
  double nets_[3] = {};
};

// Which of a security's days with broker data (newest first) are summed for a range.
struct BrokerSpan {
  int first = 0, range_days = 0, days = 0;  // no days: its data begin after the range
};
BrokerSpan SpanOfRange(const TArrayOfSingle& dates, TrDateW one_end, TrDateW other_end);

struct LotTotals {
  double bought = 0, sold = 0;
  double Rate() const { return bought + sold > 0 ? (bought - sold) * 100 / (bought + sold) : 0; }
};
LotTotals TotalsOfEnds(std::span<const TrKovaFile> rows, int count);  // the first and the last rows, each once
LotTotals TotalsFrom(std::span<const TrKovaFile> rows, float least);  // of the figures that reach it

namespace hot_slots {  // of a row for one stock and one broker
enum { kBought, kSold, kTotal, kNet, kVolume, kShare, kBuyPrice, kSellPrice };
}

// The pairs of a stock and a broker with the largest shares of the stock's volume; among equals the earlier ones.
class HotTrades {
 public:
  enum Measure { kTotal, kNet, kBought, kSold };
  static constexpr std::size_t kKept = 100;
  static constexpr float kLeastVolume = 1000;

  explicit HotTrades(int measure) : measure_(measure) {}
  void Offer(const TrSecuInfo& stock, float volume, const std::string& broker, const TrInOutItem& trades);
  // With the broker's code and name in the row's two texts.
  TarKovaFile Rows(const std::function<std::string(const std::string& broker)>& name_of) const;

 private:
  int measure_;
  TarKovaFile rows_;
};
