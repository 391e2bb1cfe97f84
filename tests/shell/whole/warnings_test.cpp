// Warnings in the whole program: from their dialog to the list of warned stocks and the information line.
#include "application/TolStkGrpMgr.h"
#include "application/warnings/TolWarnStk.h"
#include "sample/market/TradingDay.h"
#include "screens/base/Screen.h"
#include "shell/home/TfrmChild01.h"
#include "support/CriteriaDialogs.h"
#include "support/WholeProgram.h"

namespace {

using namespace criteria_steps;
using sample::At;

class WholeProgramWarnings : public testing::Test {
 protected:
  WholeProgramWarnings() {
    program.Start();
    program.PlayUntil(At(9, 5));
    KOVA().Warnings->OnHits = [this, relay = KOVA().Warnings->OnHits](const WarnHits& hits) { ++told, relay(hits); };
  }

  void Menu(const char* name) { static_cast<TfrmChild01&>(program.Child()).Menu.Find(name)->Click(), program.Settle(); }
  void SetUpWarnings(std::function<void(Form&)> use, std::deque<Step> steps) {
    steps.push_front({"TfrmDlgWarnCriteria", [&](Form& form) { use(form), form["bbOK"].Click(); }});
    const Answers answers(std::move(steps));
    Menu("3.設定警示條件");
  }
  void SetAlert(const std::string& id, const char* comparison, double price) {
    SetUpWarnings(
        [](Form& form) {
          form["bbStockWarning"].Click();
          Click(Grid(form, "g0"), {0, 1});
          form["cbxIsEnabled"].Click();
        },
        {{"TfrmDlgStockWarning",
          [=](Form& form) {
            form["Button1"].Click();
            form["cbxCompare"].SetText(comparison);
            ui::Type(form, Format("%.2f", price));
            form["btnOK"].Click();
          }},
         Stock(id)});
  }
  // The warnings are calculated in real time.
  bool PlayUntilTold(int second, int times, std::chrono::milliseconds longest = 1min) {
    return WaitUntil([&] { return told >= times; }, [&] { program.PlayUntil(second); }, longest);
  }
  TArrayOfString ListedStocks() {
    TArrayOfString ids = program.Child().Screen()->GetResultStockIds();
    std::erase_if(ids, [](const std::string& id) { return id.empty() || id.starts_with('#'); });  // the headings
    return ids;
  }
  bool InformationLineHasText() {
    ToPict& pane = *program.Child().Screen()->GetInfoPane();
    for (int x = 0; x < pane.Bounds().Width(); ++x)
      for (int y = 0; y < pane.Bounds().Height(); ++y)
        if (pane.canvas.Pixel(x, y) == ui::kYellow) return true;
    return false;
  }

  WholeProgram program;
  int told = 0;
};

TEST_F(WholeProgramWarnings, AnAlertReachesTheListAndTheInformationLineAtItsTrade) {
  const auto& trades = sample::SmallDay().Trades(program.market[sample::kBlueChip]);
  const sample::Trade& top = *std::ranges::max_element(trades, {}, &sample::Trade::price);
  Menu("2.自定警示報價");
  SetAlert(sample::kBlueChip, "成交價漲到(大於或等於)", top.price);
  EXPECT_FALSE(PlayUntilTold(top.second - 1, 1, 200ms));
  EXPECT_FALSE(InformationLineHasText());

  ASSERT_TRUE(PlayUntilTold(top.second, 1));
  EXPECT_FALSE(PlayUntilTold(top.second, 2, 100ms)) << "once";
  Photograph(*program.main, "-warned");
  EXPECT_EQ(ListedStocks(), TArrayOfString{sample::kBlueChip});
  EXPECT_TRUE(InformationLineHasText());

  ASSERT_TRUE(PlayUntilTold(At(13, 30), 2)) << "it closes lower";
  EXPECT_EQ(ListedStocks(), TArrayOfString{});
  EXPECT_TRUE(InformationLineHasText()) << "the last warning stays";
  EXPECT_EQ(program.Errors(), "");
}

TEST_F(WholeProgramWarnings, ANewOneThatIsNotCheckedSaysWhatToTick) {
  const auto add = [&](std::vector<ui::Cell> ticks, std::deque<Step> steps) {
    steps.push_front({"TfrmDlgFCGroupSetup", [](Form& form) { form["btnOK"].Click(); }});
    SetUpWarnings(
        [&](Form& form) {
          form["bbSelectCriteria"].Click();
          for (const ui::Cell tick : ticks) Click(Grid(form, "g0"), tick);
        },
        std::move(steps));
  };
  add({}, {Notice("\n該列的「啟用」和下方的「啟動」")});
  add({{0, 2}}, {Notice("\n下方的「啟動」")});
  SetUpWarnings([](Form& form) { form["btnUp"].Click(), form["cbxIsEnabled"].Click(); }, {});
  add({{0, 3}}, {});
  add({{0, 1}}, {Notice("\n該列的「啟用」")});  // the same condition once more
}

TEST_F(WholeProgramWarnings, AnAlertOnAFutureFiresToo) {
  const std::string future = program.market.model.Future().id;
  SetAlert(future, "成交價突破(大於)", 1);
  ASSERT_TRUE(PlayUntilTold(At(9, 6), 1));
  EXPECT_EQ(KOVA().Warnings->Items().back().Hits, TArrayOfString{future});
}

TEST(WholeProgramStart, WhatAWatchListNamesIsWatchedOnceItIsKnown) {
  WholeProgram program;
  program.Start();
  const std::string option = program.market.model.Option().id;
  TolStkGrpMgr& groups = KOVA().Groups();
  const std::string listed_today = "1111";
  ASSERT_TRUE(groups.SaveGroup(0, {listed_today, option}));
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  WarnLine line(group.Id(), group.GetOrderedCriList(ToCri::kCondition).at(0)->Id);
  line.SetActive(true);
  line.SetWatchList(groups.GetGroupID(0));
  KOVA().Warnings->SetLines({line});
  EXPECT_EQ(KOVA().Warnings->Items().back().Stocks, TArrayOfString{});
  program.PlayUntil(At(9, 5));
  EXPECT_EQ(KOVA().Warnings->Items().back().Stocks, TArrayOfString{option});
  ASSERT_EQ(Gateway::OnOffMarket(Gateway::Listing::Add, listed_today, "新公司").code, 0);
  program.main->DO_PROCESS_EVENT_LIST("@H,10000");
  EXPECT_EQ(KOVA().Warnings->Items().back().Stocks, (TArrayOfString{listed_today, option}));
}

TEST_F(WholeProgramWarnings, OneThatFiresUnseenWaitsAtTheFootOfTheRealTimeScreens) {
  program.Open(kChartScreen);
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  group.AddCriFromText("000900;N;C;0;0;-1;X;有成交;[6,-1,X][978956,-1,X,>>][978961,-1,X,0]");
  WarnLine line(group.Id(), "000900", sample::kBlueChip);
  line.SetActive(true);
  KOVA().Warnings->SetLines({line});
  KOVA().Warnings->SetWarnOn(true);
  ASSERT_TRUE(PlayUntilTold(At(9, 6), 1));
  for (const int screen : {11000, 11002, 11101, 11102, 11105, 11111, 11112, 11114, 11116, 11120, 11121, 11123, 11124}) {
    program.Open(screen);
    EXPECT_TRUE(InformationLineHasText()) << screen;
  }
  Photograph(*program.main, "-kept");
  program.main->DO_PROCESS_EVENT_LIST("@J,999");
  program.Settle();
  EXPECT_FALSE(InformationLineHasText()) << "the clear";
  EXPECT_EQ(program.Errors(), "");
}

TEST_F(WholeProgramWarnings, ACriterionThatIsDeletedInThePickerWarnsNoMore) {
  ToCriGrp& group = KOVA().Criteria().GetActiveCriGrp();
  group.AddCriFromText("000900;N;C;0;0;-1;X;有成交;[6,-1,X][978956,-1,X,>>][978961,-1,X,0]");
  group.SetActiveCri("000900");
  Menu("2.自定警示報價");
  SetUpWarnings(
      [](Form& form) {
        form["bbSelectCriteria"].Click();
        Click(Grid(form, "g0"), {0, 1});
        form["cbxPeriod1"].SetText("５分"), form["cbxPeriod1"].Click();
        form["cbxIsEnabled"].Click();
      },
      {{"TfrmDlgFCGroupSetup", [](Form& form) { form["btnOK"].Click(); }}});
  ASSERT_TRUE(PlayUntilTold(At(9, 6), 1));
  EXPECT_EQ(std::ranges::count(ListedStocks(), sample::kBlueChip), 1);

  const auto remove = [](Form& form) {
    static_cast<TfrmDlgFCGroupSetup&>(form).Command("miDelete");
    form["btnCancel"].Click();
  };
  SetUpWarnings([](Form& form) { form["bbSelectCriteria"].Click(); },
                {{"TfrmDlgFCGroupSetup", remove}, Pressing("TfrmDlgYesNo", ui::kEnter)});
  EXPECT_FALSE(PlayUntilTold(At(9, 11), 2, 200ms));
  EXPECT_EQ(ListedStocks(), TArrayOfString{});
  EXPECT_EQ(program.Errors(), "");
}

}  // namespace
