// The real-time screens in the whole program, fed over the hosts' lines.
#include <gtest/gtest.h>

#include "chart/SamplePage.h"
#include "foundation/files/utility_files.h"
#include "sample/program/Hosts.h"
#include "screens/base/Screen.h"
#include "screens/realtime/base/TfrmFunc0110.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "shell/home/TfrmChild01.h"
#include "shell/screen_factory.h"
#include "support/Answers.h"
#include "support/WholeProgram.h"

namespace {

using sample::At;

void Pass(int seconds) {
  WholeProgram::Pass(seconds, 500);
  WholeProgram::Settle();
}

std::vector<ui::Canvas> MarketPanes(TfrmFunc0110& screen) {  // the others stay empty
  std::vector<ui::Canvas> panes(static_cast<std::size_t>(screen.Layout->GetPaneCount()));
  for (int i = 0; ui::Canvas & pane : panes) {
    if (screen.Lo().RoleOf(i) <= PaneRole::IndexHeader) pane = screen.Layout->GetPane(i)->Picture();
    ++i;
  }
  return panes;
}

}  // namespace

// The market goes on for a while and then stands still over the turn of a minute. By then events and timers alone must
// have brought each pane to what a recalculation shows.
TEST(WholeProgram, RealTimeScreensKeepUpByThemselves) {
  WholeProgram program;
  Clock::Set(sample::SmallHost().Moment(At(10, 0)));
  sample::Hosts hosts(sample::SmallHost(), At(10, 0));
  hosts.WriteSettings(program.market.folder.Path());
  program.Start();
  program.main->Connection().SetIsActive(true);
  Pass(60);
  ASSERT_TRUE(Gateway::IsConnected());

  const sample::Market& model = program.market.model;
  std::vector<std::pair<int, std::string>> cases;
  for (const std::string& id : {model.Future().id, model.Option().id, std::string(sample::kEmerging),
                                std::string(sample::kOtcStock), std::string("00000"), std::string("241000")})
    cases.emplace_back(kTrendScreen, id);
  for (const int number : ScreenNumbers())
    if (IsRealTimeScreen(number) && number != 11004) cases.emplace_back(number, sample::kBlueChip);
  for (const auto& [number, id] : cases) {
    SCOPED_TRACE(Format("%d %s", number, id));
    program.Open(kHomeScreen);
    program.Child().SetStkID(id);
    program.Open(number);
    auto& screen = dynamic_cast<TfrmFunc0110&>(*program.Child().Screen());
    hosts.SetSpeed(1);
    Pass(55 - hosts.Now() % 60);
    hosts.SetSpeed(0);
    for (const int minute = Clock::Split(Clock::Now()).minute; Clock::Split(Clock::Now()).minute == minute;) Pass(1);
    Pass(2);

    const std::vector<ui::Canvas> followed = MarketPanes(screen);
    SamplePage::SavePicture(screen.Layout->Picture(), Format("live%d_%s", number, id));
    screen.Leh().SetDisplayOption(Tleh0110::kNewest);
    screen.DoRecalc();
    program.Settle();
    const std::vector<ui::Canvas> anew = MarketPanes(screen);
    for (std::size_t i = 0; i < anew.size(); ++i)
      EXPECT_TRUE(std::ranges::equal(followed[i].Pixels(), anew[i].Pixels())) << "pane " << i;
    hosts.PlayUntil(hosts.Now() / 60 * 60 + 60);
  }
  program.End();
  for (const std::string& line : Split(program.Errors(), "\n"))
    EXPECT_TRUE(line.empty() || line.find("Market") != line.npos) << line;
}

TEST(WholeProgram, RealTimeScreensReadAnewWhatTheyMissedInAFlood) {
  WholeProgram program;
  program.Start();
  for (int second = At(9, 5); const int number : {11000, kTrendScreen, 11102, 11103}) {
    program.PlayUntil(second += 60);
    program.Open(number);
    auto& screen = dynamic_cast<TfrmFunc0110&>(*program.Child().Screen());
    const auto pixels = [&] {
      std::vector<std::uint32_t> all;
      for (const ui::Canvas& pane : MarketPanes(screen))
        for (const auto pixel : pane.Pixels()) all.push_back(pixel);
      return all;
    };
    program.market.PlayUntil(second += 600);
    program.market.Events("@");  // none of them reaches a screen
    const auto before = pixels();
    program.main->DO_PROCESS_EVENT_LIST("@J,996");
    for (int round = 0; round < 3; ++round) Clock::Advance(50), program.Settle();
    const auto followed = pixels();
    screen.DoRecalc();
    program.Settle();
    EXPECT_TRUE(followed != before && followed == pixels()) << number;
  }
}

TEST(WholeProgram, TheOrderStatisticsAreWrittenAsAReport) {
  WholeProgram program;
  program.Start();
  program.PlayUntil(At(9, 10));
  program.Open(11112);
  const std::string file = program.market.folder.Path("report.txt");
  const Answers answers(
      {{"TfrmDlgPrintText", [&](ui::Form& f) { f["edFileName"].SetText(file), f.SetResult(ui::kOk); }},
       {"MessageBox", [](ui::Form& f) { ui::Press(f, ui::kEnter); }}});
  dynamic_cast<TfrmChild01&>(program.Child()).Popup.Find("轉出報表")->Click();
  program.Settle();
  StringList lines;
  ASSERT_TRUE(TGxU::LoadLines(lines, file));
  ASSERT_EQ(lines.Count(), 3 + 121);
  EXPECT_NE(lines.Text().find("委買張數"), std::string::npos);
  const std::string last = lines[lines.Count() - 1];
  EXPECT_NE(last.find("091000"), last.npos);
  EXPECT_NE(last.find(Format("%.2f", sample::SmallDay().QuoteAt("0000", At(9, 10)).last)), last.npos) << last;
}
