#include "data_engine/subscriptions/conditions.h"

#include <numeric>

#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/TGxPRD.h"
#include "foundation/values/utility_compare.h"
#include "security_calc/TsoSRD_CalcPredictPrice.h"

int LastCompleteBar(const Bars& bars, int period, TrDateW trading_date) {
  int last = bars.size() - 1;
  if (last >= 0 && TGxPRD::MinutesPerBar(period) > 0 && bars.date(last) == trading_date) return last - 1;
  while (last >= 0 && bars.date(last) >= trading_date) --last;
  return last;
}

double MeanOf(std::span<const float> values) {
  return std::accumulate(values.begin(), values.end(), 0.0) / static_cast<double>(values.size());
}

bool Probe::AtLimit(float price) const { return Limit() != 0 && TGxU::CompareFloat(price, Limit()) == 0; }
bool Probe::Reaches(float price, float limit) const { return TGxU::CompareFloat(price, limit) != (Up() ? -1 : 1); }

CompleteBars Probe::Complete(int period) const {
  const std::shared_ptr<const Bars> bars = view.BarsOf(period);
  return {bars, LastCompleteBar(*bars, period, view.date)};
}

bool Probe::Threshold(double threshold, float current) const { return Threshold(threshold) && NoteBeyond(current); }

bool Probe::DayExtreme() const { return quote.volume >= 1 && Threshold(Up() ? quote.high : quote.low); }

bool Probe::PriceExtreme(int n, int spare_bars) const {
  const CompleteBars past = Complete();
  return past.Has(n, spare_bars) && Threshold(Extreme(past.Last(Up() ? &Bars::high : &Bars::low, n)));
}

bool Probe::CandleRun(int n, int least_bars) const {
  const CompleteBars past = Complete();
  if (n < 1 || !past.Has(std::max(least_bars, 1))) return false;
  const auto beyond = [this](float close, float open) { return Beyond(close, open); };
  return std::ranges::equal(past.Last(&Bars::close, n - 1), past.Last(&Bars::open, n - 1), beyond) &&
         Threshold(quote.open, quote.last);
}

bool Probe::ChangeRun(int n, int least_bars) const {
  const CompleteBars past = Complete();
  if (quote.last == 0 || n < 1 || !past.Has(std::max(least_bars, 1))) return false;
  return std::ranges::all_of(past.Last(&Bars::change, n - 1), [this](float change) { return Beyond(change, 0); }) &&
         Threshold(quote.reference >= kBelowAnyPrice ? quote.reference : past.bars->close[past.last], quote.last);
}

bool Probe::VolumeExtreme(int n) const {
  const CompleteBars past = Complete();
  return quote.last != 0 && past.Has(n, 1) && Threshold(Extreme(past.Last(&Bars::volume, n)), quote.volume);
}

bool Probe::VolumeMultiple(int n, float times) const {
  const CompleteBars past = Complete();
  return quote.last != 0 && past.Has(n, 1) && Threshold(MeanOf(past.Last(&Bars::volume, n)) * times, quote.volume);
}

bool Probe::Predict(int code, std::initializer_list<float> parameters) const {
  const CompleteBars past = Complete();
  if (past.last < 0) return false;
  state.previous = past.bars->close[past.last];
  const auto prediction =
      view.RawData()->CalcPredictPrice(code, terms.period, {parameters.begin(), parameters.size()}, past.last);
  return prediction.pending && Threshold(prediction.price);
}

bool Probe::PredictInRange(int code, std::initializer_list<float> parameters) const {
  state.day_high = quote.high, state.day_low = quote.low;
  return quote.high != 0 && Predict(code, parameters);
}

bool Probe::DirectionsMeet(float period) const {
  if (!PredictInRange(TsoSRD_CalcPredictPrice::kDirectionsMeet,
                      {period, quote.high, quote.low, static_cast<float>(terms.op)}))
    return false;
  const float price = state.threshold;  // a negative one is meant for the low
  state.hit = Up() ? quote.high > price || (price < 0 && -price < quote.low) : price > quote.high || -price > quote.low;
  return true;
}

bool Probe::NoLimitIn(const CompleteBars& past, int n, TArrayOfSingle Bars::*field) const {
  if (n != 0 && !past.Has(n)) return false;
  const float rate = TGxSTKPRC::LimitScale();
  const auto short_of_limit = [&](float price, float reference) {
    const TGxSTKPRC::Grid grid = view.RawData()->identity().grid;
    return !Reaches(price,
                    Up() ? TGxSTKPRC::UpperLimit(rate, reference, grid) : TGxSTKPRC::LowerLimit(rate, reference, grid));
  };
  return std::ranges::equal(past.Last(field, n), past.Last(&Bars::reference, n), short_of_limit);
}

bool Probe::LimitRegained() const {
  if (!AtLimit(quote.last)) return false;
  if (const auto last = view.LastTrades(3); last.empty() || AtLimit(last[1].Price)) return false;
  const std::vector<TrTick> trades = view.Trades();
  return !trades.empty() &&
         std::any_of(trades.begin(), trades.end() - 2, [this](const TrTick& trade) { return AtLimit(trade.Price); });
}

bool Probe::LimitLeft() const {
  const std::vector<TrTick> last = view.LastTrades(2);
  return !last.empty() && !AtLimit(quote.last) && AtLimit(last[0].Price);
}

bool Probe::LimitLocked() const {
  return view.trade_count >= 2 && AtLimit(quote.last) && AtLimit(Up() ? quote.bid : quote.ask);
}

bool Probe::TradeStandsOut(float at_price) const {
  constexpr int kLeastTrades = 10;
  constexpr double kLarge = 0.05, kSmall = 0.01;
  if (view.trade_count < kLeastTrades || at_price == 0 || TGxU::CompareFloat(quote.last, at_price) != 0) return false;
  Threshold(quote.volume * (Up() ? kLarge : kSmall));
  return Beyond(quote.trade_volume, state.threshold);
}
