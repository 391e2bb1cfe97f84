// The service while the market trades: today's bars, warnings, and all its threads at once.
#include <gtest/gtest.h>

#include <thread>

#include "StartedService.h"
#include "data_engine/warnings/ToWarnStockMgr.h"
#include "feed/TrTick.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxDTU.h"
#include "sample/hosts/DataHost.h"
#include "support/MarketDay.h"
#include "support/Tokens.h"
#include "support/WaitUntil.h"

namespace {

using namespace sample;
using Floats = TArrayOfSingle;

class Live : public testing::Test, protected StartedService {
 protected:
  void Deliver(const Bytes& bytes) {
    for (std::span<const std::uint8_t> rest = bytes; !rest.empty();) {
      const auto piece = rest.first(std::min<std::size_t>(rest.size(), 60'000));
      ASSERT_TRUE(WaitUntil([&] { return razo::UndecodedBytes(*files, 0) < 500'000; }));
      ASSERT_GT(razo::DeliverBytes(*files, 0, piece), 0);
      rest = rest.subspan(piece.size());
    }
  }
  void PlayUntil(int second) {
    Clock::Set(SmallHost().Moment(second));
    Deliver(played_ == 0 ? SmallHost().DayUntil(second) : SmallHost().Between(played_, second));
    played_ = second;
    ASSERT_TRUE(WaitUntil([&] { return Series("[6,0,X]", kBlueChip) == Floats{static_cast<float>(Now().volume)}; }));
    // Behind its last trade come others, and the time, which begins the next minute bar: wait for them too.
    ASSERT_TRUE(razo::Call(*files, razo::kDecodeNow, razo::Pack(0)));
  }
  Quote Now() const { return SmallDay().QuoteAt(kBlueChip, played_); }
  std::string Hits(std::string_view key) {
    std::string ids;
    bool found;
    data->GetWarnStkRetStkList(key, ids, found);
    return found ? ids : "none";
  }

  int played_ = 0;
  bool ok = false;
  Bytes bytes;
};

TEST_F(Live, TodaysBarFollowsTheTradesInEveryPeriod) {
  for (const int second : {At(10, 0), At(10, 7)}) {
    PlayUntil(second);
    for (int period = 0; period < 14; ++period) {
      int total;
      data->GetFamilyDataArray(0, period, kBlueChip, 0, 9999, bytes, total, ok);
      const Floats axis = TGxVAR::VariantToSingles(bytes), closes = Series("[4,-1,X]", kBlueChip, period, 0, 9999);
      ASSERT_TRUE(ok && std::ssize(axis) == total && closes.size() == axis.size()) << period;
      EXPECT_EQ(AsDateTime(axis[0]) >> 16, market.Today()) << period;
      EXPECT_EQ(closes[0], Now().last) << period;
    }
  }
  EXPECT_EQ(Series("[4,0,X]", kBlueChip, 0, 1, 1), Floats{BarAgo(kBlueChip, 0).Close});
  EXPECT_EQ(Series("[106500,0,X]", kBlueChip), Floats{Now().last});
  EXPECT_EQ(Series("[73733,0,X]", kBlueChip), Floats{static_cast<float>(Now().trades.size())})
      << "only the kernel has it";

  Bytes counts;
  data->GetMinuteBars(3, kBlueChip, bytes, counts, ok);
  EXPECT_EQ(TGxVAR::VariantToSingles(counts), (Floats{14, 54, 54, 54, 54, 54}));
  data->GetTickListVariant(3, kBlueChip, 4, bytes, ok);
  EXPECT_EQ(TGxVAR::VariantToSingles(bytes).back(), Now().last);
  int first, total;
  data->GET_TICKLIST(kBlueChip, "107107", -1, 5, bytes, first, total, ok);
  EXPECT_TRUE(bytes.size() == 5 * sizeof(TrTick) && total == std::ssize(Now().trades) && first == total - 5);
  data->GET_TICKLIST("1", "107107", -1, 5, bytes, first, total, ok);
  EXPECT_TRUE(!ok && first == 0 && total == -1);

  const razo::PriceVolume levels = razo::TodayPriceVolume(*files, kBlueChip);
  EXPECT_EQ(levels.prices.at(0), Now().high);
  EXPECT_EQ(Series("[49156,0,X]", kBlueChip).size(), levels.volumes.size());
  EXPECT_EQ(Log(), "");
}

TEST_F(Live, WhatOnlyTheFeedKnowsStandsOnItsOwnDay) {
  PlayUntil(At(13, 34));
  const auto has_values = [&] {
    std::string codes;
    for (const int code : {live::kAveragePrice, live::kLimitUp, live::kAtLimitUp}) {
      const Floats value = Series(Format("[%d,-1,X]", code), kBlueChip);
      codes += !value.empty() && HasValue(value[0]) ? '+' : '-';
    }
    return codes;
  };
  EXPECT_EQ(has_values(), "+++");
  auto days = Stored<TrSTKDATA>(history::kDayBars, kBlueChip);
  for (const int later : {0, 1}) {  // the next day was not watched, and both are downloaded in its evening
    days.push_back(days.back());
    days.back().Date = AddDays(market.Today(), later);
  }
  Store(history::kDayBars, kBlueChip, days);
  Clock::Advance(1000);  // files are looked at once a second
  EXPECT_EQ(has_values(), "---");
}

TEST_F(Live, ARunningWeekEndsWithItsLastTrades) {
  const auto date = [&](std::string_view id) { return TGxDTU::DateWordOf(AsDateTime(Series("[0,0,X]", id, 1).at(0))); };
  const auto close = [&](std::string_view id) { return Floats{BarAgo(id, 0).Close}; };
  PlayUntil(At(8, 30));
  for (const std::string& id : TArrayOfString{kBlueChip, kListedIndex, kEmerging, kBond, market.Future().id}) {
    EXPECT_EQ(date(id), market.LastDay()) << id;
    EXPECT_EQ(Series(Tokens("[4,1,X] + #0"), id, 0, 1, 1), close(id)) << id << ", as it was in the evening";
  }
  PlayUntil(At(10, 0));
  EXPECT_EQ(date(kBlueChip), market.Today());
  EXPECT_EQ(date(kThinStock), market.LastDay()) << "its first trade is to come";
  EXPECT_EQ(Series("[4,1,X]", kThinStock), close(kThinStock)) << "it is today's week all the same";
  EXPECT_EQ(Series("[4,1,0000]", kThinStock, 1), Series("[4,1,X]", kListedIndex, 1)) << "and that of the others";
  EXPECT_NE(Series("[198610,0,X]", kThinStock), Floats{0}) << "today's close lies above or below that week's average";
}

TEST(Idle, ADayWithoutTradesHasNoBarFromItsCloseOn) {
  const MarketDay day({.trades = 0});
  StartedService service(day.market);
  int played = At(8, 30);
  const struct {
    const char* what;
    int second, days;
    bool has_bar;
  } cases[] = {{"flat at the reference", At(13, 29), 0, true},
               {"in the evening", At(20, 0), 0, false},
               {"on the days after it", At(8, 0), 1, false}};
  for (const auto& c : cases) {
    Clock::Set(day.host.Moment(c.second) + std::chrono::days(c.days));
    if (c.days == 0) {
      ASSERT_TRUE(razo::DeliverBytes(*service.files, 0, day.host.Between(played, c.second)));
      razo::Call(*service.files, razo::kDecodeNow, razo::Pack(0));
      played = c.second;
    }
    for (const char* id : {kListedIndex, kBlueChip})
      for (const int period : {0, 1, 3})
        EXPECT_EQ(TGxDTU::DateWordOf(AsDateTime(service.Series("[0,0,X]", id, period).at(0))) == day.market.Today(),
                  c.has_bar && period != Period::kWeek)  // which has traded on other days
            << c.what << " " << id << " " << period;
  }

  auto days = day.market[kListedIndex].days;
  days.push_back(days.back());
  days.back().Date = day.market.Today();
  StartedService::Store(history::kDayBars, kListedIndex, days);
  Clock::Advance(2000);
  EXPECT_EQ(TGxDTU::DateWordOf(AsDateTime(service.Series("[0,0,X]", kBlueChip).at(0))), day.market.Today())
      << "the others did trade, as the download tells";
}

TEST_F(Live, WarningsFollowTradesAndEndWithTheDay) {
  const std::string keys = "@#,USER1,\r\n";
  PlayUntil(At(10, 0));
  const int volume = Now().volume;
  data->OpenWarnStk(Tokens("6 > #0"), 500, "00000001USER1|", "2371,2330");
  data->OpenWarnStk(Tokens(Format("6 > #%d", volume)), 0, "00000002USER1|", "2330");
  razo::TakeEvents(*files, keys);
  data->ProcessWarnObj("00000001USER1|", "2317\r\n2330\r\n2371\r\n", ok);
  EXPECT_TRUE(ok);
  EXPECT_TRUE(WaitUntil([&] { return razo::TakeEvents(*files, keys).find("#,USER1,00000001") != std::string::npos; }));
  EXPECT_EQ(Hits("00000001USER1|"), "2330\r\n");
  EXPECT_EQ(Hits("00000002USER1|"), "");

  PlayUntil(At(10, 5));
  EXPECT_TRUE(WaitUntil([&] { return Hits("00000002USER1|") == "2330\r\n"; }));
  data->ForceClearMarket();
  EXPECT_EQ(Hits("00000002USER1|"), "");
  EXPECT_EQ(Series("[6,0,X]", kBlueChip), Floats{0});
}

TEST_F(Live, ManyThreadsMayAskAcrossAClearAndTheEnd) {
  data->OpenWarnStk(Tokens("4 > 258(#5) && 4102 <> #0"), 0, "00000001USER1|", "");
  data->OpenWarnStk(Tokens("4 > [4,-1,0000] / #1000"), 3, "00000002USER1|", "");
  razo::CallText(*files, razo::kReloadRawData);
  std::atomic<bool> done = false;
  std::vector<std::thread> askers;
  for (int period : {0, 3, 11})
    askers.emplace_back([&, period] {
      for (Bytes values; !done;) {
        bool answered;
        Series(Tokens("558 + 57349"), kBlueChip, period, 0, 99);
        data->RunScreeningEx("2330,2317,5483", "[4,0,X]\n[19,0,X]", 0, 0, "", values, answered);
        files->RAZO_GetArrayOfData(4, {}, kBlueChip, period, 0, 1, 0, values, answered);
      }
    });
  PlayUntil(At(9, 20));
  data->ForceClearMarket();
  razo::Call(*files, razo::kRebuildStockLists);
  Deliver(SmallHost().Between(At(9, 20), At(9, 40)));
  Clock::Advance(1500);
  done = true;
  for (std::thread& asker : askers) asker.join();
  Deliver(SmallHost().Between(At(9, 40), At(11, 0)));
  data = nullptr, files = nullptr;  // while trades still arrive
  for (const char* ours : {"ToKalcDataMgr", "ToKovadata", "ToFilesIMPL", "ToCalcWarnStkThrd"})
    EXPECT_EQ(Log().find(ours), std::string::npos) << Log();
}

// ---- The searches by themselves

class Searches : public testing::Test {
 protected:
  std::string Hits(std::string_view key) { return searches->GetWarnStkRetStkList(key).value_or("none"); }

  const TestFolder folder;
  float last_volume = 10;
  std::atomic<int> events = 0, calculations = 0;
  std::atomic<bool> held_up = false, unknown = false;
  std::optional<ToWarnStockMgr> searches{
      std::in_place,
      ToWarnStockMgr::Market{[this](std::string_view) {
                               return ToWarnStockMgr::Trade{true, last_volume};
                             },
                             [this](const ToCalcSoc& calculation) {
                               ++calculations;
                               WaitUntil([this] { return !held_up; });
                               if (unknown) return kNoValue;
                               return calculation.formula == "yes" ? 1 : calculation.formula == "no" ? 0 : kNoValue;
                             },
                             [this](const std::string&) { ++events; }}};
};

TEST_F(Searches, TheTickerTellsEachLargeTradeOnce) {
  searches->OpenWarnStk("瞬間量大於10;[106505,-1,X]", 0, "00000000USER1|", "");
  searches->OpenWarnStk("[106505,-1,X]", 0, "00000000USER2|", "");
  searches->OpenWarnStk("yes", 0, "00000001U|", "");
  for (const char* id : {"2330", "030001"}) searches->ProcessWarnStk(id);
  last_volume = 9;
  searches->ProcessWarnStk("2317");
  EXPECT_EQ(Hits("00000000USER1|"), "2330\r\n");
  last_volume = 10;
  searches->ProcessWarnStk("2330", ToWarnStockMgr::kOthers);
  EXPECT_EQ(Hits("00000000USER1|"), "");
  EXPECT_EQ(Hits("00000000USER2|"), "");
  EXPECT_EQ(Hits("00000001U|"), "none") << "the key is too short";
  EXPECT_EQ(events, 1);
}

TEST_F(Searches, ACalculationWaitsOnceAndGoesWithItsUser) {
  for (const char* key : {"00000001USER1|", "00000001USER2|"}) searches->OpenWarnStk("yes", 103, key, "");
  searches->ProcessWarnStk("2330");
  searches->ProcessWarnObj("00000001USER1|", "2330\n2317");
  EXPECT_EQ(searches->Pending().Count(), 3);
  searches->OpenWarnStk("-", 0, "FFFFFFFFUSER1|", "");
  EXPECT_EQ(Hits("00000001USER1|"), "none");
  searches.reset();  // its worker never ran
  EXPECT_EQ(LinesOf("WarnChk.TXT").Text(), "2330  0300000001USER2\r\n");
  EXPECT_EQ(LinesOf("WarnLst.TXT").Text(), "2330\r\n");
  EXPECT_EQ(calculations, 0);
}

TEST_F(Searches, ASweepGoesOnlyWithItsOwnSearch) {
  searches->OpenWarnStk("yes", 0, "00000001USER1|", "");
  searches->ProcessWarnObj("00000001USER1|", "2330");
  for (const char* key : {"00000002USER1|", "00000001USER1|"}) searches->OpenWarnStk("yes", 0, key, "");
  EXPECT_EQ(searches->Pending().Count(), 1);
  searches->OpenWarnStk("no", 0, "00000001USER1|", "");
  EXPECT_EQ(searches->Pending().Count(), 0);
}

TEST_F(Searches, AHitEndsWhenItsConditionBecomesUnknown) {
  searches->Pending().SetSuspended(false);
  searches->OpenWarnStk("yes", 0, "00000001USER1|", "");
  searches->ProcessWarnStk("2330");
  EXPECT_TRUE(WaitUntil([&] { return Hits("00000001USER1|") == "2330\r\n"; }));
  unknown = true;
  searches->ProcessWarnStk("2330");
  EXPECT_TRUE(WaitUntil([&] { return Hits("00000001USER1|") == ""; }));
}

TEST_F(Searches, AResultForAnOlderFormulaIsDropped) {
  searches->Pending().SetSuspended(false);
  searches->OpenWarnStk("yes", 0, "00000001USER1|", "");
  held_up = true;
  searches->ProcessWarnStk("2330");
  ASSERT_TRUE(WaitUntil([&] { return calculations == 1; }));
  searches->OpenWarnStk("unknown", 0, "00000001USER1|", "");
  searches->ProcessWarnStk("2330");
  held_up = false;
  ASSERT_TRUE(WaitUntil([&] { return calculations == 2; }));
  searches->Pending().JoinWorker();
  EXPECT_EQ(Hits("00000001USER1|"), "");
  EXPECT_EQ(events, 0);
}

}  // namespace
