#pragma once
// The numbered conditions of single criteria: a table for stocks, one for futures, and the parts that both are made of.
#include <algorithm>
#include <cmath>
#include <initializer_list>
#include <utility>

#include "data_engine/subscriptions/SubsView.h"
#include "data_engine/subscriptions/ToSubsCriItem.h"
#include "security_calc/bars.h"

inline constexpr float kOutOfReach = 1.7e38f, kBelowAnyPrice = 0.001f;

// The bars of a period up to the last completed one.
struct CompleteBars {
  std::shared_ptr<const Bars> bars;
  int last = -1;  // -1: none

  bool Has(int n, int spare = 0) const { return n >= 1 && n <= last + 1 - spare; }
  std::span<const float> Last(TArrayOfSingle Bars::*field, int n) const {  // it must have so many
    return std::span(bars.get()->*field).subspan(last + 1 - n, n);
  }
};
int LastCompleteBar(const Bars& bars, int period, TrDateW trading_date);
double MeanOf(std::span<const float> values);

// An item, a security and the item's state for it. Where only a direction counts, operator 0 is upwards.
struct Probe {
  const SubsTerms& terms;
  const SubsView& view;
  SubsState& state;
  const SubsQuote& quote = view.quote;

  bool Up() const { return terms.op == 0; }
  bool Beyond(double value, double mark) const { return Up() ? value > mark : value < mark; }
  float OutOfReach() const { return Up() ? kOutOfReach : kBelowAnyPrice; }
  float Extreme(std::span<const float> values) const {
    return Up() ? std::ranges::max(values) : std::ranges::min(values);
  }
  double Moved(double price, double fraction) const { return price * (Up() ? 1 + fraction : 1 - fraction); }
  float Limit() const { return Up() ? quote.limit_up : quote.limit_down; }
  bool AtLimit(float price) const;
  bool Reaches(float price, float limit) const;
  float LastOrReference() const { return quote.last != 0 ? quote.last : quote.reference; }

  CompleteBars Complete() const { return Complete(terms.period); }
  CompleteBars Complete(int period) const;

  // ---- These prepare the state; false: they could not.
  bool Threshold(double threshold) const { return state.threshold = static_cast<float>(threshold), true; }
  bool Threshold(double threshold, float current) const;  // and whether `current` is beyond it already
  bool DayExtreme() const;
  bool PriceExtreme(int n, int spare_bars) const;
  bool CandleRun(int n, int least_bars) const;  // today would be the n-th bar to close beyond its open
  bool ChangeRun(int n, int least_bars) const;  // or beyond the close before
  bool VolumeExtreme(int n) const;
  bool VolumeMultiple(int n, float times) const;
  bool Predict(int code, std::initializer_list<float> parameters) const;
  bool PredictInRange(int code, std::initializer_list<float> parameters) const;  // until today's high or low moves
  bool DirectionsMeet(float period) const;
  bool NoteBeyond(float current) const { return state.hit = Beyond(current, state.threshold), true; }

  // ---- These only look.
  bool NoLimitIn(const CompleteBars& bars, int n, TArrayOfSingle Bars::*field) const;  // n may be 0
  bool LimitRegained() const;  // at it with the last trade, not with the one before, but earlier today
  bool LimitLeft() const;
  bool LimitLocked() const;
  bool TradeStandsOut(float at_price) const;  // against the day's volume; sets the threshold
};

enum ConditionTrait {
  kGoesStale = 1,              // prepared again when its bar ends, or the day's range that it rests on has grown
  kEachHitCounts = 2,          // also when it held at the check before
  kEachHitUnlessCrossing = 4,  // of futures; stocks are all so at least
  kLatestTradeOnly = 8,
  kPreparedAnew = 16,  // the preparation is the test
};
inline bool CountsAgain(int traits, const SubsTerms& terms) {
  constexpr int kFirstCrossing = 10;
  return traits & kEachHitCounts || (traits & kEachHitUnlessCrossing && terms.op < kFirstCrossing);
}

struct StockCondition {
  int code, least_fields, traits;
  bool (*prepare)(const Probe&);              // null: there is nothing to remember
  std::optional<bool> (*test)(const Probe&);  // null: it never holds; none: it cannot be told now
  void (*imply)(SubsTerms&) = nullptr;
};
const StockCondition* FindStockCondition(int code);  // null: there is none

// Futures are examined trade by trade, all items of a criterion together.
void ResetFutureItems(std::span<ToSubsCriItem> items, const SubsView& contract);  // nothing before its first trade
bool FutureItemsHold(std::span<ToSubsCriItem> items, const SubsView& contract, const TrTick& trade, int index);
