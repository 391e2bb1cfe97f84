// Subscriptions as a client of the service meets them, on the sample market.
#include <gtest/gtest.h>

#include <thread>

#include "StartedService.h"
#include "foundation/text/utility_text.h"
#include "sample/hosts/DataHost.h"

namespace {

using namespace sample;

const std::string kAnyPrice = "2055,0,0,1", kAnyClose = "197116,0,0,1,[4,0,X]";

class Subscriptions : public testing::Test, protected StartedService {
 protected:
  Subscriptions() { PlayUntil(At(9, 7)); }

  void Decode(const Bytes& packets) {
    Bytes arguments(sizeof(I32));
    arguments.insert(arguments.end(), packets.begin(), packets.end());
    razo::Call(*files, razo::kDecodeNow, arguments);
  }
  void PlayUntil(int second) {
    Clock::Set(SmallHost().Moment(second));
    Decode(played_ == 0 ? SmallHost().DayUntil(second) : SmallHost().Between(played_, second));
    played_ = second;
  }
  std::string Op(razo::Operation operation, std::string_view text = {}) {
    return razo::CallText(*files, operation, text).value_or("refused");
  }
  std::string Command(const std::string& commands) {
    std::string reply;
    bool accepted;
    files->SubscribeWarnCri(commands, reply, accepted);
    EXPECT_EQ(accepted, !reply.empty());
    return reply;
  }
  void Subscribe(const std::string& commands) {
    if (!std::exchange(loaded_, true)) Op(razo::kReloadRawData);
    ASSERT_EQ(Command(commands), commands);
  }
  std::string Check(std::string_view ids = kBlueChip) { return Op(razo::kCheckSubscriptions, ids); }
  TArrayOfString Buffered(razo::Operation check) {
    Op(check);
    TArrayOfString records = Split(Op(razo::kCheckWarnList), "\r");
    records.pop_back();
    return records;
  }
  Quote Now(std::string_view id = kBlueChip) const { return SmallDay().QuoteAt(id, played_); }
  static std::string TimeOf(const Trade& t) {
    return Format("%2.2d%2.2d%2.2d", t.second / 3600, t.second / 60 % 60, t.second % 60);
  }

  int played_ = 0;
  bool loaded_ = false;
};

TEST_F(Subscriptions, CommandsAreAnsweredWithWhatWasAccepted) {
  EXPECT_EQ(Command("SUBSCRIBE;2000,0,0|2330"), "") << "there are no raw data yet";
  EXPECT_EQ(Op(razo::kCheckIdList), "refused");
  Op(razo::kReloadRawData);
  const std::string composite = kAnyClose + ";" + kAnyClose + "|2330";
  const struct {
    std::string commands, reply;
  } steps[] = {
      {"subscribe;2000,0,0|2330,none\nSUBSCRIBE;2000,0,0|none\nSUBSCRIBE;2002,0,0|2330\nLIST;x\nSUBSCRIBE",
       "subscribe;2000,0,0|2330,none"},
      {"SUBSCRIBE;2000,0,0|2330\nSUBSCRIBE;2000,0,0|2330", "SUBSCRIBE;2000,0,0|2330\r\nSUBSCRIBE;2000,0,0|2330"},
      {"SUBSCRIBE#" + composite + "\nSUBSCRIBE;2099|2330\nSUBSCRIBE#2099|2330", "SUBSCRIBE#" + composite},
      {"SUBSCRIBE;" + composite, ""},
      {"UNSUBSCRIBE;2000,0,0|2330,none", ""},  // the other still watches the stock
      {"UNSUBSCRIBE;2000,0,0|2330", "UNSUBSCRIBE;2000,0,0|2330"},
      {"UNSUBSCRIBE;" + composite + "\nUNSUBSCRIBE;" + composite, "UNSUBSCRIBE;" + composite},
      {"SUBSCRIBE;" + kAnyPrice + "\nunsubscribe;all", "SUBSCRIBE;" + kAnyPrice + "\r\nUNSUBSCRIBE;all"},
  };
  for (const auto& step : steps) EXPECT_EQ(Command(step.commands), step.reply);
  EXPECT_EQ(Check(), "refused");
  EXPECT_EQ(Op(razo::kNormalizeCriterion, "2099"), "2099|0");

  std::string text;
  bool ok;
  files->GetSubsWarnResult("2099|2330,2317\r\n2099\r\nnonsense", text, ok);
  EXPECT_EQ(text, "2099|2330,2317");
  Op(razo::kSaveCriteria);
  EXPECT_EQ(LinesOf("LCRI.TXT").Text(),
            "2099\r\n0:F_Cri=2099,F_OrgCri=\"2099|2330,2317\",F_OrgStk=\"2317,2330\","
            "F_slSubsStkID=[0:2317,2330],F_Pass=0\r\n");
  EXPECT_EQ(LinesOf("LSTK.TXT")[3], "1:F_TickCount=-1,F_olSubsCri=2099");
  files->GetSubsWarnResult("", text, ok);
  EXPECT_TRUE(ok && text == "2099|2330,2317");
  EXPECT_EQ(Check(), "refused");

  Op(razo::kSaveSubscribedStocks, "2");
  files->GetSubsWarnResult(LinesOf("SUBSCRIBE.CRI").Text(), text, ok);
  EXPECT_EQ(Split(text, "\r\n").size(), 2u) << "the kernel's sample is understood";
}

TEST_F(Subscriptions, AStockIsReportedOnceForItsTrades) {
  Subscribe("SUBSCRIBE;" + kAnyPrice + "|2330|||台積電\r\nSUBSCRIBE;2055,0,1,1|2330");
  Subscribe("SUBSCRIBE#" + kAnyClose + "|2330|||both\r\nSUBSCRIBE#" + kAnyClose + ";197108,0,0,1,[4,0,X][4,0,X]|2330");
  const TArrayOfString records = Split(Check("2317,2330"), "\r\n");
  ASSERT_EQ(records.size(), 2u);
  const std::string middle =
      Format(",2330,%s,\"%d,", TGxU::TrimTrailingZeros(Format("%.2f", Now().last)), Now().volume);
  EXPECT_EQ(records[0].substr(0, 6), TimeOf(Now().trades.back()));
  EXPECT_EQ(records[0].substr(9), middle + "台積電\"");
  EXPECT_EQ(records[1].substr(9), middle + "both\"");
  EXPECT_EQ(Check(), "refused") << "it has not traded since";

  PlayUntil(At(9, 20));
  EXPECT_EQ(Buffered(razo::kCheckIdList).size(), 2u);
  EXPECT_EQ(Buffered(razo::kCheckIdList).size(), 0u);
  TGxU::SaveToFile(Lines("2330"), "TESTWASH");
  EXPECT_EQ(Buffered(razo::kCheckIdList).size(), 4u) << "as one of the last batch, and from the file";
}

TEST_F(Subscriptions, AFutureIsReportedTradeByTrade) {
  const Security& future = market.Future();
  const std::string code =
      Format("TXF%s%d", std::string(1, static_cast<char>('A' + future.month - 1)), future.year % 10);
  const std::string text = Format("2055,0,0,%.0f|%s", Now(future.id).last, code);
  const float level = std::round(Now(future.id).last);
  Subscribe("SUBSCRIBE;" + text);
  EXPECT_EQ(Check(future.id), "refused") << "the trades so far are no news";
  const std::size_t known = Now(future.id).trades.size();
  PlayUntil(At(13, 0));
  TArrayOfString expected, records = Split(Check(future.id), "\r\n");
  const Quote quote = Now(future.id);
  for (const Trade& trade : std::span(quote.trades).subspan(known))
    if (trade.price > level) expected.push_back(Format("%s,%s,\"%s\"", TimeOf(trade), code, text));
  for (std::string& record : records) record.erase(6, 3);
  EXPECT_EQ(records, expected);
  EXPECT_EQ(Check(future.id), "refused");
}

TEST_F(Subscriptions, PeriodsAreReportedAtTheirEndsAndAgainAfterTheClear) {
  Subscribe("SUBSCRIBE;" + kAnyPrice + "&5|2330\r\nSUBSCRIBE;" + kAnyPrice + "|2330");
  Subscribe("SUBSCRIBE#" + kAnyClose + "&5|2330,2317");
  for (const char* day : {"first", "second"}) {
    SCOPED_TRACE(day);
    EXPECT_NE(Check(), "refused");
    EXPECT_EQ(Buffered(razo::kCalcSubscriptions).size(), 0u);
    PlayUntil(At(9, 10, 40));
    const TArrayOfString records = Buffered(razo::kCalcSubscriptions);
    ASSERT_EQ(records.size(), 3u);
    EXPECT_LT(records[2].substr(0, 4), "0910") << "the last trade of the bar that has ended";
    EXPECT_EQ(Buffered(razo::kCalcSubscriptions).size(), 0u);
    PlayUntil(At(9, 12));
    EXPECT_EQ(Buffered(razo::kCalcSubscriptions).size(), 0u);
    const TArrayOfString washed = Buffered(razo::kWashSubscriptions);
    ASSERT_EQ(washed.size(), 6u);
    EXPECT_EQ(washed[4] + washed[5], "TIME SPEND:00:00.000MATCH     :2/1");
    Check();

    data->ForceClearMarket();
    played_ = 0;
    PlayUntil(At(9, 7));
  }
}

TEST_F(Subscriptions, CommandsChecksTradesAndTheClearMayMeet) {
  Subscribe("SUBSCRIBE;2036,3,0,5,10");
  std::atomic<bool> done = false;
  std::vector<std::thread> clients;
  const auto client = [&](auto work) {
    clients.emplace_back([&done, work] {
      for (; !done; std::this_thread::sleep_for(std::chrono::milliseconds(1))) work();
    });
  };
  for (const razo::Operation operation : {razo::kCheckIdList, razo::kCheckIdList, razo::kWashSubscriptions,
                                          razo::kCalcSubscriptions, razo::kCheckWarnList})
    client([this, operation] { Op(operation); });
  client([this] { Check("2330,2317," + market.Future().id); });
  client([this] {
    for (const std::string& text : TArrayOfString{";2002,0,0,5#2007,0,0,2|0", ";2000,0,0&1|2330," + market.Future().id,
                                                  "#" + kAnyClose + "|0", "#" + kAnyClose + "&1|0"})
      Command("SUBSCRIBE" + text), std::this_thread::yield(), Command("UNSUBSCRIBE;" + text.substr(1));
  });
  for (int minute = 8; minute < 40; ++minute) {
    Decode(SmallHost().Between(At(9, minute - 1), At(9, minute)));
    if (minute == 20) data->ForceClearMarket(), Decode(SmallHost().DayUntil(At(9, minute)));
    if (minute == 30) Op(razo::kReloadRawData), Op(razo::kRebuildStockLists);
    std::this_thread::sleep_for(std::chrono::milliseconds(5));
  }
  done = true;
  for (std::thread& thread : clients) thread.join();
  EXPECT_EQ(Log().find("ToSubsMgr"), std::string::npos) << Log();
}

}  // namespace
