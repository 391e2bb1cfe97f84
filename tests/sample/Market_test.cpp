#include <gtest/gtest.h>

#include <set>

#include "foundation/market/TGxSTKPRC.h"
#include "sample/market/TradingDay.h"

using namespace sample;

namespace {

bool OnGrid(const Security& s, float price) {
  using enum TGxSTKPRC::Grid;
  const auto grid = s.kind == Kind::Certificate ? kBeneficiaries : kStocks;
  return price > 0 && std::abs(TGxSTKPRC::RoundToTick(0, price, grid) - price) < 1e-4;
}

TEST(SampleMarket, BarsKeepTheRulesOfTheExchange) {
  int limit_days = 0, gaps = 0;
  for (const Security& s : SmallMarket().Securities()) {
    if (!s.InStockList()) continue;
    const TrSTKDATA* before = nullptr;
    for (const TrSTKDATA& bar : s.days) {
      const float reference = bar.Close - bar.Change;
      for (const float price : {bar.Open, bar.High, bar.Low, bar.Close}) {
        ASSERT_TRUE(OnGrid(s, price)) << s.id << ' ' << price;
        ASSERT_LE(std::abs(price / reference - 1), 0.10001) << s.id;
        ASSERT_TRUE(price >= bar.Low && price <= bar.High) << s.id;
      }
      ASSERT_EQ(bar.InnerVolume + bar.OuterVolume, bar.Volume);
      if (before) {
        const bool ex_rights = std::ranges::count(s.dividends, TrDateW{bar.Date}, &Dividend::date);
        ASSERT_EQ(std::abs(reference - before->Close) > 0.004, ex_rights) << s.id;
        gaps += bar.Low > before->High;
      }
      limit_days += bar.Change / reference > 0.095;
      before = &bar;
    }
  }
  EXPECT_GT(limit_days, 10);
  EXPECT_GT(gaps, 100);
}

TEST(SampleMarket, TheCastPlaysItsParts) {
  for (const TrDateW today : {kSmall.today, TGxUnionDate::Encode(2026, 12, 25), TGxUnionDate::Encode(2027, 1, 1)}) {
    Recipe recipe = kSmall;
    recipe.today = today;
    const Market market(recipe);
    const auto last_move = [&](const char* id) {
      const TrSTKDATA& bar = market[id].days.back();
      return bar.Change / (bar.Close - bar.Change);
    };
    EXPECT_EQ(market.OfKind(Kind::Stock).size(), 64u);
    EXPECT_GT(last_move(kLastDayLimitUp), 0.094);
    EXPECT_LT(last_move(kLastDayLimitDown), -0.094);
    EXPECT_EQ(last_move(kLastDayFlat), 0);
    EXPECT_EQ(market[kSuspended].days.back().Date, market.Dates().end()[-4]);
    EXPECT_EQ(market[kResumed].days.size(), 590u);
    EXPECT_EQ(market[kFewBars].days.size(), 3u);
    EXPECT_EQ(market[kBlueChip].dividends.back().date, market.Dates().end()[-40]);
    EXPECT_NE(market.Future(0).month, market.Future(1).month);
    EXPECT_NEAR(market.Option().strike, market[kListedIndex].reference, 50);

    const TradingDay day(market);
    EXPECT_EQ(day.QuoteAt(kTodayLimitUp, At(10, 0)).last, market[kTodayLimitUp].limit_up);
    EXPECT_EQ(day.QuoteAt(kTodayLimitDown, At(10, 0)).last, market[kTodayLimitDown].limit_down);
    EXPECT_TRUE(day.Trades(kSuspended).empty());
    EXPECT_TRUE(day.Between(market[kTodayPaused], kPauseBegins, kPauseEnds - 1).empty());
    for (const int closing : {At(9, 20), At(13, 20), kClosing})
      EXPECT_EQ(day.Between(market[kTodayWatched], closing - 1, closing).size(), 1u);
    EXPECT_FALSE(day.TrialAt(market[kThinStock], At(9, 1)));
    for (const char* id : {kThinStock, kThinOtcStock})  // far from what it trades at
      for (const int late : {kOpening - 1, kClosing - 1})
        EXPECT_GT(day.TrialAt(market[id], late)->price, day.QuoteAt(id, kClosing).high) << id;
  }
}

TEST(SampleMarket, NamesAndIdsAreDifferentAndFitBig5) {
  Recipe recipe = kLarge;
  recipe.days = 100;
  const Market market(recipe);
  std::set<std::string> ids, names;
  for (const Security* s : market.OfKind(Kind::Stock)) {
    EXPECT_TRUE(ids.insert(s->id).second && s->id.size() == 4) << s->id;
    EXPECT_TRUE(names.insert(s->name).second) << s->name;
    EXPECT_EQ(FromBig5(ToBig5(s->long_name)), s->long_name);
  }
  EXPECT_EQ(ids.size(), 2000u);
  EXPECT_EQ(market.OfKind(Kind::Option).size(), 1000u);
}

TEST(SampleMarket, TodaysTradesComeToThePlannedBar) {
  for (const Security& s : SmallMarket().Securities()) {
    const std::vector<Trade>& trades = SmallDay().Trades(s);
    ASSERT_TRUE(std::ranges::is_sorted(trades, {}, &Trade::second)) << s.id;
    if (!s.members.empty() || trades.empty()) continue;
    for (const Trade& trade : trades) {
      ASSERT_GT(trade.volume, 0) << s.id;
      ASSERT_TRUE(trade.price >= s.limit_down && trade.price <= s.limit_up) << s.id;
      ASSERT_TRUE((trade.price == trade.bid) != (trade.price == trade.ask)) << s.id;
    }
    if (!s.InStockList()) continue;
    const Quote quote = SmallDay().QuoteAt(s, kLateClosing);
    EXPECT_EQ(std::tuple(quote.open, quote.high, quote.low, quote.last, quote.volume),
              (std::tuple<float, float, float, float, float>(s.plan.Open, s.plan.High, s.plan.Low, s.plan.Close,
                                                             s.plan.Volume)))
        << s.id;
  }
}

TEST(SampleMarket, SectorsAddUpToTheIndex) {
  double last_day = 0, today = 0;
  for (const Security* s : SmallMarket().OfKind(Kind::Index))
    if (s->industry && s->board == Exchange::Listed)
      last_day += s->days.back().Volume, today += SmallDay().QuoteAt(*s, kClosing).money;
  EXPECT_NEAR(last_day, SmallMarket()[kListedIndex].days.back().Volume, 0.01);
  EXPECT_NEAR(today, SmallDay().QuoteAt(kListedIndex, kClosing).money, 32);
}

}  // namespace
