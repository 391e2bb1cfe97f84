// A condition on its whole way, as a user takes it.
#include "application/TolStkGrpMgr.h"
#include "application/warnings/TolWarnStk.h"
#include "dialogs/criteria/warning_dialogs.h"
#include "foundation/files/TGxDirMgr.h"
#include "sample/market/TradingDay.h"
#include "screens/tables/screening/TfrmFunc010515.h"
#include "support/CriteriaDialogs.h"
#include "support/Lines.h"
#include "support/OneScreen.h"
#include "support/WaitUntil.h"

namespace {

using namespace criteria_steps;

TEST_F(CriteriaDialogs, AConditionGoesFromTheEditorThroughScreeningAndTrialsToAWarning) {
  const auto& days = market_[sample::kBlueChip].days;
  const auto volume = static_cast<int>(sample::SmallDay().QuoteAt(sample::kBlueChip, sample::At(10, 0)).volume);
  const std::string sell = Group().GetOrderedCriList(ToCri::kCondition).at(0)->Name();
  const auto write = [](Form& form) { Pick(form, "成交量"), ui::Type(form, ">1"), form["bbOK"].Click(); };
  const auto try_condition = [&](Form& form) {
    form["bbStkSelect"].Click();
    form["UDStart"].SetText("1");  // from the first bar on
    ui::Press(form, ui::kEnter);
    EXPECT_EQ(ParseInt(form["ed0"].Text()),
              std::ranges::count_if(days, [&](const auto& d) { return d.Volume > volume; }));
    Photograph(form);
    form["bbCancel"].Click();
  };
  const auto try_return = [](Form& form) {
    EXPECT_EQ(form["lblAdjusted"].Text(), "未還原權值");
    form["bbOK"].Click();
    form["btn1"].Click();
    form["bbStkSelect"].Click();
    form["edBuyCost"].SetText("100");
    form["edStopLoss"].SetText("5");
    form["bbOK"].Click();
    EXPECT_EQ(form["edBuyCost"].Text(), "0");
    EXPECT_GT(ParseInt(form["ed00"].Text(), 0), 3);
    Photograph(form);
    form["bbResult"].Click();
    form["bbCancel"].Click();
  };
  ui::desktop.AskFile = [](Form*, const ui::FileQuestion& q) { return Files::Combine(q.folder, q.name); };
  Manage(
      [](TfrmDlgFCGroupSetup& form) {
        ui::Press(form, ui::kF1), form.Command("miTestCalc"), form.Command("miTestCalc2");
      },
      {{"TfrmFormulaEdit", write},
       Number(std::to_string(volume)),
       {"TfrmDlgTestCalc", try_condition},
       Stock(sample::kBlueChip),
       {"TfrmDlgReturnTrial", try_return},
       Notice("買賣條件不能相同"),
       Picking(sell, "gCriteria"),
       Stock(sample::kBlueChip),
       Pressing("TfrmDlgShowList", ui::kEnter),
       Pressing("MessageBox", ui::kEnter)});
  const StringList report = LinesOf("KOVAFILE/GRAPH/2330.TXT");
  EXPECT_TRUE(report[report.Count() - 1].starts_with("價位是訊號那根K線的價格"));  // the next date stands beside it
  const std::string& head = report[0];
  EXPECT_TRUE(head.starts_with(sample::kBlueChip) && head.ends_with("日線 未還原權值")) << head;
  EXPECT_EQ(KOVA().settings.user.GetString("TestCalc2_StopLoss"), "5");

  {
    TArrayOfString expected;
    for (const std::string& id : KOVA().Groups().GetAllStockCodes())
      if (market_[id].days.back().Volume > volume) expected.push_back(id);
    const Answers search({{"TfrmDlg010515", [](Form& form) {
                             EXPECT_EQ(form["lblCriName"].Text(), Group().GetActiveCri()->Name());
                             form["cbStkGroup"].SetValue(KOVA().Groups().FindGroupIndex(TolStkGrpMgr::kAllStocks));
                             form["bbOK"].Click();
                           }}});
    const OneScreen<TfrmFunc010515> screening(10515);
    EXPECT_FALSE(expected.empty());
    EXPECT_EQ(screening.Screen().GetResultStockIds(), expected);
  }

  market_.PlayUntil(sample::At(10, 0));
  TolWarnStk warnings;
  const Answers answers(
      {{"TfrmDlgWarnCriteria",
        [](Form& form) {
          form["bbStockWarning"].Click();
          form["bbSelectCriteria"].Click();
          form["btnUp"].Click();
          Click(Grid(form, "g0"), {0, 1});
          form["cbxScope1"].SetValue(1), form["cbxScope1"].Click();
          form["cbxScope2"].SetValue(2), form["cbxScope2"].Click();
          form["cbxPeriod2"].SetText("３分"), form["cbxPeriod2"].Click();
          form["cbxIsEnabled"].Click();
          Photograph(form);
          form["bbOK"].Click();
        }},
       {"TfrmDlgStockWarning",
        [](Form& form) {
          form["Button1"].Click();
          ui::Type(form, "600");
          Photograph(form);
          form["btnOK"].Click();
        }},
       Stock(sample::kListedStock),
       {"TfrmDlgFCGroupSetup", [](Form& form) { Photograph(form, "-picker"), form["btnOK"].Click(); }},
       Stock(sample::kBlueChip),
       Notice("\n該列的「啟用」")});  // one of the two is off
  CriteriaChanges changes;
  ASSERT_TRUE(ExecuteWarnSetupDialog(nullptr, warnings, changes));
  const StringList lines = LinesOf(TGxDirMgr::CriteriaFilePath("REALWARN.CRI"));
  EXPECT_EQ(lines[0], "000000;" + Group().GetActiveCri()->Id + ";A;1;2330;0");
  EXPECT_TRUE(lines[1].starts_with("999998;000000;N;1;GRP") && lines[1].ends_with(";11")) << lines[1];
  EXPECT_EQ(warnings.Items().at(2).CriName, "2317突破600元");

  TArrayOfString fired;
  warnings.OnHits = [&](const WarnHits& hits) { fired = hits.now; };
  warnings.Cycle();
  market_.PlayUntil(sample::At(10, 10));
  WaitUntil([&] { return !fired.empty(); },
            [&] {
              if (!market_.Events("").empty()) warnings.FetchHits(warnings.Items()[1].Number);
            });
  EXPECT_EQ(fired, TArrayOfString{sample::kBlueChip});
  EXPECT_EQ(market_.Errors(), "");
}

}  // namespace
