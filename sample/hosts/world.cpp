#include "sample/hosts/world.h"

#include <algorithm>
#include <cmath>

#include "sample/hosts/quotes.h"
#include "sample/market/cast.h"
#include "sample/packets/packets.h"

namespace sample {
namespace {

using packets::operator+=;

struct Abroad {
  int item;
  double level, unit;            // the feed's number is their product
  double swing;                  // in a day, as a part of the level
  int opening = 0, closing = 0;  // of a market that trades during our day
};
constexpr Abroad kAbroad[] = {
    {1, 1.29, 1e4, 0.003},
    {3, 0.67, 1e4, 0.004},
    {4, 156.2, 100, 0.004},
    {5, 0.89, 1e4, 0.003},
    {6, 1.37, 1e4, 0.002},
    {7, 7.8, 1e4, 0.0003},
    {8, 32.4, 1e3, 0.002},
    {9, 2420, 100, 0.006},
    {10, 30.2, 100, 0.012},
    {11, 990, 100, 0.01},
    {12, 1.09, 1e4, 0.002},
    {13, 40'000, 10, 0.007},
    {14, 18'000, 100, 0.01},
    {15, 8200, 10, 0.006},
    {16, 40'500, 1, 0.01, At(8, 0), At(14, 0)},
    {17, 17'700, 1, 0.012, At(9, 30), At(16, 0)},
};
constexpr int kBar = 300;

const Abroad* Find(int item) {
  const auto found = std::ranges::find(kAbroad, item, &Abroad::item);
  return found == std::end(kAbroad) ? nullptr : found;
}

// Waves of ever shorter length and lower height look like a price, and any moment of it can be asked for.
int ValueAt(const Market& market, const Abroad& abroad, int second) {
  Random random(market.Made().seed, "abroad", {}, abroad.item << 16 | market.Today());
  double move = 0;
  for (double length = 9000, height = 1; length > 10; length *= 0.43, height *= 0.62)
    move += height * std::sin(second / length + random.Between(0, 6.283));
  return RoundToInteger(abroad.level * abroad.unit * (1 + abroad.swing * move));
}

// The others closed during our night: their day is shown whole.
Bytes IndexPacket(const Market& market, const Abroad& abroad, int second) {
  const bool live = abroad.opening != 0;
  const int opening = live ? abroad.opening : 0, now = live ? std::min(second, abroad.closing) : At(4, 0);
  if (now <= opening) return {};
  const int open = ValueAt(market, abroad, opening), latest = ValueAt(market, abroad, now);
  int high = latest, low = latest;
  for (int at = opening; at < now; at += kBar) {
    const int value = ValueAt(market, abroad, at);
    high = std::max(high, value), low = std::min(low, value);
  }
  return packets::IntlIndex(abroad.item, ClockTime((now + kBar - 1) / kBar * kBar).Hhmm(), open, high, low, latest);
}

Bytes NewsOf(const TradingDay& day, const Security& s, int number, int second, Random& random) {
  const Quote quote = day.QuoteAt(s, second);
  const double move = quote.trades.empty() ? 0 : (quote.last / s.reference - 1) * 100;
  const std::string product = Split(IndustryOf(s.industry).products, "、")[0];
  constexpr const char* kGood[] = {"%s接單暢旺，%s產能滿載", "%s新產品出貨，%s業務看增", "法人買超%s，看好%s需求"};
  constexpr const char* kBad[] = {"%s展望保守，%s庫存待消化", "%s成本上升，%s毛利承壓", "法人調節%s，%s報價走弱"};
  TArrayOfString lines = {Format("%s（%s）主要經營%s。", s.long_name, s.id, IndustryOf(s.industry).products),
                          quote.trades.empty() ? Format("昨日收盤%.2f元。", s.reference)
                                               : Format("目前股價%.2f元，%s%.2f%%，成交%d張。", quote.last,
                                                        move < 0 ? "下跌" : "上漲", std::abs(move), quote.volume),
                          "本則新聞為範例資料，內容全屬虛構。"};
  const std::string time = Format("%2.2d:%2.2d ", second / 3600, second / 60 % 60);
  return packets::News(number, time + "〔範例〕" + Format((move < 0 ? kBad : kGood)[random.Below(3)], s.name, product),
                       lines);
}

}  // namespace

int SlotAt(int second) { return second < kOpening ? -1 : std::min((second - kOpening) / 5, kSeriesSlots - 1); }

Statistics::Statistics(const TradingDay& day, Exchange exchange) : trades(kSeriesSlots), orders(kSeriesSlots) {
  struct Slot {
    int count, lots[2];  // at the bid, at the ask
    double money[2];
    int states[6];  // changes of the six counts of the record
  };
  enum { LimitUp, LimitDown, Rising, Falling, Unchanged, Untraded };
  std::vector<Slot> slots(kSeriesSlots);
  const Market& market = day.Of();
  for (const int member : market[exchange == Exchange::Listed ? kListedIndex : kOtcIndex].members) {
    const Security& s = market.Securities()[member];
    const auto count = [&](Slot& slot, float price, int step) {
      slot.states[price == 0            ? Untraded
                  : price > s.reference ? Rising
                  : price < s.reference ? Falling
                                        : Unchanged] += step;
      if (price == s.limit_up || price == s.limit_down) slot.states[price == s.limit_up ? LimitUp : LimitDown] += step;
    };
    count(slots[0], 0, 1);
    for (float before = 0; const Trade& trade : day.Trades(s)) {
      Slot& slot = slots[std::min((trade.second - kOpening + 4) / 5, kSeriesSlots - 1)];
      ++slot.count;
      const bool at_ask = trade.side == kSideAsk;
      slot.lots[at_ask] += trade.volume, slot.money[at_ask] += trade.volume * (trade.price / 10.0);
      count(slot, before, -1), count(slot, trade.price, 1);
      before = trade.price;
    }
  }
  Random random(market.Made().seed, "orders", {}, static_cast<int>(exchange));
  double money = 0, bid_lots = 0, ask_lots = 0, bid_orders = 0, ask_orders = 0;
  int lots = 0, count = 0, states[6] = {};
  for (int k = 0; const Slot& slot : slots) {
    TrTradeStats& t = trades[k];
    TrOrderStats& o = orders[k];
    t.Slot = o.Slot = static_cast<std::uint16_t>(k);
    t.Time = o.Time = packets::TimeOfSlot(k);
    t.Groups[0].Turnover = RoundToInteger(money += slot.money[0] + slot.money[1]);
    t.Groups[0].Lots = lots += slot.lots[0] + slot.lots[1];
    t.Groups[0].Trades = count += slot.count;
    for (int i = 0; U16 * field : {&t.AtLimitUp, &t.AtLimitDown, &t.Rising, &t.Falling, &t.Unchanged, &t.Untraded})
      *field = static_cast<std::uint16_t>(states[i] += slot.states[i]), ++i;
    t.BidLots = slot.lots[0], t.AskLots = slot.lots[1];
    t.BidAmount = RoundToInteger(slot.money[0]), t.AskAmount = RoundToInteger(slot.money[1]);

    // More is ordered than traded, by the side that presses; and much of it before the opening.
    const double waiting = k == 0 ? 4.0 * (slot.lots[0] + slot.lots[1]) : 2;
    const double bids = waiting + (slot.lots[1] * 2.6 + slot.lots[0] * 1.3) * random.Between(0.8, 1.2);
    const double asks = waiting + (slot.lots[0] * 2.5 + slot.lots[1] * 1.3) * random.Between(0.8, 1.2);
    bid_lots += bids, bid_orders += bids / random.Between(5, 8);
    ask_lots += asks, ask_orders += asks / random.Between(5, 8);
    const auto fill = [&](int group, double of_bids, double of_asks) {
      o.Groups[group].BidOrders = ToInteger(bid_orders * of_bids),
      o.Groups[group].BidLots = ToInteger(bid_lots * of_bids);
      o.Groups[group].AskOrders = ToInteger(ask_orders * of_asks),
      o.Groups[group].AskLots = ToInteger(ask_lots * of_asks);
    };
    fill(0, 1, 1);
    if (exchange == Exchange::Listed) fill(2, 0.05, 0.03), fill(3, 0.025, 0.04);
    ++k;
  }
}

Bytes AbroadPacket(const Market& market, int item, int second) {
  const Abroad* abroad = Find(item);
  if (!abroad) return {};
  if (item > kLastForexItem) return IndexPacket(market, *abroad, second);
  const int value = ValueAt(market, *abroad, second);
  return packets::Forex(item, value, value + std::max(2, value / 3000));
}

Bytes AbroadSoFar(const Market& market, int item, int second) {
  const Abroad* abroad = Find(item);
  Bytes frames;
  if (abroad && item > kLastForexItem) {
    const int close = ValueAt(market, *abroad, abroad->opening - 2 * kBar);
    frames = packets::IntlIndex(item, 0, close, close, close, close);
    for (int at = abroad->opening + kBar; at < std::min(second, abroad->closing); at += kBar)
      frames += IndexPacket(market, *abroad, at);
  }
  return frames += AbroadPacket(market, item, second);
}

std::vector<Notice> NoticesOf(const TradingDay& day) {
  const Market& market = day.Of();
  const auto named = [&](const char* id) { return Format("〔範例〕%s%s", id, market[id].name); };
  std::vector<Notice> notices = {
      {At(8, 30), packets::Announcement(kPktAnnounceTSE, 1, named(kSuspended) + "今日繼續暫停交易。")},
      {At(8, 30),
       packets::Announcement(kPktAnnounceTSE, 2, named(kTodayWatched) + "列為處置股票，每二十分鐘撮合一次。")},
      {At(8, 31), packets::Announcement(kPktAnnounceOTC, 1, named(kFewBars) + "為新上櫃股票。")},
      {At(9, 20), packets::Announcement(kPktAnnounceOTC, 9001, "〔範例〕本則為緊急公告的範例。")},
      {kPauseBegins, packets::Announcement(kPktAnnounceTSE, 9001, named(kTodayPaused) + "暫停交易二十分鐘。")},
      {kPauseEnds, packets::Announcement(kPktAnnounceTSE, 9002, named(kTodayPaused) + "恢復交易。")},
  };
  Random random(market.Made().seed, "news");
  const std::vector<const Security*> stocks = market.OfKind(Kind::Stock);
  for (int number = 1, second = At(8, 32); second < At(14, 0); ++number, second += 60 + random.Below(240)) {
    const Security& s = number == 1 ? market[kBlueChip] : *stocks[random.Below(static_cast<int>(stocks.size()))];
    notices.push_back({second, NewsOf(day, s, number, second, random)});
  }
  std::ranges::stable_sort(notices, {}, &Notice::second);
  return notices;
}

}  // namespace sample
