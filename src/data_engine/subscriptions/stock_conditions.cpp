// The conditions on stocks. N is an item's first value, rounded.
#include "data_engine/subscriptions/conditions.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/values/utility_compare.h"
#include "security_calc/TsoSRD_CalcPredictPrice.h"
#include "security_calc/rows.h"

namespace {

using namespace TsoSRD_CalcPredictPrice;
using P = const Probe&;
using Hit = std::optional<bool>;

enum Operator { kAbove, kBelow, kEqual, kAtLeast, kAtMost, kOtherThan, kCrossesAbove = 10, kCrossesBelow };

bool Intraday(P p) { return TGxPRD::MinutesPerBar(p.terms.period) > 0; }
float Op(P p) { return static_cast<float>(p.terms.op); }

// ---- A threshold from history, and the item's operator

Hit Price(P p) {
  if (p.state.threshold == 0) return {};
  float previous = p.state.previous;
  if (Intraday(p)) {
    const std::vector<TrTick> last = p.view.LastTrades(3);
    previous = last.empty() ? p.quote.reference : +last[0].Price;
  }
  return TGxU::TestCondition(p.terms.op, p.state.threshold, p.quote.last, previous);
}

Hit Volume(P p) {
  const std::vector<TrTick> last = p.view.LastTrades(3);
  return TGxU::TestCondition(p.terms.op, p.state.threshold, p.quote.volume, last.empty() ? 0 : +last[0].VolumeAfter);
}

bool Candles(P p) { return p.CandleRun(p.terms.n(), p.terms.n()); }
bool Changes(P p) { return p.ChangeRun(p.terms.n(), p.terms.n()); }
bool VolumeRecord(P p) { return p.VolumeExtreme(p.terms.n()); }
bool VolumeMultiple(P p) { return p.VolumeMultiple(p.terms.n(), p.terms.a(1)); }

template <int kCode>
bool TwoLines(P p) {
  return p.Predict(kCode, {p.terms.a(0), p.terms.a(1), Op(p)}) && p.NoteBeyond(p.LastOrReference());
}
bool Volumes(P p) {
  return p.Predict(kVolumesInOrder, {p.terms.a(0), p.terms.a(1), Op(p)}) && p.NoteBeyond(p.quote.volume);
}
bool InOrder(P p) { return p.Predict(kAveragesInOrder, {p.terms.a(0), p.terms.a(1), p.terms.a(2), Op(p)}); }
bool Macd(P p) {
  return p.Predict(kMacdMeetsSignal, {p.terms.a(0), p.terms.a(1), p.terms.a(2), Op(p)}) &&
         p.NoteBeyond(p.LastOrReference());
}
bool Stochastics(P p) {
  return p.PredictInRange(kStochasticsMeet, {p.terms.a(0), p.terms.a(1), p.quote.high, p.quote.low, Op(p)}) &&
         p.NoteBeyond(p.LastOrReference());
}
bool Rsi(P p) { return p.Predict(kRsiLevel, {p.terms.a(0), p.terms.a(1)}); }
bool Pivot(P p) {
  return p.Predict(kPivotLevel, {static_cast<float>(p.terms.n()), Op(p)}) && p.NoteBeyond(p.LastOrReference());
}
bool Directions(P p) { return p.DirectionsMeet(p.terms.a(0)); }
bool Williams(P p) {
  return p.PredictInRange(kWilliamsLevel, {p.terms.a(0), p.quote.high, p.quote.low, p.terms.a(1), Op(p)});
}

float BaseOfChange(P p) {
  const CompleteBars past = p.Complete();
  if (past.last >= 0) p.state.previous = past.bars->close[past.last];
  return Intraday(p) && past.last >= 1 ? past.bars->close[past.last - 1] : p.quote.reference;
}
bool Percent(P p) {
  const float base = BaseOfChange(p);
  return p.Threshold(base > 0 ? base * (1 + p.terms.a(0) / 100.0) : 0);
}
bool Points(P p) {
  const float base = BaseOfChange(p);
  return p.Threshold(base > 0 ? base + p.terms.a(0) : 0);
}

bool NarrowBand(P p) {
  const CompleteBars past = p.Complete();
  if (!past.Has(p.terms.n(), 1)) return false;
  const auto [lowest, highest] = std::ranges::minmax(past.Last(&Bars::close, p.terms.n()));
  if (lowest == 0 || highest / lowest > 1 + p.terms.a(1)) return false;
  p.state.previous = past.bars->close[past.last];
  return p.Threshold(p.Moved(p.Up() ? highest : lowest, p.terms.a(2)), p.quote.last);
}

// ---- A field of the quote against a level: a number, a limit, or the average of the bars before the newest

constexpr float kLimitUpLevel = -1000, kLimitDownLevel = -1001;
constexpr float kAverageLevels = -2000, kLongestAverage = 1999;  // -2020 is the average of 20 bars

template <float SubsQuote::*kField>
float LevelOf(P p) {
  const float level = p.terms.a(0), length = kAverageLevels - level;
  if (level == kLimitUpLevel) return p.quote.limit_up;
  if (level == kLimitDownLevel) return p.quote.limit_down;
  if (length < 1 || length > kLongestAverage) return level;
  const std::shared_ptr<const Bars> bars = p.view.BarsOf(p.terms.period);
  const CompleteBars before{bars, bars->size() - 2};
  const int n = RoundToInteger(length);
  const auto field = kField == &SubsQuote::volume ? &Bars::volume : &Bars::close;
  return before.Has(n) ? static_cast<float>(MeanOf(before.Last(field, n))) : 0;
}

template <float SubsQuote::*kField>
bool StartLevel(P p) {
  constexpr float kLeastLevel = 0.01f;
  if (p.quote.volume < 1) return p.terms.a(0) > 0;  // then the first trade may cross a plain number
  const float level = LevelOf<kField>(p), current = p.quote.*kField;
  p.state.hit = level >= kLeastLevel && TGxU::TestCondition(p.terms.op, level, current, level);
  p.state.previous = current;
  return p.Threshold(level);
}

template <float SubsQuote::*kField>
Hit AtLevel(P p) {
  const float level = LevelOf<kField>(p), current = p.quote.*kField;
  if (level == 0) return {};
  return TGxU::TestCondition(p.terms.op, level, current, std::exchange(p.state.previous, current));
}

template <float SubsQuote::*kField>
constexpr StockCondition Level(int code, void (*imply)(SubsTerms&) = nullptr) {
  return {code, 4, 0, StartLevel<kField>, AtLevel<kField>, imply};
}

// ---- New highs and lows

bool DayExtreme(P p) { return p.DayExtreme(); }
bool PriceExtreme(P p) { return p.PriceExtreme(p.terms.n(), 0); }
bool VolumeExtreme(P p) {
  const CompleteBars past = p.Complete();
  return past.Has(p.terms.n()) && p.Threshold(p.Extreme(past.Last(&Bars::volume, p.terms.n())));
}

Hit PriceBeyond(P p) { return p.Beyond(p.quote.last, p.state.threshold); }
Hit VolumeBeyond(P p) { return p.Beyond(p.quote.volume, p.state.threshold); }
Hit EachNewExtreme(P p) { return *PriceBeyond(p) && p.Threshold(p.quote.last); }
Hit NewDayExtreme(P p) { return p.view.trade_count >= 3 ? EachNewExtreme(p) : !p.Threshold(p.quote.last); }

// A close beyond the M before it, within N bars with today's.
bool RecentExtreme(P p) {
  const int n = p.terms.n(), m = p.terms.n(1);
  const CompleteBars past = p.Complete();
  if (!past.Has(m) || !past.Has(n, m)) return false;
  for (int bar = past.last; bar > past.last - (n - 1); --bar)
    if (p.Beyond(past.bars->close[bar], p.Extreme(CompleteBars{past.bars, bar - 1}.Last(&Bars::close, m))))
      return p.Threshold(p.Up() ? kBelowAnyPrice : kOutOfReach, p.quote.last);
  return p.Threshold(p.Extreme(past.Last(&Bars::close, m)), p.quote.last);
}

// ---- Today's trades

bool Remember(P) { return true; }  // whether it held

Hit PriceRun(P p) {
  const int n = p.terms.n();
  if (n < 1 || n > p.view.trade_count) return false;
  std::vector<TrTick> trades = p.view.LastTrades(std::min(n + 1, p.view.trade_count));
  if (std::ssize(trades) == n) trades.insert(trades.begin(), TrTick{})->Price = p.quote.reference;
  const auto breaks = [&](const TrTick& before, const TrTick& trade) { return !p.Beyond(trade.Price, before.Price); };
  return !trades.empty() && std::ranges::adjacent_find(trades, breaks) == trades.end();
}

Hit OneSidedRun(P p) {
  const std::vector<TrTick> trades = p.view.LastTrades(p.terms.n());
  return !trades.empty() && std::ranges::all_of(trades, [&](const TrTick& trade) {
    const float offer = p.Up() ? trade.Ask : trade.Bid;
    return trade.Price != 0 && VolumeOf(trade) >= p.terms.a(1) && (offer == 0 || p.Reaches(trade.Price, offer));
  });
}

Hit MoveInBars(P p) {
  if (!Intraday(p)) return false;
  const std::shared_ptr<const Bars> bars = p.view.BarsOf(p.terms.period);
  const int n = p.terms.n(), last = bars->size() - 1;
  if (n < 0 || n > last || bars->date(last - n) != bars->date(last)) return false;
  const float close = bars->close[last - n];
  return close > 0 && p.Beyond(p.quote.last, p.Moved(close, p.terms.a(1)));
}

Hit MoveInMinutes(P p) {
  const std::vector<TrTick> trades = Intraday(p) ? p.view.Trades() : std::vector<TrTick>();
  if (trades.size() < 2 || p.terms.n() < 0) return false;
  const auto second_of = [](const TrTick& trade) { return MinuteOf(trade) * 60 + trade.Second; };
  const std::int64_t then = second_of(trades.back()) - std::int64_t{60} * p.terms.n();
  const auto earlier =
      std::find_if(trades.rbegin(), trades.rend(), [&](const TrTick& trade) { return second_of(trade) <= then; });
  const float price = earlier == trades.rend() ? p.quote.reference : +earlier->Price;
  return price > 0 && p.Beyond(p.quote.last, p.Moved(price, p.terms.a(1)));
}

Hit TradeVolume(P p) {
  const int op = p.terms.op >= kAbove && p.terms.op <= kOtherThan ? p.terms.op : kAbove;
  return TGxU::TestCondition(op, static_cast<float>(p.terms.n()), p.quote.trade_volume, 0);
}
Hit TradeStandsOut(P p) { return p.TradeStandsOut(p.quote.last); }
Hit TradeStandsOutAtLimit(P p) { return p.TradeStandsOut(p.quote.limit_up); }
Hit InTrial(P p) { return p.quote.in_trial; }

// ---- Limits

// No limit on the N - 1 days before, by their closes or their highs and lows.
template <bool kByClose>
bool NoRecentLimit(P p) {
  if (Intraday(p)) return true;
  const auto field = kByClose ? &Bars::close : p.Up() ? &Bars::high : &Bars::low;
  if (p.terms.n() < 1 || !p.NoLimitIn(p.Complete(Period::kDay), p.terms.n() - 1, field)) return false;
  p.state.hit = p.quote.last >= p.Limit();
  return p.Threshold(p.Limit());
}

Hit FirstLimit(P p) {
  if (p.Limit() == 0 || p.quote.last == 0 || !p.Reaches(p.quote.last, p.Limit())) return false;
  if (!Intraday(p)) return true;
  const std::vector<TrTick> trades = p.view.Trades();
  return trades.empty() || std::none_of(trades.begin(), trades.end() - 1,
                                        [&](const TrTick& trade) { return p.Reaches(trade.Price, p.Limit()); });
}

Hit LimitRegained(P p) { return p.LimitRegained(); }
Hit LimitLeft(P p) { return p.LimitLeft(); }
Hit LimitLocked(P p) { return p.LimitLocked(); }
Hit OffLimit(P p) {
  return p.Limit() != 0 && p.Reaches(p.Up() ? p.quote.high : p.quote.low, p.Limit()) &&
         !p.Reaches(p.quote.last, p.Limit());
}

// ---- Indicators with today's bar

// The item's values from `first` on: the bar's price (1 open, 2 high, 3 low, else close), the length and the width.
bool AgainstChannel(P p, int period, std::size_t first, int op) {
  if (!p.view.RawData()) return false;
  Evaluation evaluation(*p.view.RawData(), period);
  const int field = p.terms.n(first);
  const float width = p.terms.a(first + 2);
  const TArrayOfSingle& price =
      evaluation.Get(field >= secu_calc::kOpen && field <= secu_calc::kLow ? field : secu_calc::kClose);
  const TArrayOfSingle& line = evaluation.Get(width > 0 ? secu_calc::kChannelTop : secu_calc::kChannelBottom,
                                              {static_cast<float>(p.terms.n(first + 1)), std::fabs(width)});
  const auto stands = [&](int side, std::size_t back) {
    return back < std::min(price.size(), line.size()) &&
           TGxU::TestCondition(side, line.rbegin()[back], price.rbegin()[back], 0);
  };
  if (op == kCrossesAbove) return stands(kBelow, 1) && stands(kAbove, 0);
  if (op == kCrossesBelow) return stands(kAbove, 1) && stands(kBelow, 0);
  return stands(op == kBelow ? kBelow : kAbove, 0);
}

Hit Channel(P p) { return AgainstChannel(p, p.terms.period, 0, p.terms.op); }
Hit EitherChannel(P p) {
  const int side = p.terms.op % kCrossesAbove;
  return AgainstChannel(p, Period::kDay, 0, side) || AgainstChannel(p, Period::kDay, 3, side + kCrossesAbove);
}

Hit EitherCross(P p) {
  if (!p.view.RawData()) return false;
  Evaluation evaluation(*p.view.RawData(), p.terms.period);
  const auto n = [&](std::size_t i) { return static_cast<float>(p.terms.n(i)); };
  const auto crosses = [below = p.terms.op == kBelow](const TArrayOfSingle& a, const TArrayOfSingle& b) {
    return a.size() >= 2 && b.size() >= 2 && TGxU::TestCondition(below ? kBelow : kAbove, b.back(), a.back(), 0) &&
           TGxU::TestCondition(below ? kAtLeast : kAtMost, b.rbegin()[1], a.rbegin()[1], 0);
  };
  return crosses(evaluation.Get(secu_calc::kCloseAverage, {n(0)}), evaluation.Get(secu_calc::kCloseAverage, {n(1)})) ||
         crosses(evaluation.Get(secu_calc::kStochasticK, {n(2), n(3)}),
                 evaluation.Get(secu_calc::kStochasticD, {n(4), n(5)}));
}

// ---- What codes imply

void AnyVolume(SubsTerms& terms) { terms.values = {terms.a(0)}; }
template <int kOperator>
void AnyVolumeAt(SubsTerms& terms) {
  AnyVolume(terms);
  terms.op = kOperator;
}
void Falling(SubsTerms& terms) {
  constexpr int kMirrored[] = {kBelow, kAbove, kEqual, kAtMost, kAtLeast};
  terms.values = {-terms.a(0)};
  if (terms.op >= kAbove && terms.op <= kAtMost) terms.op = kMirrored[terms.op];
}
void LimitUp(SubsTerms& terms) { terms.values = {kLimitUpLevel}; }
void LimitDown(SubsTerms& terms) { terms.values = {kLimitDownLevel}; }
void Average(SubsTerms& terms) { terms.values = {kAverageLevels - terms.a(0)}; }
template <int kBars>
void AverageOf(SubsTerms& terms) {
  terms.values = {kAverageLevels - kBars};
}
template <int kBars, int kOperator>
void Over(SubsTerms& terms) {
  terms.values = {static_cast<float>(kBars)}, terms.op = kOperator;
}

constexpr int kStaleEach = kGoesStale | kEachHitCounts;

constexpr StockCondition kConditions[] = {
    {2000, 3, kEachHitCounts, DayExtreme, NewDayExtreme},
    {2002, 4, kStaleEach, PriceExtreme, EachNewExtreme},
    {2004, 4, kGoesStale, Candles, Price},
    {2006, 4, kGoesStale, Changes, Price},
    {2007, 4, 0, nullptr, PriceRun},
    {2014, 5, kEachHitCounts, nullptr, OneSidedRun},
    {2016, 5, 0, Remember, MoveInBars},
    {2018, 4, 0, NoRecentLimit<false>, FirstLimit},
    {2020, 3, kEachHitCounts, nullptr, LimitRegained},
    {2022, 3, kEachHitCounts, nullptr, LimitLeft},
    {2023, 3, 0, nullptr, OffLimit},
    {2024, 3, kEachHitCounts, nullptr, LimitLocked},
    {2026, 4, kGoesStale, VolumeRecord, Volume},
    {2028, 5, kGoesStale, VolumeMultiple, Volume},
    {2029, 3, 0, nullptr, nullptr},  // accepted, for the clients that send it
    {2030, 3, kEachHitCounts, nullptr, TradeStandsOut},
    {2031, 4, kEachHitCounts, nullptr, TradeVolume},
    {2032, 3, kEachHitCounts, nullptr, TradeStandsOutAtLimit},
    {2033, 4, 0, nullptr, nullptr},
    {2036, 5, kGoesStale, TwoLines<kAveragesMeet>, Price},
    {2038, 5, kGoesStale, Volumes, Volume},
    {2040, 6, kGoesStale, InOrder, Price},
    {2042, 6, kGoesStale, Macd, Price},
    {2044, 6, kGoesStale, Stochastics, Price},
    {2046, 5, kGoesStale, Rsi, Price},
    {2047, 5, kGoesStale, TwoLines<kRsisMeet>, Price},
    {2048, 4, kGoesStale, Pivot, Price},
    {2050, 5, kGoesStale, TwoLines<kMomentumLevel>, Price},
    {2052, 4, kGoesStale, Directions, Price},
    {2054, 5, kGoesStale, Williams, Price},
    Level<&SubsQuote::last>(2055),
    Level<&SubsQuote::volume>(2056),
    {2057, 4, kEachHitCounts, nullptr, TradeVolume},
    {2058, 4, kGoesStale, Percent, Price},
    {2060, 4, 0, NoRecentLimit<true>, FirstLimit},
    {2061, 5, 0, Remember, MoveInMinutes},
    {2062, 4, kStaleEach, PriceExtreme, PriceBeyond},
    {2063, 6, kGoesStale, NarrowBand, Price},
    {2066, 3, kEachHitCounts, DayExtreme, NewDayExtreme},
    {2067, 5, kGoesStale, TwoLines<kAveragesMeet>, Price},
    {2068, 4, kEachHitCounts, nullptr, OneSidedRun, AnyVolume},
    {2069, 4, kStaleEach, VolumeExtreme, VolumeBeyond},
    {2070, 5, kEachHitCounts, RecentExtreme, PriceBeyond},
    {2090, 6, 0, nullptr, Channel},
    {2095, 9, 0, nullptr, EitherCross},
    {2096, 9, 0, nullptr, EitherChannel},
    {2099, 1, kEachHitCounts, nullptr, InTrial},
    Level<&SubsQuote::high>(6050),
    Level<&SubsQuote::low>(6051),
    {6052, 4, kGoesStale, Percent, Price},
    {6053, 4, kGoesStale, Percent, Price, Falling},
    Level<&SubsQuote::last>(6054, LimitUp),
    Level<&SubsQuote::last>(6055, LimitDown),
    {6056, 4, kGoesStale, Points, Price},
    {6057, 4, kGoesStale, Points, Price, Falling},
    Level<&SubsQuote::last>(6080, AverageOf<20>),
    Level<&SubsQuote::last>(6081, AverageOf<60>),
    Level<&SubsQuote::last>(6082, AverageOf<20>),
    Level<&SubsQuote::last>(6083, AverageOf<60>),
    {6084, 4, kStaleEach, PriceExtreme, PriceBeyond, Over<20, kAbove>},
    {6085, 4, kStaleEach, PriceExtreme, PriceBeyond, Over<60, kAbove>},
    {6086, 4, kStaleEach, PriceExtreme, PriceBeyond, Over<120, kAbove>},
    {6087, 4, kStaleEach, PriceExtreme, PriceBeyond, Over<20, kBelow>},
    {6088, 4, kStaleEach, PriceExtreme, PriceBeyond, Over<60, kBelow>},
    {6089, 4, kStaleEach, PriceExtreme, PriceBeyond, Over<120, kBelow>},
    Level<&SubsQuote::volume>(6101),
    {6102, 4, kEachHitCounts, nullptr, OneSidedRun, AnyVolumeAt<kBelow>},
    {6103, 4, kEachHitCounts, nullptr, OneSidedRun, AnyVolumeAt<kAbove>},
    {6104, 4, kStaleEach, VolumeExtreme, VolumeBeyond},
    Level<&SubsQuote::volume>(6105, Average),
};
static_assert(std::ranges::is_sorted(kConditions, {}, &StockCondition::code));

}  // namespace

const StockCondition* FindStockCondition(int code) {
  const auto found = std::ranges::lower_bound(kConditions, code, {}, &StockCondition::code);
  return found != std::end(kConditions) && found->code == code ? found : nullptr;
}
