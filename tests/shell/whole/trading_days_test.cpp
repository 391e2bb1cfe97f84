// Trading days played fast over the hosts' lines, with a chart, a quote list, a trend, a board and a warning open; the
// line is cut each day, and on the last the program is killed.
// LARGE_MARKET=1 plays them with 2,000 stocks and three million trades, and prints the memory after each.
#include <gtest/gtest.h>

#include <cstdio>
#include <fstream>

#include "application/warnings/TolWarnStk.h"
#include "foundation/files/utility_files.h"
#include "foundation/market/calc_codes.h"
#include "sample/program/Hosts.h"
#include "screening/ToCriGrpMgr.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "support/MarketDay.h"
#include "support/WholeProgram.h"

namespace {

using sample::At;

int Megabytes() {  // resident; 0 where the system does not tell
  long all = 0, resident = 0;
  std::ifstream("/proc/self/statm") >> all >> resident;
  return static_cast<int>(resident / 256);
}

std::string StockThatDiffers(const MarketDay& day) {
  for (const sample::Security* stock : day.market.OfKind(sample::Kind::Stock))
    if (Gateway::GetTickList(TickKind::Stock, stock->id, -1, 1).total != std::ssize(day.trades.Trades(*stock)))
      return stock->id;
  for (const sample::Security* stock : day.market.OfKind(sample::Kind::Stock)) {
    const TArrayOfSingle quote =
        Gateway::PreGet_RealDataBatch(stock->id, kLatestRecord, {code::kTurnover, live::kVolume, live::kHigh});
    const sample::Quote sent = day.trades.QuoteAt(*stock, At(13, 35));
    if (std::fabs(quote.at(0) - sent.money * 10) > sent.money * 0.01 || quote.at(1) != sent.volume ||
        quote.at(2) != sent.high)
      return stock->id + " in its totals";
  }
  for (const sample::Security* stock : day.market.OfKind(sample::Kind::Stock)) {
    const std::vector<sample::Trade>& sent = day.trades.Trades(*stock);
    for (int last = static_cast<int>(sent.size()) - 1; last >= 0; last -= 200) {
      const TickPage page = Gateway::GetTickList(TickKind::Stock, stock->id, last, 200);
      for (auto i = static_cast<std::size_t>(page.first); const TrTick& tick : page.ticks)
        if (const sample::Trade& trade = sent.at(i++); std::fabs(tick.Price - trade.price) > 0.001f ||
                                                       tick.VolumeAfter != static_cast<float>(trade.volume) ||
                                                       At(tick.Hour, tick.Minute) + tick.Second != trade.second)
          return stock->id;
    }
  }
  return {};
}

void WarnAtTheLimit() {
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  const ToCri* const limit_up =
      group.AddCriFromText("000900;N;C;0;0;-1;X;漲停;[106500,-1,X][978958,-1,X,>=][106503,-1,X]");
  ASSERT_TRUE(limit_up);
  WarnLine line(group.Id(), "000900");
  line.SetActive(true);
  KOVA().Warnings->SetWarnOn(true);
  KOVA().Warnings->SetLines({line});
}

// A killed program leaves of the day what it had written by then.
void CrashAndStartAgain(WholeProgram& program) {
  ASSERT_TRUE(Files::Rename("KVREAL", "CRASHED"));
  program.End();
  TGxU::DeleteTree("KVREAL", true);
  ASSERT_TRUE(Files::Rename("CRASHED", "KVREAL"));
  program.Start();
  program.main->Connection().SetIsActive(true);
}

}  // namespace

TEST(WholeProgram, FollowsTheMarketDayAfterDay) {
  const bool large = std::getenv("LARGE_MARKET");
  sample::Recipe recipe = large ? sample::kLarge : sample::kSmall;
  std::deque<MarketDay> days;
  for (int i = 0; i < (large ? 3 : 2); ++i, recipe.today = sample::AddDays(recipe.today, 1)) days.emplace_back(recipe);
  WholeProgram program(SampleMarket::kEmptyFolder);
  const std::string folder = program.market.folder.Path();
  sample::WriteFolder(days[0].market, folder);
  sample::WritePictures(days[0].market, folder);
  Clock::Set(days[0].host.Moment(At(8, 0)));
  sample::Hosts hosts(days[0].host, At(8, 0));
  hosts.WriteSettings(folder);
  const int without_program = Megabytes();

  program.Start();
  for (const int screen : {10800, 11000, 11101, 11102})
    ASSERT_TRUE(program.main->NewChild(kHomeChild, screen, {sample::kBlueChip, "", nullptr})) << screen;
  program.Run(MainCommand::TileVertically);
  WarnAtTheLimit();
  program.main->Connection().SetIsActive(true);
  const auto play_until = [&](int second) {
    ASSERT_TRUE(program.PassUntil([&] { return hosts.Now() >= second; }, 3600));
  };

  for (const MarketDay& day : days) {
    SCOPED_TRACE(TGxUnionDate::FormatDate(day.market.Today(), 0));
    Clock::Set(day.host.Moment(At(8, 0)));
    hosts.BeginDay(day.host, At(8, 0));
    hosts.SetSpeed(30);
    play_until(At(8, 24));
    hosts.SetSpeed(1);  // the clear waits for certain seconds of a minute
    play_until(At(8, 26));
    ASSERT_EQ(KOVA().TradingDate(), day.market.Today())
        << Join(program.main->Connection().Messages(), "\n") << program.Errors();
    EXPECT_EQ(Gateway::GetTickList(TickKind::Stock, sample::kBlueChip, -1, 1).total, 0);
    EXPECT_EQ(KOVA().Warnings->Items().back().Hits, TArrayOfString{});
    hosts.SetSpeed(100);
    play_until(At(10, 30));
    hosts.CutLine();
    play_until(At(12, 0));
    if (!large && &day == &days.back()) CrashAndStartAgain(program);
    play_until(At(13, 35));
    hosts.SetSpeed(1);
    int checks = 0;
    program.PassUntil([&] { return ++checks % 50 == 0 && StockThatDiffers(day).empty(); }, 1800);
    EXPECT_EQ(StockThatDiffers(day), "");
    EXPECT_EQ(std::ranges::count(KOVA().Warnings->Items().back().Hits, sample::kTodayLimitUp), 1);
    if (large) std::printf("%d MB after the day\n", Megabytes() - without_program);
  }
  program.End();
  for (const std::string& line : Split(program.Errors(), "\n"))  // backfill that overflows is asked for again
    EXPECT_TRUE(line.empty() || line.find("Market") != line.npos || line.find("Push Overwrite") != line.npos) << line;
}
