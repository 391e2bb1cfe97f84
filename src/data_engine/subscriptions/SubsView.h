#pragma once
// A security at one moment, as the conditions of subscriptions see it. Trades and bars are fetched only when asked for.
#include <functional>
#include <memory>
#include <string>
#include <vector>

#include "feed/TrTick.h"
#include "foundation/time/TGxUnionDate.h"

class ToSecu;
class ToSecuRawData;
struct Bars;

struct SubsQuote {
  float reference = 0, limit_up = 0, limit_down = 0, bid = 0, ask = 0;
  float open = 0, high = 0, low = 0, last = 0, volume = 0, trade_volume = 0;
  int hour = 0, minute = 0, second = 0, stamp = 0;  // of the last trade; the stamp orders those of one second
  bool in_trial = false;                            // matching is only simulated: a call auction, or a pause
};

struct SubsView {
  std::string id = {};
  bool future = false;
  TrDateW date = 0;  // the trading date
  Civil now = {};
  SubsQuote quote = {};
  int trade_count = 0;
  std::function<std::vector<TrTick>(int first)> trades_from = {};
  std::function<std::shared_ptr<ToSecuRawData>()> load = {};

  void Read(const std::shared_ptr<ToSecu>& security);  // a stock or a future: its id, quote and trades

  std::vector<TrTick> LastTrades(int n) const;  // oldest first; empty: there are not so many
  std::vector<TrTick> Trades() const { return LastTrades(trade_count); }
  ToSecuRawData* RawData() const;                        // null: none
  std::shared_ptr<const Bars> BarsOf(int period) const;  // never null

  mutable std::shared_ptr<ToSecuRawData> loaded = {};
};

inline float VolumeOf(const TrTick& trade) { return std::max(trade.VolumeAfter - trade.VolumeBefore, 0.0f); }
inline int MinuteOf(const TrTick& trade) { return trade.Hour * 60 + trade.Minute; }
SubsQuote WithTrade(SubsQuote quote, const TrTick& trade);  // as if that one were the last: price, volume, time
