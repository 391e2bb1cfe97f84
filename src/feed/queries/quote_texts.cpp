#include "feed/queries/item_texts.h"
#include "foundation/files/TGxDEBUG.h"

namespace item_texts {
namespace {

int Whole(float value) { return HasValue(value) ? RoundToInteger(value) : 0; }
int ScaleToInt(float value, float scale) { return HasValue(value) ? RoundToInteger(double{value} * scale) : 0; }

template <class Area, class Pair>
std::string Book(const Area& q, Pair pair) {
  std::string bids, asks;
  for (int level = 0; level < 5; ++level) {
    bids += pair(q.Bid[level], static_cast<float>(q.BidVolume[level]));
    asks += pair(q.Ask[level], static_cast<float>(q.AskVolume[level]));
  }
  return bids + asks;
}
std::string PlainPair(float price, float volume) {
  return HasValue(price) ? Format("%f_%d,", price, Whole(volume)) : "";
}

template <class Area>
std::string TradeStamp(const Area& q) {
  const TrClockTime time = TrClockTime::Unpack(q.TradeTime);
  return Format("%d_%d_%d_%d,", time.Hour, time.Minute, time.Second, int{q.Sequence});
}

struct TickFacts {
  int count, last_volume_before;
};
TickFacts FactsOf(Security& security) {
  security.RequestResend(Security::Asker::Screen);
  return security.WithTicks([](const TickStore& store) {
    return TickFacts{store.Count(), store.Last() ? Whole(store.Last()->VolumeBefore) : 0};
  });
}

// `day` has the last, open, high and low price; `more` goes in before the stamp of the last trade.
template <class Area>
std::string ContractSummary(const Area& q, TickFacts ticks, std::array<float, 4> day, const std::string& more) {
  const auto scaled = [&](float price) { return ScaleToInt(price, q.Scale); };
  const TrOrderFigures& orders = q.Orders;
  return Book(q, [&](float price, float volume) { return Format("%d_%d,", scaled(price), Whole(volume)); }) +
         Format("%d,%d,%d,%d,%d,%d,", ticks.count, scaled(day[0]), Whole(q.Volume), scaled(day[1]), scaled(day[2]),
                scaled(day[3])) +
         Format("%d,%d,%d_%d,%d_%d,%d_%d,", Whole(q.SoldVolume), Whole(q.BoughtVolume), Whole(orders.BuyTrades),
                Whole(orders.SellTrades), Whole(orders.BidOrders), Whole(orders.BidLots), Whole(orders.AskOrders),
                Whole(orders.AskLots)) +
         Format("%d,%d,%d,%d,%d,%d,", scaled(q.Settlement), Whole(q.OpenInterest), scaled(q.Reference),
                scaled(q.LimitUp), scaled(q.LimitDown), q.Decimals) +
         more + TradeStamp(q) + Format("%d,%d,%d", q.InTrial, ticks.last_volume_before, q.Side);
}

std::string TimeText(const TrTick& t) {
  return Format("%2.2d_%2.2d_%2.2d_%3.3d", t.Hour, t.Minute, t.Second, int{t.Sequence});
}

// What a tick's line has behind its time.
std::string TickFields(const TrTick& t, SecuType type, float scale, bool with_volume) {
  const float bid = t.Bid, ask = t.Ask, price = t.Price, after = t.VolumeAfter;
  const auto scaled = [&] {
    return Format("%d,%d,%d", ScaleToInt(bid, scale), ScaleToInt(ask, scale), ScaleToInt(price, scale));
  };
  switch (type) {
    case kStockSecu:
      return Format("%f,%f,%f,%.0f", bid, ask, price, after);
    case kFutureSecu:
    case kIndexSecu:
      return Format("%s,%f", scaled(), with_volume ? after : 0);
    case kOptionSecu:
      return Format("%s,%.0f", scaled(), after);
    case kEmergingSecu:
      return Format("0,0,%.0f,%.0f", price, after);
    default:
      return Format("%f,%.0f", price, after);
  }
}

}  // namespace

std::string Basics(const TrSecu_STK& q) {
  if (q.Reference == 0) return {};
  return Format("%f,%f,%f,$%X,$%X,%d", float{q.Reference}, float{q.LimitUp}, float{q.LimitDown},
                q.Status & kStatusNotice, q.Attributes, int{q.MatchInterval});
}

std::string Basics(const TrSecu_ZQ& q) {
  return Format("%f,%f,%f", float{q.Reference}, float{q.LimitUp}, float{q.LimitDown});
}

std::string Summary(ToSecu_STK& stock, bool trading_time) {
  const TickFacts ticks = FactsOf(stock);
  const TrSecu_STK q = stock.Quote();
  if (const int hour = TrClockTime::Unpack(q.TradeTime).Hour; hour < 8 || hour > 13) return {};
  const std::string day =
      ticks.count == 0 ? "0,0,0,0,0,0,0,0,"
                       : Format("%d,%f,%d,%f,%f,%f,%d,%d,", ticks.count, float{q.Last}, Whole(q.Volume), float{q.Open},
                                float{q.High}, float{q.Low}, Whole(q.SoldVolume), Whole(q.BoughtVolume));
  return Book(q, PlainPair) + day + TradeStamp(q) +
         Format("%d,%d,%d", trading_time * 10 + q.InTrial, ticks.last_volume_before, q.Side);
}

std::string Summary(ToSecu_ZQ& security) {
  const TickFacts ticks = FactsOf(security);
  const TrSecu_ZQ q = security.Quote();
  const std::string day = ticks.count == 0 ? "0,0,0,0,0,0,"
                                           : Format("%d,%f,%d,%f,%f,%f,", ticks.count, float{q.Last}, int{q.Volume},
                                                    float{q.Open}, float{q.High}, float{q.Low});
  return Book(q, PlainPair) + day + TradeStamp(q) + std::to_string(ticks.last_volume_before);
}

std::string Summary(ToSecu_FUT& future, Levels levels) {
  const TickFacts ticks = FactsOf(future);
  const TrSecu_FUT q = future.Quote();
  const TrSTKDATA day = future.GetQuoteSummary();
  const std::string sixth = Format("%d_%d,%d_%d,", ScaleToInt(q.Bid[5], q.Scale), Whole(q.BidVolume[5]),
                                   ScaleToInt(q.Ask[5], q.Scale), Whole(q.AskVolume[5]));
  return ContractSummary(q, ticks, {day.Close, day.Open, day.High, day.Low}, levels == Levels::Six ? sixth : "");
}

std::string Summary(ToSecu_OPT& option) {
  const TickFacts ticks = FactsOf(option);
  const TrSecu_OPT q = option.Quote();
  return ContractSummary(q, ticks, {q.Last, q.Open, q.High, q.Low}, q.Underlying.str() + ",");
}

std::string Summary(const TrSecu_EMG& q) {
  TArrayOfString values;
  for (const int value : {q.ListValue, q.Bid, q.BidVolume, q.Ask, q.AskVolume, q.High, q.Low, q.DayValue1, q.Last,
                          q.TickVolume, q.Volume, q.Turnover, q.DayValue2, q.VolumeBefore})
    values.push_back(std::to_string(value));
  return q.Id.str() + "," + TradeStamp(q) + Join(values, ",");
}

std::string Ticks(Security& security, By by, Range range, Volumes volumes) {
  const SecuType type = security.Type();
  const bool is_future = type == kFutureSecu || type == kIndexSecu, is_co_brand = type > kEmergingSecu;
  const float scale = is_future             ? security.FutureQuote()->Scale
                      : type == kOptionSecu ? security.OptionQuote()->Scale
                                            : 1.0f;
  const bool with_volume = volumes == Volumes::Always || security.Rules().volume_unit != 1;
  const auto is_listed = [&](const TrTick& t) {
    const bool traded = t.VolumeAfter > t.VolumeBefore;
    if (is_future) return t.VolumeBefore >= 0 && (by == By::Volume || traded || t.VolumeAfter <= 0);
    return traded || (by == By::Volume && (type == kStockSecu || is_co_brand));
  };
  // The ticks of a sector index above 10,000 points are suspect, and logged.
  const std::string& id = security.SecurityID();
  const bool is_sector = is_future && by == By::Volume && id.size() >= 6 && id.substr(3, 3) == "000";

  const std::vector<TrTick> ticks = security.Ticks();
  std::string text;
  for (std::size_t i = 0; i < ticks.size(); ++i) {
    const TrTick& tick = ticks[i];
    const double key = by == By::Volume ? tick.VolumeBefore : static_cast<double>(i + 1);
    if (key > range.to) break;
    if (key < range.from || !is_listed(tick)) continue;
    if (by == By::Volume && !is_future && i > 0 && Whole(ticks[i - 1].VolumeAfter) != Whole(tick.VolumeBefore))
      text += Format("%d,%s,%s,%.0f\r\n", Whole(ticks[i - 1].VolumeAfter), TimeText(tick), is_co_brand ? "0" : "0,0,0",
                     key);
    const std::string line = Format("%.0f,%s,%s", key, TimeText(tick), TickFields(tick, type, scale, with_volume));
    if (is_sector && ScaleToInt(tick.Price, scale) > 1'000'000) TGxDEBUG::WriteLog("10014.TXT", id + ":" + line);
    text += line + "\r\n";
  }
  return text;
}

}  // namespace item_texts
