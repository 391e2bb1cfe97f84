// Values and minute series of the whole market. A code's second byte names the series, its low byte the item.
#include "feed/kernel/KernelState.h"
#include "foundation/market/calc_codes.h"
#include "indicators/series/TGxCALC.h"

namespace {

using Series = TArrayOfSingle;

std::optional<PacketId> SeriesOfCode(int code) {
  switch (code >> 8) {
    case 0x1A1:
      return kPktTradesTSE;
    case 0x1A3:
      return kPktOrdersTSE;
    case 0x1A5:
      return kPktTradesOTC;
    case 0x1A6:
      return kPktOrdersOTC;
    default:
      return {};
  }
}

using TGxCALC::Ratio;

// ---- Values of one record

constexpr int kEstimatedTurnover = 19;

double TradeValue(int item, const TrTradeStats& r, const TrTradeStats& before) {
  const TrTradeStats::Sums &sums = r.Groups[0], &earlier = before.Groups[0];
  switch (item) {
    case 0:
      return r.Slot;
    case 1:
      return sums.Turnover / kTurnoverUnit;
    case 2:
      return sums.Lots;
    case 3:
      return sums.Trades;
    case 4:
      return r.Rising;
    case 5:
      return r.AtLimitUp;
    case 6:
      return r.Falling;
    case 7:
      return r.AtLimitDown;
    case 8:
      return r.Unchanged;
    case 9:
      return r.Untraded;
    case 11:
      return r.BidLots;
    case 12:
      return r.AskLots;
    case 13:
      return r.BidAmount;
    case 14:
      return r.AskAmount;
    case 15:
      return sums.Trades > 0 ? Ratio(sums.Lots, sums.Trades) : 0;
    case 20:
      return (static_cast<double>(sums.Turnover) - earlier.Turnover) / kTurnoverUnit;
    case 21:
      return static_cast<double>(sums.Trades) - earlier.Trades;
    case 22:
      return static_cast<double>(sums.Lots) - earlier.Lots;
    case 39:
      return r.Time.Hhmmss();
    default:
      return 0;
  }
}

double OrderFigure(const TrOrderStats& r, int place) {  // four of each group
  const TrOrderStats::Orders& group = r.Groups[place / 4];
  const I32 figures[] = {group.BidOrders, group.AskOrders, group.BidLots, group.AskLots};
  return figures[place % 4];
}

double OrderValue(int item, const TrOrderStats& r, const TrOrderStats& before) {
  const double bids = OrderFigure(r, 0), asks = OrderFigure(r, 1), bid_lots = OrderFigure(r, 2),
               ask_lots = OrderFigure(r, 3);
  if (item >= 1 && item <= 24) return OrderFigure(r, item - 1);
  if (item >= 33 && item <= 36) return OrderFigure(r, item - 33) - OrderFigure(before, item - 33);
  switch (item) {
    case 0:
      return r.Slot;
    case 25:
      return Ratio(bid_lots, bids);
    case 26:
      return Ratio(ask_lots, asks);
    case 27:
      return bid_lots - ask_lots;
    case 28:
      return bids - asks;
    case 29:
      return Ratio(bid_lots, bids) - Ratio(ask_lots, asks);
    case 30:
      return Ratio(bid_lots, ask_lots);
    case 31:
      return Ratio(bids, asks);
    case 32:
      return Ratio(Ratio(bid_lots, bids), Ratio(ask_lots, asks));
    default:
      return 0;
  }
}

template <class Record>
float ValueAt(const MarketSeries& all, PacketId series, int slot, int item,
              double (*value)(int, const Record&, const Record&)) {
  if (slot == kNoParameter) slot = all.Count(series) - 1;
  if (slot < 0) return 0;
  const std::size_t wanted = slot > 0 ? 2 : 1;
  const std::vector<Record> records = all.Records<Record>(series, std::max(slot - 1, 0), static_cast<int>(wanted));
  if (records.size() != wanted) return 0;
  // Beside a missing record the day's totals would pass for the change of five seconds.
  const bool follows = records.front().Time.Hour != 0 && records.back().Time.Hour != 0;
  return static_cast<float>(value(item, records.back(), follows ? records.front() : records.back()));
}

float GET_ESTIMATE_TV(KernelState& kernel, PacketId series) {
  const auto latest = kernel.context.series.Records<TrTradeStats>(series, kernel.context.series.Count(series) - 1, 1);
  if (latest.empty()) return 0;
  const int minute = std::min(latest[0].Time.Minutes() - kOpeningMinute, kSessionMinutes);
  const std::lock_guard lock(kernel.mutex);
  if (minute < 1 || minute >= std::ssize(kernel.share_curve) || !(kernel.share_curve[minute] > 0)) return 0;
  return static_cast<float>(latest[0].Groups[0].Turnover / kTurnoverUnit / kernel.share_curve[minute]);
}

// ---- Series by the minute

int MinuteOf(TrClockTime time) {  // a record of a full minute closes the minute before
  const int minute = std::min(time.Minutes() - kOpeningMinute, kSessionMinutes);
  return time.Second == 0 && minute < kSessionMinutes ? std::max(minute - 1, 0) : minute;
}

Series Minus(const Series& a, const Series& b) { return TGxCALC::TimesDifference(a, b, false, 1, false); }
Series Over(const Series& a, const Series& b) { return TGxCALC::RatioTimes(a, b, true, 1); }

Series KeepFirst(Series steps, const Series& totals) {
  if (!steps.empty()) steps[0] = totals[0];
  return steps;
}

Series Times(Series series, float factor) {
  for (float& value : series)
    if (HasValue(value)) value *= factor;
  return series;
}

Series ShareOf(Series part, const Series& other) {  // in per cent of both
  for (std::size_t i = 0; i < part.size(); ++i)
    part[i] = i < other.size() && HasValue(part[i]) && HasValue(other[i])
                  ? Ratio(part[i] * 100.0, double{part[i]} + other[i])
                  : kNoValue;
  return part;
}

class MinuteSeries {  // of one board
 public:
  MinuteSeries(FeedContext& context, PacketId series, int period)
      : context_(context),
        listed_(series == kPktTradesTSE || series == kPktOrdersTSE),
        by_minute_(period == Period::kOneMinute) {}

  Series Trades(int item) const {
    enum { kLots = 0x02, kCount, kBidLots = 0x0B, kAskLots, kBidAmount, kAskAmount, kLotSteps = 0x14, kCountSteps };
    const auto strength = [this](int at_bid, int at_ask) {
      const auto smoothed = [this](int base) { return TGxCALC::Smooth(Trades(base), 5, 1); };
      return Times(TGxCALC::ReplaceNaN(TGxCALC::NormalisedDifference(smoothed(at_ask), smoothed(at_bid)), 0), 100);
    };
    const auto total = [this](int base) { return TGxCALC::CumulativeSum(Trades(base)); };
    const auto steps = [](const Series& totals) { return KeepFirst(TGxCALC::FirstDifferenceNZ(totals, true), totals); };
    const MarketSeries::Minute newest = context_.series.NewestMinute(TradesId());
    switch (item) {
      case kLots:
        return Latest<TrTradeStats>(TradesId(), [](const auto& r) -> double { return r.Groups[0].Lots; });
      case kCount:
        return Latest<TrTradeStats>(TradesId(), [](const auto& r) -> double { return r.Groups[0].Trades; });
      case kBidLots:
        return Sums(&TrTradeStats::BidLots, newest.hhmm, newest.bid_lots);
      case kAskLots:
        return Sums(&TrTradeStats::AskLots, newest.hhmm, newest.ask_lots);
      case kBidAmount:
        return Sums(&TrTradeStats::BidAmount, newest.hhmm, newest.bid_amount);
      case kAskAmount:
        return Sums(&TrTradeStats::AskAmount, newest.hhmm, newest.ask_amount);
      case 0x0F:
        return Over(Trades(kLots), Trades(kCount));
      case kLotSteps:
        return steps(Trades(kLots));
      case kCountSteps:
        return steps(Trades(kCount));
      case 0x16:
        return Over(Trades(kLotSteps), Trades(kCountSteps));
      case 0x17:
        return strength(kBidLots, kAskLots);
      case 0x18:
        return total(kBidLots);
      case 0x19:
        return total(kAskLots);
      case 0x20:
        return ShareOf(total(kBidLots), total(kAskLots));
      case 0x21:
        return ShareOf(total(kAskLots), total(kBidLots));
      case 0x22:
        return strength(kBidAmount, kAskAmount);
      case 0x23:
        return total(kBidAmount);
      case 0x24:
        return total(kAskAmount);
      case 0x25:
        return ShareOf(total(kBidAmount), total(kAskAmount));
      case 0x26:
        return ShareOf(total(kAskAmount), total(kBidAmount));
      default:
        return {};
    }
  }

  Series Orders(int item) const {
    enum { kBids = 0x01, kAsks, kBidLots, kAskLots, kBidSteps = 0x21, kAskSteps, kBidLotSteps, kAskLotSteps };
    if (item >= kBids && item <= kAskLots)
      return Latest<TrOrderStats>(listed_ ? kPktOrdersTSE : kPktOrdersOTC,
                                  [=](const auto& r) { return OrderFigure(r, item - kBids); });
    if (item >= kBidSteps && item <= kAskLotSteps) {
      const Series totals = Orders(item - kBidSteps + kBids);
      return KeepFirst(TGxCALC::FirstDifference(totals), totals);
    }
    switch (item) {
      case 0x1B:
        return Minus(Orders(kBidLots), Orders(kAskLots));
      case 0x1C:
        return Minus(Orders(kBids), Orders(kAsks));
      case 0x25:
        return Over(Orders(kBidLotSteps), Orders(kBidSteps));
      case 0x26:
        return Over(Orders(kAskLotSteps), Orders(kAskSteps));
      case 0x27:
        return Unfilled(Orders(kBidLots));
      case 0x28:
        return Unfilled(Orders(kAskLots));
      case 0x29:
        return Minus(Unfilled(Orders(kBidLots)), Unfilled(Orders(kAskLots)));
      case 0x2A: {
        const Series balance = TGxCALC::NormalisedDifference(Orders(kBidLots), Orders(kAskLots));
        float largest = 0.01f;
        for (const float value : balance)
          if (HasValue(value)) largest = std::max(largest, std::abs(value));
        return Times(balance, 100 / largest);
      }
      case 0x2B:
        return ShareOf(Orders(kBidLots), Orders(kAskLots));
      case 0x2C:
        return ShareOf(Orders(kAskLots), Orders(kBidLots));
      case 0x2D:
        return Minus(Orders(kBidLotSteps), Orders(kAskLotSteps));
      case 0x2E:
        return Minus(Orders(kBidSteps), Orders(kAskSteps));
      default:
        return {};
    }
  }

 private:
  enum class Join { Latest, Sum };
  PacketId TradesId() const { return listed_ ? kPktTradesTSE : kPktTradesOTC; }

  static void Put(Series& series, std::size_t place, double value, Join join) {
    if (place >= series.size()) series.resize(place + 1, kNoValue);
    series[place] = static_cast<float>(join == Join::Sum && HasValue(series[place]) ? series[place] + value : value);
  }

  Series InPeriod(Series minutes, Join join) const {
    if (by_minute_ || minutes.empty()) return minutes;
    Series bars;  // the first minute stands alone
    for (std::size_t i = 0; i < minutes.size(); ++i)
      if (HasValue(minutes[i])) Put(bars, (i + 4) / 5, minutes[i], join);
    bars.resize(TGxCALC::BarsOfToday(kOpeningMinute, kSessionMinutes + 1, context_.record.TradingDate(), 5), kNoValue);
    return bars;
  }

  template <class Record, class Value>
  Series Latest(PacketId series, Value value) const {
    Series minutes;
    for (const Record& record : context_.series.Records<Record>(series))
      if (record.Time.Minutes() >= kOpeningMinute) Put(minutes, MinuteOf(record.Time), value(record), Join::Latest);
    return InPeriod(std::move(minutes), Join::Latest);
  }

  // The running minute is taken from the trades themselves, which are up to five seconds ahead of the records.
  Series Sums(I32 TrTradeStats::*field, int newest_hhmm, double newest_sum) const {
    Series minutes;
    for (const TrTradeStats& record : context_.series.Records<TrTradeStats>(TradesId()))
      if (record.Time.Minutes() >= kOpeningMinute)
        Put(minutes, MinuteOf(record.Time), record.Slot == 0 ? 0 : record.*field, Join::Sum);
    if (!minutes.empty() && newest_hhmm / 100 * 60 + newest_hhmm % 100 - kOpeningMinute == std::ssize(minutes) - 1)
      minutes.back() = static_cast<float>(newest_sum);
    return InPeriod(std::move(minutes), Join::Sum);
  }

  // Ordered lots less traded lots: at the opening, and from then on against the opening.
  Series Unfilled(Series ordered) const {
    const Series traded = Trades(0x02);
    std::optional<float> opening;
    for (std::size_t i = 0; i < ordered.size(); ++i) {
      const bool known = i < traded.size() && HasValue(ordered[i]) && HasValue(traded[i]);
      ordered[i] = known ? ordered[i] - traded[i] - opening.value_or(0) : kNoValue;
      if (known && !opening) opening = ordered[i];
    }
    return ordered;
  }

  FeedContext& context_;
  const bool listed_, by_minute_;
};

}  // namespace

void KernelState::BuildTradeShareCurve() {
  constexpr std::size_t kDays = 3, kMostBars = 99, kMinutesPerBar = 5;
  TArraysOfSingle days = context.owner.GetWeightIndexVolumes();
  days.resize(std::min(days.size(), kDays));
  TArrayOfDouble done(1);  // by the end of each bar
  for (const Series& volumes : days)
    for (std::size_t bar = 0; bar < std::min(volumes.size(), kMostBars); ++bar) {
      done.resize(std::max(done.size(), bar + 2));
      if (HasValue(volumes[bar])) done[bar + 1] += volumes[bar];
    }
  for (std::size_t bar = 1; bar < done.size(); ++bar) done[bar] += done[bar - 1];

  Series curve(kSessionMinutes + 1);
  const auto share = [&](std::size_t bar) { return done[std::min(bar, done.size() - 1)] / done.back(); };
  if (done.back() > 0.1)
    for (std::size_t i = 0; i < curve.size(); ++i) {
      const std::size_t minute = std::max(i, kMinutesPerBar - 1), bar = minute / kMinutesPerBar;
      curve[i] = static_cast<float>(
          std::lerp(share(bar), share(bar + 1), static_cast<double>(minute % kMinutesPerBar) / kMinutesPerBar));
    }
  const std::lock_guard lock(mutex);
  share_curve = std::move(curve);
}

bool ToKernel::IsMarketStatCode(int code) { return SeriesOfCode(code).has_value(); }

float ToKernel::GetMarketStatValue(int code, int slot) {
  const auto series = SeriesOfCode(code);
  if (!series || DuringClearMarket()) return kNoValue;
  const int item = code & 0xFF, index_code = (live::kIndexValue & ~0xFF) | item;
  FeedContext& context = state_->context;
  context.RequestSeriesResend(*series);
  if (!IsTradeSeries(*series)) return ValueAt(context.series, *series, slot, item, OrderValue);
  if (item == kEstimatedTurnover) return GET_ESTIMATE_TV(*state_, *series);
  if (index_code != live::kIndexValue && (index_code < live::kIndexChange || index_code > live::kIndexStep))
    return ValueAt(context.series, *series, slot, item, TradeValue);
  const auto index = FindSecurityObject(kIndexSecu, *series == kPktTradesTSE ? kExchangeIndex : kOtcIndex);
  const float value = index ? index->GET_REAL_DATA(index_code, slot) : kNoValue;
  return HasValue(value) ? value : 0;
}

TArrayOfSingle ToKernel::GetMarketStatArray(int code, int period) {
  const auto series = SeriesOfCode(code);
  if (!series || DuringClearMarket()) return {};
  state_->context.RequestSeriesResend(*series);
  const MinuteSeries minutes(state_->context, *series, period);
  return IsTradeSeries(*series) ? minutes.Trades(code & 0xFF) : minutes.Orders(code & 0xFF);
}

Bytes ToKernel::DoGetListBCDKLM(char letter) {
  const auto series = SeriesOfLetter(letter);
  if (!series || DuringClearMarket()) return {};
  if (!state_->index_series && IsIndexSeries(*series)) return {};
  state_->context.RequestSeriesResend(*series);
  return state_->context.series.RecordBytes(*series);
}

int ToKernel::GetSeriesCount(int series) const {
  return series >= 0 && series < std::ssize(kAllSeries) ? state_->context.series.Count(kAllSeries[series]) : 0;
}
