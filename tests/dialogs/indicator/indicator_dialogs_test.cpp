#include <gtest/gtest.h>

#include "chart/ChartStyle.h"
#include "chart/SamplePage.h"
#include "dialogs/indicator/TfrmChartTypeSelect.h"
#include "dialogs/indicator/TfrmDlgSetupIDX_ALL.h"
#include "dialogs/indicator/TfrmIdxSelect.h"
#include "dialogs/indicator/TfrmSetupAlertLine.h"
#include "dialogs/indicator/indicator_lines.h"
#include "dialogs/indicator/style_dialogs.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "support/Answers.h"
#include "support/SampleMarket.h"
#include "toolkit/Application.h"
#include "toolkit/Desktop.h"
#include "toolkit/StringGrid.h"
#include "toolkit/testing/Testing.h"

namespace {

using indicator_lines::ItemOf;
constexpr int kKLine = 0;

class IndicatorDialogs : public testing::Test {
 protected:
  IndicatorDialogs() {
    ui::desktop.AskColor = [](ui::Form*, ui::Color& color) { return color = 0x123456, true; };
  }
  ~IndicatorDialogs() override { ui::desktop = desktop_; }

  static TrDispInfo Record(int indicator) { return KOVA().Params().GetParam(0, indicator); }
  static void Keep(ui::Form& form) { SamplePage::SavePicture(form.Picture(), form.Name()); }
  static TrDispInfo Custom(const TArrayOfString& formulas) {
    const int number = KOVA().Params().CreateCustomIndicator(0);
    for (const std::string& formula : formulas) {
      ToCustIdxItem& item = *KOVA().CustIdxs().Find(number)->Items().Add();
      item.Formula = formula, item.GroupId = "999999";
    }
    return Record(number);
  }

  SampleMarket market;
  const ui::Desktop desktop_ = ui::desktop;
};

TEST_F(IndicatorDialogs, ConfirmingUntouchedChangesNoParameterOfAnyIndicator) {
  for (int i = 0; i < KOVA().IdxInfos().Count(); ++i) {
    const TrDispInfo before = KOVA().Params().BuildDefaults(0, KOVA().IdxInfos()[i].IDX);
    TrDispInfo after = before;
    for (int line = 0; line < indicator_lines::EditableCount(before); ++line)
      for (int k = 0; k < indicator_lines::kParameters; ++k) {
        const auto text = indicator_lines::ParameterText(before, line, k);
        if (!text || !HasValue(before.Param(ItemOf(line), k))) continue;
        indicator_lines::SetParameter(after, line, k, *text);
        EXPECT_EQ(after.Param(ItemOf(line), k), before.Param(ItemOf(line), k))
            << before.IdxNumber << " " << line << " " << k;
      }
  }
}

TEST_F(IndicatorDialogs, ParametersAndColoursChangeOnlyWhenConfirmed) {
  for (const int key : {ui::kEscape, ui::kEnter}) {
    TrDispInfo record = Record(kKLine);
    const Answers answers({{"TfrmDlgSetupIDX_ALL",
                            [&](ui::Form& f) {
                              Keep(f);
                              f["E0"].SetText("12x");
                              EXPECT_FALSE(f["E10"].Enabled());
                              f["SC1"].Click();
                              f["CBX21"].Click();
                              f["SEL0"].Click();
                              ui::Press(f, key);
                            }},
                           {"TfrmChartTypeSelect", [](ui::Form& f) {
                              Keep(f);
                              EXPECT_FALSE(f["bbRename"].Enabled());
                              f["lbxChartTypes"].SetValue(34);
                              f["bbOK"].Click();
                            }}});
    const bool ok = ExecuteSetupIndicator(nullptr, 7, record);
    EXPECT_EQ(ok, key == ui::kEnter);
    EXPECT_EQ(record.Param(ItemOf(0), 0), ok ? 12 : 5);
    EXPECT_EQ(record.IdxChartTypes[ItemOf(0)], ok ? GT_ARROW + 1 : GT_LINE);
    EXPECT_EQ(record.OwnScaleItems.Has(ItemOf(1)), ok);
    EXPECT_EQ(KOVA().Params().GetColours(kKLine)[1] == 0x123456, ok);
  }
}

TEST_F(IndicatorDialogs, LinkedLinesFollowTheFirstAndShortPeriodsBecomeThree) {
  TrDispInfo record = Record(507);
  const Answers answers({{"TfrmDlgSetupIDX_ALL", [](ui::Form& f) {
                            f["E0"].SetFocus();
                            f["E0"].SetText("2");
                            ui::Press(f, ui::kTab);
                            EXPECT_EQ(f["E2"].Text(), "3");
                            EXPECT_FALSE(f["E2"].Enabled());
                            f["bbOK"].Click();
                          }}});
  ASSERT_TRUE(ExecuteSetupIndicator(nullptr, 7, record));
  for (int line = 0; line < 6; ++line) EXPECT_EQ(record.Param(ItemOf(line), 0), 3);
}

TEST_F(IndicatorDialogs, EveryStyleHasAPreviewAndIsStored) {
  const struct {
    int type;
    const char *form, *edit, *typed, *stored;
  } cases[] = {
      {0, "TfrmSetupLineChart0", "E0", "3", "3"},
      {7, "TfrmSetupLineChart10", "E0", "1,000", "FF,FFFF00,FF00,1000"},
      {11, "TfrmSetupBarChart11", "E0", "5", "5,0"},
      {18, "TfrmSetupBarChart21", "E0", "-50", "FF,FFFF00,FF00,-50,40,0,1"},
      {22, "TfrmSetupDotLine22", "E0", "4x", "4,0"},
      {29, "TfrmSetupDotLine32", "E0", "3", "FF,FFFF00,FF00,3,0"},
      {85, "TfrmDlgSetupBSFlag", nullptr, "", "FF00FF,FFFF,999999,"},
      {34, "TfrmDlgSetupKChart", nullptr, "", "FF,FFFF00,FF00,FFFFFF,0,0,999999,"},
      {44, "TfrmDlgSetupBChart", nullptr, "", "C0C0C0,FF00,999999,"},
      {56, "TfrmDlgSetupBAChart", nullptr, "", "FFFF00,FF,0,0,999999,"},
      {66, "TfrmDlgSetupRBChart", nullptr, "", "FFFF,FF00,FF,FFFF00,999999,"},
  };
  for (const auto& c : cases) {
    const Answers answers(
        {{c.form, [&](ui::Form& f) {
            Keep(f);
            const ui::Canvas preview = f["preview"].Picture();
            EXPECT_GT(std::ranges::count_if(preview.Pixels(), [](auto p) { return p != ui::PixelOf(ui::kBlack); }), 200)
                << c.form;
            if (c.edit) f[c.edit].SetText(c.typed);
            ui::Press(f, ui::kTab);
            f["bbOK"].Click();
          }}});
    const ChartStyle before = ChartStyle::Of(c.type);
    ui::Color own = ui::kYellow;
    EXPECT_TRUE(EditLineStyle(nullptr, c.type, 9, own) || EditMainChartStyle(nullptr, c.type, "2330"));
    const ChartStyle after = ChartStyle::Of(c.type);
    EXPECT_TRUE(after.Text().starts_with(c.stored)) << after.Text();
    for (const int place : ChartStyle::FormulaPlaces(c.type))
      EXPECT_EQ(after.FormulaAt(place), before.FormulaAt(place));
  }
}

TEST_F(IndicatorDialogs, AlertLinesByKeyboard) {
  TrDispInfo record = Record(kKLine);
  record.AlertLineCount = 2;
  record.AlertLines[1].Value = 0.125f;
  const Answers answers({{"TfrmSetupAlertLine",
                          [](ui::Form& f) {
                            ui::Type(f, "80.5");
                            for (const int key : {ui::kEnter, ui::kRight}) ui::Press(f, key);
                            ui::Type(f, "500");
                            for (const int key : {ui::kEnter, ui::kRight, ui::kSpace, ui::kRight, ui::kSpace})
                              ui::Press(f, key);
                            Keep(f);
                            f["bbOK"].Click();
                          }},
                         {"TfrmPenStyleSelect", [](ui::Form& f) {
                            Keep(f);
                            for (const int key : {ui::kEnd, ui::kEnter}) ui::Press(f, key);
                          }}});
  ASSERT_TRUE(ExecuteSetupAlertLine(nullptr, record));
  const TrAlertLine& line = record.AlertLines[0];
  EXPECT_EQ(Format("%f %d %X %d", float{line.Value}, int{line.Width}, std::uint32_t{line.Color}, line.Style),
            "80.50 100 123456 4");
  EXPECT_EQ(record.AlertLines[1].Value, 0.125f);
}

TEST_F(IndicatorDialogs, ABuiltInIndicatorGainsAndLosesLinesWithinItsLimits) {
  TrDispInfo record = Record(kKLine);
  const Answers answers({{"TfrmSetupCustomIdx", [](ui::Form& f) {
                            Keep(f);
                            EXPECT_FALSE(f["btnNew"].Enabled());
                            EXPECT_TRUE(f["cbxShowDateScale"].Value());
                            for (int i = 0; i < 9; ++i) f["btnDelete"].Click();
                            f["btnNew"].Click();
                            f["leAlertLineCount"].SetText("99");
                            ui::Press(f, ui::kEscape);
                          }}});
  EditIndicatorComposition(nullptr, {}, record);
  EXPECT_EQ(indicator_lines::Count(record), 2);
  EXPECT_EQ(record.Param(ItemOf(1), 0), 5);
  EXPECT_EQ(record.AlertLineCount, 5);
}

TEST_F(IndicatorDialogs, ThePanesWithoutDatesAreNotTicked) {
  constexpr int kVolume = 1;
  TrDispInfo record = Record(kVolume);
  const TrDispInfo before = record;
  const auto expect = [](bool dates, bool click) -> Answers::Step {
    return {"TfrmSetupCustomIdx", [=](ui::Form& f) {
              EXPECT_EQ(f["cbxShowDateScale"].Value(), dates);
              if (click) ui::MouseClick(f["cbxShowDateScale"], {5, 5});
              f["bbOK"].Click();
            }};
  };
  const Answers answers({expect(false, false), expect(false, true), expect(true, true)});
  EditIndicatorComposition(nullptr, {}, record);
  EXPECT_EQ(record.ShowDateScale, before.ShowDateScale) << "its lines stay";
  EditIndicatorComposition(nullptr, {}, record);
  EXPECT_TRUE(record.ShowDateScale && record.ShowScaleText);
  EditIndicatorComposition(nullptr, {}, record);
  EXPECT_FALSE(record.ShowDateScale || record.ShowScaleText);
}

TEST_F(IndicatorDialogs, RestoredDefaultsReachTheCompositionDialog) {
  const TrDispInfo defaults = Record(507);
  TrDispInfo record = defaults;
  record.AlertLineCount = 5;
  record.GridColor = 0x123456;
  const Answers answers({{"TfrmSetupCustomIdx", [](ui::Form& f) { f["btnEdit"].Click(), f["bbOK"].Click(); }},
                         {"TfrmDlgSetupIDX_ALL", [](ui::Form& f) { f["bbDefault"].Click(), f["bbOK"].Click(); }}});
  EditIndicatorComposition(nullptr, {}, record);
  EXPECT_EQ(record.AlertLineCount, std::max<int>(1, defaults.AlertLineCount));
  EXPECT_EQ(std::uint32_t{record.GridColor}, std::uint32_t{defaults.GridColor});
}

TEST_F(IndicatorDialogs, TheLookOfACustomLineGoesWithItsFormula) {
  TrDispInfo record = Custom({"[1,-1,X]", "[2,-1,X]", "[3,-1,X]"});
  const int number = record.IdxNumber;
  for (int line = 0; line < 3; ++line) record.IdxChartTypes[ItemOf(line)] = line + 1;
  const auto colours = KOVA().Params().GetColours(number);
  const Answers answers({{"TfrmSetupCustomIdx_UserDef", [](ui::Form& f) {
                            Keep(f);
                            f["leIdxName"].SetText("A,B;C");
                            f["btnDelete"].Click();
                            f["btnDown"].Click();
                            f["bbOK"].Click();
                          }}});
  EditIndicatorComposition(nullptr, {}, record);
  KOVA().ReloadCustIdx(false);
  EXPECT_EQ(KOVA().CustIdxs().IndicatorName(number), "A_B_C");
  const StringList items = KOVA().CustIdxs().Find(number)->Items().SortedKeys();
  ASSERT_EQ(items.Count(), 2);
  const TrDispInfo stored = Record(number);
  for (const auto& [line, was] : {std::pair(0, 2), std::pair(1, 1)}) {
    EXPECT_EQ(items.Object<ToCustIdxItem>(line)->Formula, Format("[%d,-1,X]", was + 1));
    EXPECT_EQ(stored.IdxParams[1][ItemOf(line)], was);
    EXPECT_EQ(stored.IdxChartTypes[ItemOf(line)], was + 1);
    EXPECT_EQ(KOVA().Params().GetColours(number)[line], colours[was]);
  }
}

TEST_F(IndicatorDialogs, ThePickerAnswersNumbersAndKeepsTheOrderOfCustomIndicators) {
  const TfrmIdxSelect::Request request{
      .classes = {IndicatorClass::Of("傳統", clsA), IndicatorClass::Of("自訂", clsCustom)},
      .start = {2, clsA},
      .screen = 10800};
  const int first = Custom({}).IdxNumber;
  const Answers answers({{"TfrmIdxSelect", [](ui::Form& f) { Keep(f), ui::Press(f, ui::kEnter); }},
                         {"TfrmIdxSelect", [](ui::Form& f) {
                            f["lbCls"].SetFocus();
                            ui::Press(f, ui::kDown);
                            for (const char* button : {"miNewIDX", "sbMoveDown", "sbMoveUp", "miDelIDX", "bbOK"})
                              f[button].Click();
                          }}});
  EXPECT_EQ(TfrmIdxSelect::Execute(nullptr, request), request.classes[0].members[2].number);
  EXPECT_EQ(TfrmIdxSelect::Execute(nullptr, request), first);
  EXPECT_EQ(KOVA().CustIdxs().Count(), 1);
}

TEST_F(IndicatorDialogs, ThePickerSelectsTheIndicatorThatItMakes) {
  const TfrmIdxSelect::Request request{.classes = {IndicatorClass::Of("自訂", clsCustom)}, .screen = 10800};
  for (int i = 0; i < 4; ++i) Custom({});
  const Answers answers({{"TfrmIdxSelect", [](ui::Form& f) {
                            f["lbNo"].SetValue(0);
                            for (const char* button : {"miDelIDX", "miDelIDX", "miNewIDX", "bbOK"}) f[button].Click();
                          }}});
  EXPECT_EQ(TfrmIdxSelect::Execute(nullptr, request), TrDispInfo::kFirstCustom + 4);
}

}  // namespace
