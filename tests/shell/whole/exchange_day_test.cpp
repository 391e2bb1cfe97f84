// One day as the exchanges play it, from 08:30 to 14:40: with trial matching, auctions that match nothing, a stock that
// pauses and closing values; the line fails over the opening and over the close. At each moment the market stands
// still, and what the screens show is compared with what was sent.
#include <gtest/gtest.h>

#include "application/TolStkGrpMgr.h"
#include "foundation/files/ToParam.h"
#include "foundation/market/calc_codes.h"
#include "sample/program/Hosts.h"
#include "screening/ToCriGrpMgr.h"
#include "screens/base/Screen.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/panes/ChartPane.h"
#include "screens/realtime/trend/TfrmFunc011101.h"
#include "screens/realtime/trend/Tleh011101.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "support/Answers.h"
#include "support/Tokens.h"
#include "support/WholeProgram.h"

namespace {

using sample::At;

float Known(float value) { return HasValue(value) ? value : 0; }

class ExchangeDay : public testing::TestWithParam<bool> {
 protected:
  static constexpr int kQuotes = 11000, kScreening = 10515;

  ExchangeDay() {
    Clock::Set(sample::SmallHost().Moment(At(8, 28)));
    hosts_.repeats_quotes = GetParam();
    hosts_.failures = {{At(8, 58), At(9, 2)}, {At(13, 27), At(13, 32)}};
    hosts_.WriteSettings(program_.market.folder.Path());
    program_.Start();
    KOVA().Criteria().GetActiveCri()->Formula = Tokens("5 > #0");
    watched_ = {sample::kBlueChip,
                sample::kThinStock,
                sample::kThinOtcStock,
                sample::kTodayWatched,
                sample::kTodayPaused,
                sample::kTodayLimitUp,
                sample::kTodayLimitDown,
                sample::kSuspended,
                sample::kCertificate,
                sample::kReceipt,
                sample::kBond,
                sample::kListedIndex,
                program_.market.model.Future(0).id,
                program_.market.model.Future(1).id};
    TolStkGrpMgr& groups = KOVA().Groups();
    const int list = groups.FindGroupIndex("00000");
    groups.SaveGroup(list, watched_);
    ToParam file;
    file.LoadFromFile(TrFuncParam::FileName(kWatchListScreen));
    file.SetString("FuncStkGroupID", "00000");
    file.SaveToFile();
    quotes_ = Open(kQuotes);
    trend_ = Open(kTrendScreen);
    chart_ = Open(kChartScreen);
    const Answers answers({Confirm()});
    screening_ = Open(kScreening);
    program_.main->Connection().SetIsActive(true);
  }
  TfrmFunc* Open(int screen) {
    TfrmBaseChild* const child = program_.main->NewChild(kHomeChild, screen, {sample::kBlueChip, "", nullptr});
    program_.Settle();
    return child->Screen();
  }
  static Answers::Step Confirm() {
    return {"TfrmDlg010515", [](ui::Form& form) { form["bbOK"].Click(); }};
  }

  // Fast, but where the line fails: there the program has to notice, to wait and to connect again as on a real day.
  void PlayUntil(int second) {
    for (const auto& [until, speed] : {std::pair(At(8, 31), 1),
                                       {At(8, 57), 40},
                                       {At(9, 4), 1},
                                       {At(13, 25), 100},
                                       {At(13, 36), 1},
                                       {At(14, 40), 40}}) {
      if (hosts_.Now() >= until) continue;
      hosts_.SetSpeed(speed);
      const int end = std::min(until, second);
      ASSERT_TRUE(program_.PassUntil([&] { return hosts_.Now() >= end; }, 3600));
    }
    hosts_.SetSpeed(1);
    program_.Pass(25);
    hosts_.SetSpeed(0);
    program_.Pass(3);
  }

  sample::Quote Sent(const std::string& id) const { return sample::SmallDay().QuoteAt(id, hosts_.Now()); }
  float Reference(const std::string& id) const { return program_.market.model[id].reference; }
  float ShownPrice(const std::string& id) const {  // in an auction it is what would be traded
    const auto trial = sample::SmallDay().TrialAt(program_.market.model[id], hosts_.Now());
    return trial && trial->price > 0 ? trial->price : Sent(id).last;
  }
  static bool IsIndex(const std::string& id) { return id == sample::kListedIndex; }

  void ExpectQuotes() {
    SCOPED_TRACE("quote list");
    const auto slot = [&](int code) {
      return std::ranges::find(quotes_->ColumnIds, code) - quotes_->ColumnIds.begin();
    };
    ASSERT_EQ(quotes_->RecordCount(), std::ssize(watched_));
    for (int i = 0; i < quotes_->RecordCount(); ++i) {
      const TrKovaFile& row = *quotes_->RecordAt(i);
      const std::string id = IdOf(row);
      EXPECT_NEAR(Known(row.Values[slot(live::kLast)]), ShownPrice(id), 0.003) << id;
      if (!IsIndex(id)) {
        EXPECT_EQ(Known(row.Values[slot(live::kVolume)]), Sent(id).volume) << id;
      }
    }
  }
  void ExpectTrend() {
    SCOPED_TRACE("trend");
    for (const std::string& id : watched_) {
      dynamic_cast<TfrmFunc011101&>(*trend_).SetStockId(id);
      program_.Settle();
      const TrendData& data = dynamic_cast<TfrmFunc011101&>(*trend_).Trend().Data;
      EXPECT_NEAR(Known(data.quote[live::kLast]), ShownPrice(id), 0.003) << id;
      const sample::Quote sent = Sent(id);
      if (!IsIndex(id)) {  // the screen asks for what is missing
        EXPECT_TRUE(program_.PassUntil([&] { return data.trades.total == std::ssize(sent.trades); }, 10)) << id;
      }
      if (sent.trades.empty()) continue;
      float newest = 0;
      for (const float close : data.minutes.closes) newest = HasValue(close) ? close : newest;
      EXPECT_NEAR(newest, sent.last, 0.003) << id;
    }
  }
  void ExpectChart() {
    SCOPED_TRACE("chart");
    for (const std::string& id : watched_) {
      const sample::Quote sent = Sent(id);
      if (sent.trades.empty()) continue;
      auto& chart = dynamic_cast<TfrmFunc0108&>(*chart_);
      chart.LoadStock(id);
      program_.Settle();
      const BarInView bar = chart.Chart().Active().CursorBar();
      EXPECT_NEAR(bar[kCloseSlot], sent.last, 0.003) << id;
      EXPECT_NEAR(bar[kHighSlot], sent.high, 0.003) << id;
      EXPECT_NEAR(bar[kLowSlot], sent.low, 0.003) << id;
      if (!IsIndex(id)) {
        EXPECT_EQ(bar[kVolumeSlot], sent.volume) << id;
      }
    }
  }
  void ExpectRankings() {
    SCOPED_TRACE("rankings");
    std::map<std::string, double> changes;
    for (const sample::Kind kind : {sample::Kind::Stock, sample::Kind::Receipt})
      for (const sample::Security* stock : program_.market.model.OfKind(kind))
        if (const sample::Quote sent = Sent(stock->id); !sent.trades.empty())
          changes[stock->id] = (double{sent.last} / stock->reference - 1) * 100;
    for (const int order : {1, -1}) {
      const TArrayOfString lines = Gateway::zGetSortedIdList(order > 0 ? 0 : 1);
      EXPECT_EQ(lines.empty(), changes.empty());
      double before = order * 100;
      for (const std::string& line : lines) {
        const std::string id = Split(line, ",").at(0);
        const double shown = std::atof(Split(line, ",").at(2).c_str());
        EXPECT_NEAR(shown, changes[id], 0.006) << id;
        EXPECT_LE(shown * order, before * order) << id;
        before = shown;
      }
    }
  }
  void ExpectScreening() {
    SCOPED_TRACE("screening");
    const Answers answers({Confirm()});
    screening_->DoSetup();
    program_.Settle();
    TArrayOfString risen;
    for (const std::string& id : watched_)
      if (Sent(id).last > Reference(id)) risen.push_back(id);
    EXPECT_EQ(screening_->GetResultStockIds(), risen);
  }

  WholeProgram program_;
  sample::Hosts hosts_{sample::SmallHost(), At(8, 28)};
  TArrayOfString watched_;
  TfrmFunc *quotes_ = nullptr, *trend_ = nullptr, *chart_ = nullptr, *screening_ = nullptr;
};

}  // namespace

TEST_P(ExchangeDay, IsShownAsItWasSent) {
  for (const int second : {At(8, 40), At(9, 3), At(9, 30), At(10, 6), At(10, 12), At(10, 40), At(13, 26),
                           At(13, 32, 20), At(13, 36), At(14, 39)}) {
    SCOPED_TRACE(Format("%d:%2.2d", second / 3600, second / 60 % 60));
    PlayUntil(second);
    ExpectQuotes();
    ExpectTrend();
    ExpectChart();
    ExpectRankings();
    if (second > sample::kOpening) ExpectScreening();  // before, it offers the last day
  }
  program_.End();
  for (const std::string& line : Split(program_.Errors(), "\n"))  // backfill that overflows is asked for again
    EXPECT_TRUE(line.empty() || line.find("Push Overwrite") != line.npos) << line;
}
INSTANTIATE_TEST_SUITE_P(Hosts, ExchangeDay, testing::Bool(),
                         [](const auto& repeats) { return repeats.param ? "ThatRepeat" : "ThatDoNot"; });
