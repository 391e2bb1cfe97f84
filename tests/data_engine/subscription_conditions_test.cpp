// The conditions of subscriptions, on a security that is traded by hand.
#include <gtest/gtest.h>

#include "../security_calc/Market.h"
#include "data_engine/subscriptions/ToSubsCri.h"
#include "data_engine/subscriptions/conditions.h"
#include "foundation/text/Text.h"
#include "security_calc/Evaluation.h"

namespace {

struct Deal {
  float price, volume = 10;
  int minute = 0;  // from 09:00
};
using Deals = std::vector<Deal>;

// Highs of 106, lows of 94, closes between 98 and 102 that end with two rising days at 100; volumes 100 to 300.
const std::vector<Candle> kDays = {{100, 101, 99, 100, 100},
                                   {100, 106, 99, 102, 300},
                                   {102, 102, 94, 98, 100},
                                   {98, 100, 98, 99, 200},
                                   {99, 101, 99, 100, 150}};

class Desk {
 public:
  explicit Desk(std::string_view text, const std::vector<Candle>& days = kDays) : criterion(text) {
    market.With(days);
    const float close = days.back().close;
    view = {.id = "2330",
            .date = Weekday(static_cast<int>(days.size())),
            .now = {.hour = 8, .minute = 50},
            .quote = {.reference = close, .limit_up = close * 1.1f, .limit_down = close * 0.9f},
            .trades_from = [this](int first) { return std::vector(trades.begin() + first, trades.end()); },
            .load = [this] { return market.FindSecuData("2330"); }};
    for (ToSubsCriItem& item : criterion.items) item.States[view.id] = {};
  }

  // At the ask when the price does not fall.
  void Trade(Deal deal) {
    SubsQuote& q = view.quote;
    TrTick& trade = trades.emplace_back();
    trade.VolumeBefore = q.volume, trade.VolumeAfter = q.volume + deal.volume, trade.Price = deal.price;
    trade.Hour = static_cast<std::uint8_t>(9 + deal.minute / 60), trade.Minute = deal.minute % 60;
    q.ask = deal.price + (deal.price >= q.last ? 0 : 0.5f), q.bid = q.ask - 0.5f;
    trade.Bid = q.bid, trade.Ask = q.ask;
    if (q.open == 0) q.open = q.high = q.low = deal.price;
    q.high = std::max(q.high, deal.price), q.low = std::min(q.low, deal.price), q.trade_volume = deal.volume;
    q = WithTrade(q, trade);
    view.trade_count = static_cast<int>(trades.size());
    view.now = {.hour = q.hour, .minute = q.minute};
    market.Trade(view.date, TrZdtStkData{0, 0, q.last, q.open, q.high, q.low, 0, q.volume, q.reference});
    view.RawData()->UpdateLiveBars();
  }

  // Subscribed before the opening; a character for each trade.
  std::string AsStock(const Deals& deals) {
    criterion.Reset(view);
    std::string fired;
    for (float value; const Deal& deal : deals) Trade(deal), fired += criterion.Fires(view, value) ? 'X' : '.';
    return fired;
  }
  // Subscribed after a first trade at 100; checked behind every `batch` trades.
  std::string AsFuture(const Deals& deals, int batch = 1) {
    view.future = true;
    Trade({100});
    criterion.Reset(view);
    std::string fired;
    for (const Deal& deal : deals) {
      Trade(deal);
      for (int i = view.trade_count - batch; (view.trade_count - 1) % batch == 0 && i < view.trade_count; ++i)
        fired += FutureItemsHold(criterion.items, view, trades[i], i) ? 'X' : '.';
    }
    return fired;
  }

  MemoryMarket market;
  std::vector<TrTick> trades;
  SubsView view;
  ToSubsCri criterion;
};

struct Case {
  const char *what, *criterion;
  Deals deals;
  const char* fired;
};

TEST(SubscriptionConditions, OfStocks) {
  const Case cases[] = {
      {"day high, from the third trade", "2000,0,0", {{100}, {101}, {102}, {102}, {101}, {103}}, "..X..X"},
      {"high of 4 bars, then each higher", "2002,0,0,4", {{106}, {107}, {107}, {108}}, ".X.X"},
      {"the threshold stays", "2062,0,1,3", {{94}, {93}, {93}}, ".XX"},
      {"too few bars", "2002,0,0,6", {{109}}, "."},
      {"not prepared holds by no operator", "2028,0,3,9,2", {{100, 999}}, "."},
      {"a negative count", "2004,0,0,-3", {{100}, {101}}, ".."},
      {"third white candle", "2004,0,0,3", {{101}, {102}, {100}}, ".X."},
      {"no fourth", "2004,0,0,4", {{101}, {102}}, ".."},
      {"third rise, though subscribed before the opening", "2006,0,0,3", {{101}, {99}}, "X."},
      {"two rising trades, the first against the reference",
       "2007,0,0,2",
       {{101}, {102}, {102}, {103}, {104}},
       ".X..X"},
      {"two large trades at the ask",
       "2014,0,0,2,20",
       {{100, 20}, {101, 30}, {101, 19}, {101, 20}, {100, 20}},
       ".X..."},
      {"at the bid, whatever is written", "6102,0,0,2,999", {{100}, {99}, {98}}, "..X"},
      {"2 % in five minutes", "2061,11,0,5,0.02", {{101, 1, 0}, {103, 1, 1}, {104, 1, 6}, {106, 1, 7}}, ".X.X"},
      {"not on days", "2061,0,0,5,0.02", {{101}, {109}}, ".."},
      {"limit after days without", "2018,0,0,3", {{109}, {110}, {110}}, ".XX"},
      {"more days than there are", "2018,0,0,9", {{110}}, "."},
      {"today's first trade at the limit", "2060,3,1,1", {{90}, {90}, {91}, {90}}, "X..."},
      {"back at the limit", "2020,0,0", {{110}, {109}, {110}, {110}}, "..X."},
      {"limit just left", "2022,0,1", {{90}, {91}, {92}}, ".X."},
      {"off the limit", "2023,0,0", {{109}, {110}, {109}, {108}}, "..XX"},
      {"most volume of 3 bars", "2026,0,0,3", {{100, 200}, {100, 1}}, ".X"},
      {"twice the mean of 2 bars", "2028,0,0,2,2", {{100, 350}, {100, 1}}, ".X"},
      {"never", "2029,0,0", Deals(11, {90}), "..........."},
      {"above 5 % of the day, from ten trades on", "2030,0,0", Deals(10, {100}), ".........X"},
      {"a large trade", "2031,0,3,500", {{100, 499}, {100, 500}, {100, 500}}, ".XX"},
      {"a crossing is told once", "2055,0,10,101", {{100}, {102}, {103}, {101}, {102}}, ".X..X"},
      {"the first trade may cross", "2055,0,10,101", {{102}}, "X"},
      {"the mean of the 2 bars before today's", "2055,0,11,-2002", {{100}, {99.5}, {99}}, "..X"},
      {"volume against its mean", "6105,0,0,2", {{100, 175}, {100, 1}}, ".X"},
      {"at the limit-down price", "6055,0,2,0", {{91}, {90}}, ".X"},
      {"3 % down", "6053,0,0,3", {{97}, {96.5}}, ".X"},
      {"2 up, crossed from yesterday's close", "6056,0,10,2", {{103}, {104}}, "X."},
      {"out of a narrow band", "2063,0,0,3,0.03,0.01", {{101}, {101.5}}, ".X"},
      {"the band is too wide", "2063,0,0,4,0.03,0.01", {{109}}, "."},
      {"above the last 2 closes", "2070,0,0,1,2", {{100}, {100.5}}, ".X"},
      {"yesterday's was already", "2070,0,0,2,2", {{95}}, "X"},
      {"above the channel", "2090,0,0,4,5,1", {{100}, {105}}, ".X"},
      {"the close falls through its mean", "2095,0,1,1,3,99,3,99,3", {{100}, {98}}, ".X"},
      {"all items must hold", "2055,0,0,101#2031,0,0,50", {{102}, {100, 60}, {102, 60}}, "..X"},
  };
  for (const Case& c : cases) EXPECT_EQ(Desk(c.criterion).AsStock(c.deals), c.fired) << c.criterion << ": " << c.what;
}

TEST(SubscriptionConditions, OfFutures) {
  const Case cases[] = {
      {"each new high", "2000,0,0", {{101}, {101}, {102}}, "X.X"},
      {"three bars unless told", "2002,0,0", {{102}, {103}}, ".X"},
      {"told when it begins to hold", "2006,0,0", {{101}, {102}, {99}, {101}}, "X..X"},
      {"a count beyond the bars", "2004,0,0,9", {{101}}, "."},
      {"300 lots unless told", "2031,0,3", {{100, 299}, {100, 300}, {100, 300}}, ".XX"},
      {"limit just left", "2022,0,0", {{110}, {109}, {108}}, ".X."},
      {"a level, on every trade", "2055,0,0,101", {{102}, {103}, {100}}, "XX."},
      {"the volume crosses", "2056,0,10,25", {{100}, {100}, {100}}, ".X."},
      {"only for stocks", "2007,0,0,1", {{101}, {102}}, ".."},
  };
  for (const Case& c : cases) EXPECT_EQ(Desk(c.criterion).AsFuture(c.deals), c.fired) << c.criterion << ": " << c.what;
  EXPECT_EQ(Desk("2006,0,0").AsFuture({{101}, {102}, {103}}, 3), "..X") << "only the latest trade of a walk";
  EXPECT_EQ(Desk("2000,0,0").AsFuture({{101}, {99}, {103}}, 3), "X.X") << "each trade by its own price";
}

// The price that is waited for is the one at which today's lines really change sides.
TEST(SubscriptionConditions, IndicatorsCrossWhereTheyAreSaidTo) {
  const struct {
    const char* criterion;
    int fast, slow;
    TArrayOfSingle fast_parameters, slow_parameters;
  } cases[] = {{"2036,0,0,5,10", 0x102, 0x102, {5}, {10}}, {"2044,0,0,9,3", 0x20C, 0x20D, {9, 3}, {9, 3}}};
  const std::vector<Candle> walk = RandomWalk(160, 7);
  for (const auto& c : cases) {
    int crossings = 0;
    for (std::size_t today = 60; today < walk.size(); ++today) {
      Desk desk(c.criterion, {walk.begin(), walk.begin() + today});
      const Candle& day = walk[today];
      const bool fired = desk.AsStock({{day.high}, {day.low}, {day.close}}).back() == 'X';
      Evaluation lines(*desk.view.RawData(), 0);
      const auto fast = lines.Get(c.fast, c.fast_parameters).rbegin(),
                 slow = lines.Get(c.slow, c.slow_parameters).rbegin();
      if (std::min(std::fabs(fast[0] - slow[0]), std::fabs(fast[1] - slow[1])) < 1e-3) continue;
      EXPECT_EQ(fired, fast[1] < slow[1] && fast[0] > slow[0]) << c.criterion << " on day " << today;
      crossings += fired;
    }
    EXPECT_GT(crossings, 0) << c.criterion;
  }
}

TEST(SubscriptionConditions, EachStockIsPreparedAgainWhenItsBarEnds) {
  Desk desk("2062,8,0,1");
  ToSubsCriItem& item = desk.criterion.items[0];
  desk.Trade({100, 1, 50});
  item.doReset_Warn(desk.view);
  EXPECT_EQ(item.States["2330"].bar_end, 10 * 60 + 30);
  desk.Trade({100, 1, 90});
  SubsView other = desk.view;
  item.States[other.id = "2317"] = {};
  item.doCheck_Warn(other);
  item.doCheck_Warn(desk.view);
  EXPECT_EQ(item.States["2330"].bar_end, 11 * 60 + 15);
}

TEST(SubscriptionConditions, AnyNumbersAreSafe) {
  const char* const kNumbers[] = {"0", "1", "-1", "3", "5", "6", "-2003", "2147483647", "-2147483648", "1e38", "x"};
  std::mt19937 random(1);
  const auto any = [&] { return kNumbers[random() % std::size(kNumbers)]; };
  for (int code = 2000; code <= 6105; ++code)
    for (int i = 0; FindStockCondition(code) && i < 40; ++i) {
      const std::string text = Format("%d,%s,%s,%s,%s,%s,%s,%s,%s", code, i % 2 ? "0" : any(), any(), any(), any(),
                                      any(), any(), any(), any());
      const Deals deals = {{110}, {100}, {110}, {90}};
      EXPECT_NO_THROW(Desk(text).AsStock(deals)) << text;
      EXPECT_NO_THROW(Desk(text).AsFuture(deals)) << text;
    }
}

TEST(SubscriptionTexts, WhatIsValid) {
  const std::pair<const char*, const char*> cases[] = {{"2002,0,0,20", "2002,0,0,20|0"},
                                                       {"2002,0,0|2330", ""},
                                                       {"2099&5|2330", "2099&5|2330"},
                                                       {"197108|1", "197108|1"},
                                                       {"197208,0,0,0", ""},
                                                       {"2001,0,0,0", ""},
                                                       {"|2330", ""},
                                                       {"", ""}};
  for (const auto& [text, normal] : cases) EXPECT_EQ(NormalizeCri(text), normal) << text;
  EXPECT_EQ(ToSubsCri("2000,0,0#2099&5").period, 5);
  EXPECT_EQ(ToSubsCri("2000,0,0&-3").period, 0);
  EXPECT_FALSE(ToSubsCri("2000,0,0#10000").Valid());
  EXPECT_EQ(NumericFutureId("TXFA5") + NumericFutureId("MXFL") + NumericFutureId("TXF"), "95019548TXF");
  EXPECT_EQ(DisplayFutureId("9519", {.year = 2029, .month = 7}) + DisplayFutureId("9501", {.year = 2029, .month = 7}),
            "EXFG9TXFA0");
}

TEST(SubscriptionTexts, WhenAPeriodIsDue) {
  const struct {
    int hour, minute;
    DueMode mode;
    bool due;
    int mark;
  } steps[] = {{9, 7, DueMode::kAdvance, false, 10},   {9, 10, DueMode::kEveryTrade, false, 10},
               {9, 10, DueMode::kTest, true, 10},      {9, 10, DueMode::kAdvance, true, 15},
               {13, 31, DueMode::kAdvance, false, 15}, {13, 34, DueMode::kAdvance, true, 15},
               {13, 35, DueMode::kAdvance, false, 15}};
  for (std::int64_t mark = 0; const auto& step : steps) {
    EXPECT_EQ(IsPeriodDue({.hour = step.hour, .minute = step.minute}, mark, 5, step.mode), step.due) << step.minute;
    EXPECT_EQ(mark, step.mark);
  }
}

}  // namespace
