// The conditions on futures. They share their codes with those on stocks, but have defaults for missing values, are
// tested on every trade, and most report only when they begin to hold.
#include "data_engine/subscriptions/conditions.h"
#include "foundation/values/utility_compare.h"
#include "security_calc/TsoSRD_CalcPredictPrice.h"

namespace {

using namespace TsoSRD_CalcPredictPrice;
using P = const Probe&;

struct Trade {
  const TrTick& tick;
  int index;
};

float Op(P p) { return static_cast<float>(p.terms.op); }

// ---- Preparations. What they answer is of no account: one that fails leaves the threshold out of reach.

bool DayExtreme(P p) { return p.DayExtreme(); }
bool PriceExtreme(P p) { return p.PriceExtreme(p.terms.n(0, 3), 1); }
bool Candles(P p) { return p.terms.n(0, 3) >= 1 && p.CandleRun(p.terms.n(0, 3), p.terms.n(0, 3) - 1); }
bool Changes(P p) { return p.terms.n(0, 3) >= 1 && p.ChangeRun(p.terms.n(0, 3), p.terms.n(0, 3) - 1); }
bool VolumeRecord(P p) { return p.VolumeExtreme(p.terms.n(0, 5)); }
bool VolumeMultiple(P p) { return p.VolumeMultiple(p.terms.n(0, 22), p.terms.a(1, 5)); }

bool Move(P p) {
  const std::shared_ptr<const Bars> bars = p.view.BarsOf(p.terms.period);
  const int n = p.terms.n(0, 5), last = bars->size() - 1;
  if (n < 0 || n > last || (*bars)[last].wTime < n || bars->close[last - n] == 0) return false;
  return p.Threshold(p.Moved(bars->close[last - n], p.terms.a(1, 0.035f)), p.quote.last);
}

bool NoRecentLimit(P p) {
  const int n = p.terms.n(0, 1);
  return p.state.hit = p.quote.last != 0 && p.view.trade_count >= 3 && n >= 1 &&
                       p.NoLimitIn(p.Complete(), n, p.Up() ? &Bars::high : &Bars::low) && !p.LimitRegained();
}
bool LimitRegained(P p) { return p.state.hit = p.LimitRegained(); }
bool LimitLeft(P p) { return p.state.hit = p.LimitLeft(); }
bool LimitLocked(P p) { return p.state.hit = p.LimitLocked(); }
bool OffLimit(P p) { return p.state.hit = p.AtLimit(p.Up() ? p.quote.high : p.quote.low) && !p.AtLimit(p.quote.last); }

// Without a threshold until there are enough trades.
bool TradeStandsOut(P p) { return p.state.threshold = 0, p.state.hit = p.TradeStandsOut(p.quote.last); }
bool TradeStandsOutAtLimit(P p) { return p.state.threshold = 0, p.state.hit = p.TradeStandsOut(p.quote.limit_up); }

constexpr float kLargeTrade = 300;
bool LargeTrade(P p) {
  p.Threshold(p.terms.a(0, kLargeTrade));
  return p.state.hit = p.quote.trade_volume >= p.state.threshold;
}

bool Averages(P p) {
  return p.Predict(kAveragesMeet, {p.terms.a(0, 1), p.terms.a(1, 5), Op(p)}) && p.NoteBeyond(p.LastOrReference());
}
bool Volumes(P p) {
  return p.Predict(kVolumesInOrder, {p.terms.a(0, 1), p.terms.a(1, 5), Op(p)}) && p.NoteBeyond(p.quote.volume);
}
bool InOrder(P p) { return p.Predict(kAveragesInOrder, {p.terms.a(0, 5), p.terms.a(1, 10), p.terms.a(2, 20), Op(p)}); }
bool Macd(P p) {
  return p.Predict(kMacdMeetsSignal, {p.terms.a(0, 12), p.terms.a(1, 26), p.terms.a(2, 9), Op(p)}) &&
         p.NoteBeyond(p.LastOrReference());
}
bool Stochastics(P p) {
  return p.PredictInRange(kStochasticsMeet, {p.terms.a(0, 9), p.terms.a(1, 3), p.quote.high, p.quote.low, Op(p)}) &&
         p.NoteBeyond(p.LastOrReference());
}
bool Rsi(P p) { return p.Predict(kRsiLevel, {p.terms.a(0, 6), p.terms.a(1, p.Up() ? 70 : 30)}); }
bool Pivot(P p) {
  return p.Predict(kPivotLevel, {static_cast<float>(p.terms.n()), Op(p)}) && p.NoteBeyond(p.LastOrReference());
}
bool Directions(P p) { return p.DirectionsMeet(p.terms.a(0, 14)); }
bool Williams(P p) {  // its scale is upside down, and so is its test
  p.Threshold(p.Up() ? kBelowAnyPrice : kOutOfReach);
  return p.PredictInRange(kWilliamsLevel,
                          {p.terms.a(0, 10), p.quote.high, p.quote.low, p.terms.a(1, p.Up() ? 80 : 20), Op(p)});
}

// For a level the threshold is the value seen last; `previous` brings it through a reset.
template <float SubsQuote::*kField>
bool StartLevel(P p) {
  const float current = p.quote.*kField, before = p.state.previous;
  p.state.hit = before > 1 && TGxU::TestCondition(p.terms.op, p.terms.a(0, 10), current, before);
  return p.Threshold(current);
}

// ---- Tests

bool NewExtreme(P p, Trade trade) {
  return p.Beyond(trade.tick.Price, p.state.threshold) && p.Threshold(trade.tick.Price);
}
bool NewDayExtreme(P p, Trade trade) { return trade.index > 0 && NewExtreme(p, trade); }
bool Price(P p, Trade) { return p.Beyond(p.quote.last, p.state.threshold); }
bool PriceShort(P p, Trade) { return p.Beyond(p.state.threshold, p.quote.last); }
bool Volume(P p, Trade) { return p.Beyond(p.quote.volume, p.state.threshold); }

bool TradeVolume(P p, Trade trade) {
  constexpr int kLastPlainOperator = 5;
  const int op = p.terms.op >= 0 && p.terms.op <= kLastPlainOperator ? p.terms.op : 0;
  return TGxU::TestCondition(op, p.terms.a(0, kLargeTrade), VolumeOf(trade.tick), 0);
}

bool AtLevel(P p, float current) {
  return TGxU::TestCondition(p.terms.op, p.terms.a(0, 8000), current, std::exchange(p.state.threshold, current));
}
bool PriceAtLevel(P p, Trade trade) { return AtLevel(p, trade.tick.Price); }
bool VolumeAtLevel(P p, Trade trade) { return AtLevel(p, p.state.threshold + VolumeOf(trade.tick)); }

struct FutureCondition {
  int code;
  int traits;
  bool (*prepare)(P);
  bool (*test)(P, Trade) = nullptr;
};
constexpr int kAnew = kLatestTradeOnly | kPreparedAnew;

constexpr FutureCondition kConditions[] = {
    {2000, kEachHitCounts, DayExtreme, NewDayExtreme},
    {2002, kEachHitCounts, PriceExtreme, NewExtreme},
    {2004, kLatestTradeOnly, Candles, Price},
    {2006, kLatestTradeOnly, Changes, Price},
    {2016, kAnew, Move},
    {2018, kAnew, NoRecentLimit},
    {2020, kAnew, LimitRegained},
    {2022, kAnew, LimitLeft},
    {2023, kAnew, OffLimit},
    {2024, kAnew, LimitLocked},
    {2026, kLatestTradeOnly, VolumeRecord, Volume},
    {2028, kLatestTradeOnly, VolumeMultiple, Volume},
    {2030, kAnew, TradeStandsOut},
    {2031, kEachHitCounts, LargeTrade, TradeVolume},
    {2032, kAnew, TradeStandsOutAtLimit},
    {2036, kLatestTradeOnly, Averages, Price},
    {2038, kLatestTradeOnly, Volumes, Volume},
    {2040, kLatestTradeOnly, InOrder, Price},
    {2042, kLatestTradeOnly, Macd, Price},
    {2044, kLatestTradeOnly, Stochastics, Price},
    {2046, kLatestTradeOnly, Rsi, Price},
    {2048, kLatestTradeOnly, Pivot, Price},
    {2052, kLatestTradeOnly, Directions, Price},
    {2054, kLatestTradeOnly, Williams, PriceShort},
    {2055, kEachHitUnlessCrossing, StartLevel<&SubsQuote::last>, PriceAtLevel},
    {2056, kEachHitUnlessCrossing, StartLevel<&SubsQuote::volume>, VolumeAtLevel},
    {2057, kEachHitCounts, LargeTrade, TradeVolume},
    {2060, kAnew, NoRecentLimit},
    {2061, kAnew, Move},
    {2062, kEachHitCounts, PriceExtreme, NewExtreme},
    {2066, kEachHitCounts, DayExtreme, NewDayExtreme},
    {2067, kLatestTradeOnly, Averages, Price},
    {6084, kEachHitCounts, PriceExtreme, NewExtreme},
    {6085, kEachHitCounts, PriceExtreme, NewExtreme},
    {6086, kEachHitCounts, PriceExtreme, NewExtreme},
    {6087, kEachHitCounts, PriceExtreme, NewExtreme},
    {6088, kEachHitCounts, PriceExtreme, NewExtreme},
    {6089, kEachHitCounts, PriceExtreme, NewExtreme},
};

const FutureCondition* Find(int code) {
  const auto found = std::ranges::find(kConditions, code, &FutureCondition::code);
  return found == std::end(kConditions) ? nullptr : found;
}

bool Holds(ToSubsCriItem& item, std::span<ToSubsCriItem> criterion, const SubsView& contract, Trade trade) {
  const FutureCondition* condition = Find(item.F_WarnNo);
  const auto found = item.States.find(contract.id);
  if (!condition || found == item.States.end()) return false;
  SubsState& state = found->second;
  if (state.threshold == 0 || state.RangeLeft(contract)) {
    ResetFutureItems(criterion, contract);
    if (!state.hit) return false;
  }
  if (condition->traits & kLatestTradeOnly && trade.index != contract.trade_count - 1) return false;
  if (condition->traits & kPreparedAnew) return ResetFutureItems(criterion, contract), state.hit;
  const bool reported = state.hit;
  state.hit = condition->test({item.Written, contract, state}, trade);
  return state.hit && (!reported || CountsAgain(condition->traits, item.Written));
}

}  // namespace

void ResetFutureItems(std::span<ToSubsCriItem> items, const SubsView& contract) {
  if (contract.trade_count == 0) return;
  for (ToSubsCriItem& item : items) {
    const FutureCondition* condition = Find(item.F_WarnNo);
    const auto found = item.States.find(contract.id);
    if (!condition || found == item.States.end()) continue;
    SubsState& state = found->second = {.previous = found->second.threshold};
    const Probe probe{item.Written, contract, state};
    state.threshold = probe.OutOfReach();
    condition->prepare(probe);
  }
}

bool FutureItemsHold(std::span<ToSubsCriItem> items, const SubsView& contract, const TrTick& trade, int index) {
  bool all = true;  // each item sees each trade, since they follow the price
  for (ToSubsCriItem& item : items) all &= Holds(item, items, contract, {trade, index});
  return all;
}
