// The hosts against the real kernel: what they send has to become exactly the played day.
#include "sample/hosts/DataHost.h"
#include "foundation/market/calc_codes.h"

#include <gtest/gtest.h>

#include "feed/FeedOwner.h"
#include "feed/ToKernel.h"
#include "feed/ToShareMem.h"
#include "records/lists/TGxSysFileMgr.h"
#include "sample/folder/folder.h"
#include "sample/hosts/quotes.h"
#include "support/MarketDay.h"
#include "support/TestFolder.h"

using namespace sample;

namespace {

class PlayedDay : public testing::Test {
 protected:
  PlayedDay() {
    WriteSmallFolder(folder.Path());
    BeginDay(market, folder.Path());
  }
  ~PlayedDay() override {
    kernel.reset();
    EXPECT_FALSE(Files::Exists("EXCEPT.ERR"));
    Clock::UseSystem();
  }
  void Start(int second) {
    Clock::Set(host.Moment(now = second));
    kernel.emplace(owner, lists, exchange);
  }
  // Both lines are up, and each second the backfill host answers what the kernel has asked for.
  void Play(int seconds) {
    exchange.SetFlag(ToShareMem::kBackfillConnected, true);
    for (const int end = now + seconds; now < end; ++now) {
      Clock::Advance(1000);
      kernel->DecodeNow(kRealTimeConnection, host.Between(now, now + 1));
      kernel->DecodeNow(kBackfillConnection, host.Answer(exchange.doReadResendCmdBuffer(1 << 20), now + 1));
    }
  }
  std::vector<const Security*> Quoted() const {
    std::vector<const Security*> quoted;
    for (const Security& s : market.Securities())
      if (s.kind != Kind::Warrant) quoted.push_back(&s);
    return quoted;
  }

  void ExpectQuote(const Security& s) {
    const Quote quote = host.Day().QuoteAt(s, now);
    const auto value = [&](int code) { return kernel->GET_REAL_DATA(s.id, code); };
    if (s.kind != Kind::Emerging) {
      EXPECT_NEAR(value(live::kReference), s.reference, 0.003) << s.id;
    }
    if (quote.trades.empty()) return;
    const auto trial = host.Day().TrialAt(s, now);
    EXPECT_NEAR(value(live::kLast), trial && trial->price > 0 ? trial->price : quote.last, 0.003) << s.id;
    EXPECT_NEAR(value(live::kHigh), quote.high, 0.003) << s.id;
    EXPECT_NEAR(value(live::kLow), quote.low, 0.003) << s.id;
    if (s.members.empty()) {
      EXPECT_EQ(value(live::kVolume), quote.volume) << s.id;
      EXPECT_NEAR(value(live::kBid), trial ? trial->bid : quote.trades.back().bid, 0.003) << s.id;
    } else if (s.kind == Kind::Index) {
      EXPECT_NEAR(value(live::kVolume), quote.money / 10'000, 0.001) << s.id;
    }
  }

  void ExpectTicks(const Security& s) {
    const std::span<const Trade> sent = host.Day().Between(s, 0, now);
    std::vector<Trade> trades(sent.begin(), sent.end());
    if (!s.members.empty() && now >= kIndexClosing) {  // the closing value has taken the place of the last one
      trades.erase(trades.end() - 2);
      trades.back().second = kClosing;
    }
    const std::vector<TrTick> ticks = kernel->GET_TICKLIST(s.id, 100'000, -1).Ticks;
    // Values without new turnover make no ticks: a small sector has those all day, the market before the close.
    if (s.kind == Kind::Index && (s.id != kListedIndex || now > At(13, 25))) return;
    ASSERT_EQ(ticks.size(), trades.size()) << s.id;
    for (int i = 0; const Trade& trade : trades) {
      const TrTick& tick = ticks[i++];
      ASSERT_EQ(At(tick.Hour, tick.Minute, tick.Second), trade.second) << s.id;
      ASSERT_NEAR(tick.Price, trade.price, 0.003) << s.id;
      if (s.members.empty()) {
        ASSERT_EQ(tick.VolumeAfter, trade.volume) << s.id;
      }
    }
    if (s.kind != Kind::Stock) return;
    const auto value = [&](int code) { return kernel->GET_REAL_DATA(s.id, code); };
    EXPECT_EQ(value(live::kOutsideVolume) - value(live::kInsideVolume), value(live::kNetBuying))
        << s.id << ": the sides that the kernel reads from the ticks are the host's";
  }

  void ExpectTheDaySoFar() {
    for (const Security* s : Quoted()) ExpectQuote(*s), ExpectTicks(*s);
    for (const int series : {0, 2, 3, 5})
      EXPECT_EQ(kernel->GetSeriesCount(series), (std::min(now, kClosing) - kOpening) / 5 + 1);
    EXPECT_EQ(kernel->GetIntlIndexTicks(16).size(), 1u + (std::min(now, At(14, 0)) - At(8, 0) + 299) / 300);
    EXPECT_NEAR(kernel->GetForexRate(8), 32.4, 0.3);
    EXPECT_TRUE(kernel->GetNewsText(kernel->GetNewsList().at(0).Number));
    EXPECT_GE(kernel->GetAnnouncements(Board::TSE).size(), 3u);
    EXPECT_EQ(Split(kernel->GetOptIdList("TXO", 7), ",").size(), 34u);
  }

  TestFolder folder;
  const DataHost& host = SmallHost();
  const Market& market = SmallMarket();
  FeedOwner owner;
  TGxSysFileMgr lists;
  ToShareMem exchange;
  std::optional<ToKernel> kernel;
  int now = 0;
};

TEST_F(PlayedDay, ComesWholeOverTheRealTimeLine) {
  Start(At(10, 0));
  kernel->DecodeNow(kRealTimeConnection, host.DayUntil(now));
  ExpectTheDaySoFar();
  EXPECT_EQ(kernel->GET_REAL_DATA(kTodayLimitUp, live::kLockedUp), 1);
  EXPECT_EQ(kernel->GET_REAL_DATA(kTodayLimitDown, live::kLockedDown), 1);
  EXPECT_TRUE(kernel->CaseOfSecuType(kTodayPaused)->IsTradePaused());

  Clock::Set(host.Moment(At(14, 0)));
  kernel->DecodeNow(kRealTimeConnection, host.Between(now, At(14, 0)));
  now = At(14, 0);
  Play(50);  // the books that are left by auctions without a match have to be asked for
  ExpectTheDaySoFar();
  EXPECT_EQ(kernel->GetDecodeThrdCounts()[kRealTimeConnection], 0) << "damaged frames";
}

TEST_F(PlayedDay, ALateStartShowsQuotesAtOnceAndGetsItsMorningByBackfill) {
  WriteQuotes(host.Day(), At(10, 0), folder.Path());
  Start(At(10, 0));
  for (const Kind kind : {Kind::Stock, Kind::Future})
    for (const Security* s : market.OfKind(kind)) ExpectQuote(*s);
  for (const char* id : {kListedIndex, "241000"}) {
    const TrSTKDATA shown = kernel->FindSecurityObject(kIndexSecu, id)->GetQuoteSummary();
    const Quote quote = host.Day().QuoteAt(market[id], now);
    EXPECT_EQ(shown.Close, quote.last) << id;
    EXPECT_NEAR(shown.Volume, quote.money / 10'000, 0.01) << id;
  }

  kernel->DecodeNow(kRealTimeConnection, host.Greeting(now));
  exchange.SetFlag(ToShareMem::kBackfillConnected, true);
  kernel->RequestAllLeading(-1);
  for (const Security* s : Quoted()) kernel->GET_TICKLIST(s->id, 1, -1);  // as the screens do
  Play(40);
  ExpectTheDaySoFar();
}

TEST_F(PlayedDay, FromTheEarlyMorningSurvivesTheMarketClear) {
  Files::Delete("KVREAL/KERNELREC.DB");
  Start(At(8, 20));
  kernel->DecodeNow(kRealTimeConnection, host.Greeting(now));
  Play(At(9, 56) - now);
  EXPECT_EQ(kernel->GetClearDate(), market.Today());
  ExpectTheDaySoFar();
  Files::Delete("EXCEPT.ERR");  // the clear is logged there
}

TEST_F(PlayedDay, ABookInAPacketOfItsOwnBelongsToTheTradeBehindIt) {
  const MarketDay same({.books_apart = true});
  Start(At(10, 0));
  kernel->DecodeNow(kRealTimeConnection, same.host.DayUntil(now));
  ExpectTheDaySoFar();
}

TEST_F(PlayedDay, TheIndexGoesOnHoweverLargeTheTurnover) {
  Start(At(10, 0));
  const Security& index = market[kListedIndex];
  std::vector<Trade> values;
  for (int i = 1; i <= 4; ++i) {  // 2,000 億 each
    values.push_back({kOpening + 5 * i, 22000.0f + static_cast<float>(i), 0, 0, 20'000'000, i * 20'000'000});
    kernel->DecodeNow(kRealTimeConnection, TradePacket(index, values));
  }
  EXPECT_EQ(kernel->GET_TICKLIST(index.id, 9, -1).Total, 4);
}

TEST_F(PlayedDay, OfAClosedExchangeNothingComesButTheWorldGoesOn) {
  const MarketDay quiet({.trades = 0});
  Start(At(14, 0));
  kernel->DecodeNow(kRealTimeConnection, quiet.host.DayUntil(now));
  for (const Security* s : Quoted()) {
    EXPECT_EQ(kernel->CaseOfSecuType(s->id)->GetTickCount(), 0) << s->id;
    if (s->kind != Kind::Emerging) {
      EXPECT_NEAR(kernel->GET_REAL_DATA(s->id, live::kReference), s->reference, 0.003) << s->id;
    }
  }
  EXPECT_EQ(kernel->GetSeriesCount(0), 0);
  EXPECT_FALSE(kernel->GetNewsList().empty());
  EXPECT_NEAR(kernel->GetForexRate(8), 32.4, 0.3);
}

TEST(DataHost, IsNeverSilentForLongAndAnswersNoNonsense) {
  for (const int second : {At(8, 0), At(13, 27), At(20, 0)})
    EXPECT_FALSE(SmallHost().Between(second, second + 15).empty());
  for (int id = 0; id < 256; ++id)
    for (const std::size_t size : {0, 1, 3, 5, 30})
      EXPECT_EQ(SmallHost()
                    .Answer(BuildFrame(kMainFeed, static_cast<std::uint8_t>(id), Bytes(size, 0xEE)), At(10, 0))
                    .empty(),
                id != 'H' || size < 4)
          << id;
}

}  // namespace
