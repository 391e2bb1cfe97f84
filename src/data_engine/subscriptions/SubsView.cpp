#include "data_engine/subscriptions/SubsView.h"

#include "feed/ToSecu.h"
#include "security_calc/ToSecuRawData.h"

namespace {

template <class Quote>
SubsQuote Plain(const std::optional<Quote>& q) {
  if (!q) return {};
  return {.reference = q->Reference,
          .limit_up = q->LimitUp,
          .limit_down = q->LimitDown,
          .bid = q->Bid[0],
          .ask = q->Ask[0],
          .open = q->Open,
          .high = q->High,
          .low = q->Low,
          .last = q->Last,
          .volume = q->Volume,
          .trade_volume = q->TickVolume,
          .hour = q->TradeTime >> 16 & 0xFF,
          .minute = q->TradeTime >> 8 & 0xFF,
          .second = q->TradeTime & 0xFF,
          .stamp = q->Sequence & 0xFF,
          .in_trial = q->InTrial != 0};
}

}  // namespace

SubsQuote WithTrade(SubsQuote quote, const TrTick& trade) {
  quote.last = trade.Price, quote.volume = trade.VolumeAfter;
  quote.hour = trade.Hour, quote.minute = trade.Minute, quote.second = trade.Second;
  quote.stamp = trade.Sequence & 0xFF;
  return quote;
}

void SubsView::Read(const std::shared_ptr<ToSecu>& security) {
  id = security->SecurityID();
  future = security->Type() == kFutureSecu;
  do {  // until no trade has come between the two
    trade_count = security->GetTickCount();
    quote = future ? Plain(security->FutureQuote()) : Plain(security->StockQuote());
  } while (trade_count != security->GetTickCount());
  quote.in_trial |= security->IsTradePaused();
  trades_from = [security](int first) { return security->Ticks(first); };
}

std::vector<TrTick> SubsView::LastTrades(int n) const {
  if (n < 1 || n > trade_count) return {};
  std::vector<TrTick> trades = trades_from(trade_count - n);
  trades.resize(std::ssize(trades) < n ? 0 : n);  // fewer: the market has been cleared since
  return trades;
}

ToSecuRawData* SubsView::RawData() const {
  if (!loaded) loaded = load();
  return loaded.get();
}

std::shared_ptr<const Bars> SubsView::BarsOf(int period) const {
  auto bars = RawData() ? RawData()->GetBarArray(period) : nullptr;
  return bars ? bars : std::make_shared<const Bars>();
}
