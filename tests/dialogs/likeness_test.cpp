#include "DialogTest.h"
#include "dialogs/likeness/LevelGrid.h"
#include "dialogs/likeness/TfrmDlgLikenessSetup.h"
#include "dialogs/likeness/pattern_drawing.h"
#include "foundation/text/Text.h"
#include "indicators/formulas/TGxSOC.h"

using Likeness = DialogTest;
using Candle = LevelGrid::Candle;

TEST(LevelGrid, ACandleStaysACandle) {
  const struct {
    int part, level;
    Candle after;
  } cases[] = {{LevelGrid::kHigh, 5, {5, 5, 5, 5}},
               {LevelGrid::kHigh, 22, {20, 22, 10, 22}},
               {LevelGrid::kLow, 22, {22, 30, 22, 25}},
               {LevelGrid::kOpen, 40, {40, 40, 10, 25}},
               {LevelGrid::kClose, 3, {20, 30, 3, 3}}};
  for (const auto& c : cases) {
    LevelGrid grid({20, 30, 10, 25}, 4, 1);
    grid.SetCandlePart(0, c.part, c.level);
    EXPECT_EQ(grid.CandleAt(0), c.after) << c.part << ' ' << c.level;
  }
  LevelGrid grid({}, 4, 1);
  grid.MoveCandle(0, {20, 30, 10, 25}, 99, 50);
  EXPECT_EQ(grid.CandleAt(0), (Candle{40, 50, 30, 45}));
  grid.MoveCandle(0, {20, 30, 10, 25}, -99, 50);
  EXPECT_EQ(grid.CandleAt(0), (Candle{11, 21, 1, 16}));
}

TEST(LevelGrid, NewDaysAreTheOldest) {
  EXPECT_EQ(ReshapePattern({1, 2, 3, 4}, 2, 3, 3, NewLevels::Staggered),
            (TArrayOfSingle{1, 2, 25, 3, 4, 24, 23, 23, 23}));
  EXPECT_EQ(ReshapePattern({1, 2, 3, 4}, 2, 2, 1, NewLevels::Middle), (TArrayOfSingle{1, 3}));
}

TEST(PatternDrawing, TheMouseDrawsLinesAndMovesTheWholeBase) {
  const auto stroke = [](ui::Form& form, std::vector<ui::Point> percents) {
    ui::Control& pane = form["pnlChart"];
    for (ui::Point& p : percents) p = {pane.ClientRect().right * p.x / 100, pane.ClientRect().bottom * p.y / 100};
    ui::MousePress(pane, {percents.front().x + 1, percents.front().y});
    for (const ui::Point p : percents) ui::MouseDrag(pane, p);
    ui::MouseRelease(pane, percents.back());
  };
  const Answers answers({{"TfrmDlgCustomDrawLINE",
                          [&](ui::Form& form) {
                            EXPECT_EQ(form["rgNo"].Items(), (TArrayOfString{"黃", "綠"}));
                            ui::Type(form, "2");
                            stroke(form, {{25, 14}, {50, 86}});
                            stroke(form, {{75, 50}, {0, -20}});  // by its handle
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }},
                         {"TfrmDlgCustomDrawBAR", [&](ui::Form& form) {
                            ui::Press(form, ui::kUp);
                            ui::Type(form, "2");
                            stroke(form, {{50, 86}});
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }}});
  TArrayOfSingle lines{30, 30, 30, 25, 25, 25}, bars(6, 25);
  EXPECT_TRUE(TfrmDlgCustomDrawLINE::Execute(nullptr, lines, 50, 3, 2));
  EXPECT_EQ(lines, (TArrayOfSingle{30, 30, 30, 50, 5, 45}));
  EXPECT_TRUE(TfrmDlgCustomDrawBAR::Execute(nullptr, bars, 50, 3));
  EXPECT_EQ(bars, (TArrayOfSingle{25, 25, 26, 5, 5, 5}));
}

TEST_F(Likeness, CandlesAreDrawnByKeyboardAndKeptWhileTheDayCountIsTyped) {
  TfrmDlgLikenessSetup::Setup setup{TGxSOC::kLikeK, "K形態1"};
  setup.sample.sSample = TfrmDlgLikenessSetup::kDrawn;
  setup.sample.iLevelCount = 50;
  const Answers answers({{"TfrmDlgLikenessSetup",
                          [](ui::Form& form) {
                            form["Button1"].Click();
                            form["leDayCount2"].SetText("");
                            form["leDayCount2"].SetText("4");
                            form["cbIgnoreHL2"].Click();
                            Look(form);
                            EXPECT_GT(CountPixels(form["Panel1"].Picture(), ui::kRed), 500);
                            ui::Press(form, ui::kEnter);
                          }},
                         {"TfrmDlgCustomDrawK", [](ui::Form& form) {
                            for (int i = 0; i < 4; ++i) ui::Press(form, ui::kTab);
                            for (int i = 0; i < 10; ++i) ui::Press(form, ui::kUp);
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }}});
  ASSERT_TRUE(TfrmDlgLikenessSetup::Execute(nullptr, setup));
  EXPECT_EQ(setup.values, (TArrayOfSingle{25, 25, 25, 25, 25, 25, 35, 25, 25, 25, 25, 25, 25, 25, 35, 25}));
  EXPECT_TRUE(setup.sample.HasGrid() && setup.sample.bNoShadow);

  const Answers shown({{"TfrmDlgLikenessSetup", [](ui::Form& form) {
                          Look(form);
                          EXPECT_GT(CountPixels(form["Panel1"].Picture(), ui::kRed), 500);
                          ui::Press(form, ui::kEscape);
                        }}});
  TfrmDlgLikenessSetup::Show(nullptr, setup.code, setup.name, setup.sample);
}

TEST_F(Likeness, AStretchOfAChartFindsItselfInTheTrial) {
  constexpr int kAgo = 5, kDays = 20;
  const TarStkData& days = market[sample::kListedStock].days;
  const auto close = [&](int ago) -> float { return days[days.size() - 1 - ago].Close; };
  TfrmDlgLikenessSetup::Setup setup{TGxSOC::kLikeLine, "折線1"};
  setup.dates = KOVA().GetSeriesRange(0, 0, sample::kListedStock).dates;
  setup.dates.insert(setup.dates.begin() + 100, kNoValue);
  setup.formulas = {"[4,-1,X]"};
  setup.group_ids = {"999999"};
  setup.sample.sSample = sample::kListedStock;
  setup.sample.iDayCount = kDays;
  setup.sample.iLevelCount = 50;
  setup.sample.iExtra = PackedDateTime{days[days.size() - 1 - kAgo].Date} << 16;
  for (int i = 0; i < kDays; ++i) setup.values.push_back(close(kAgo + i));
  const Answers answers({{"TfrmDlgLikenessSetup", [&](ui::Form& form) {
                            form["lePercentage"].SetText("90");
                            form["BitBtn3"].Click();
                            Look(form);
                            EXPECT_EQ(form["le0"].Text(), "　1");
                            EXPECT_EQ(form["le2"].Text(), Format("　%f%%", (close(0) / close(kAgo) - 1) * 100));
                          }}});
  TfrmDlgLikenessSetup::Execute(nullptr, setup);
  EXPECT_EQ(market.Errors(), "");
}
