#include <filesystem>

#include "DialogTest.h"
#include "chart/ChartStyle.h"
#include "dialogs/layouts/layout_dialogs.h"
#include "dialogs/layouts/layout_package.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/text/TGxHEX.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/ToParamMgr.h"
#include "screening/ToCriGrpMgr.h"
#include "support/Lines.h"

namespace {

constexpr int kScreen = 10800, kArrow = GT_ARROW + 2;

void WriteList(const char* file, const char* lines) { Files::Save(TGxDirMgr::ParamsFilePath(file), ToBig5(lines)); }
std::string ListText(const char* file) { return Replace(LinesOf(TGxDirMgr::ParamsFilePath(file)).Text(), "\r\n", " "); }
void WriteName(const SavedLayout& layout, const std::string& file) { Files::Save(file, ToBig5(layout.name)); }

class Layouts : public DialogTest {
 protected:
  // Two panes: the candles, and a custom indicator whose line and whose arrows refer to a criteria group each.
  StringList MakePackage(PackageGroups groups) {
    const auto group_with_formula = [](const char* name) {
      ToCriGrp& group = KOVA().Criteria().NewCriGrp();
      group.SetName(name);
      for (int i = 0; i < 2; ++i) group.NewCri(ToCri::kFormula)->Formula = "[4,-1,X]";
      return ChartStyle::Formula{group.Id(), group.GetOrderedCriList(ToCri::kFormula)[1]->GetReference()};
    };
    ToParamMgr& params = KOVA().Params();
    ToCustIdx& custom = *KOVA().CustIdxs().Find(params.CreateCustomIndicator(0));
    custom.SetName("我的指標");
    const ChartStyle::Formula line = group_with_formula("線群組");
    ToCustIdxItem& item = *custom.Items().Add();
    item.Formula = line.text;
    item.GroupId = line.group_id;
    params.SaveUserColours(custom.Number(), "$123456");
    ChartStyle style = ChartStyle::Of(kArrow);
    style.SetFormula(4, group_with_formula("箭頭群組"));
    params.SaveChartColours(kArrow, style.Text());

    TrDispInfo pane = params.GetParam(0, custom.Number());
    pane.IdxChartTypes[7] = kArrow;
    return Export({params.GetParam(0, 0), pane}, groups, {"線群組", "箭頭群組"});
  }
  static StringList Export(TAOfDisplayParamRec panes, PackageGroups groups, const TArrayOfString& group_names) {
    panes.resize(15);
    const LayoutList list = LayoutList::OfChart(kScreen);
    const SavedLayout layout{7, 1, "分享"};
    Files::Save(list.FilePath(layout), {reinterpret_cast<const std::uint8_t*>(panes.data()), 15 * sizeof(TrDispInfo)});
    const LayoutExport package(list, layout);
    EXPECT_TRUE(package.Complete());
    EXPECT_EQ(package.GroupNames(), group_names);
    return package.Lines(groups);
  }

  // Another installation, in which the numbers of the package mean other things.
  void ChangeUser() {
    market.Stop();
    TGxU::DeleteTree(market.folder.Path("KOVAFILE/USER"), true);
    market.Start();
    KOVA().Params().CreateCustomIndicator(0);
    for (int i = 0; i < 9; ++i) KOVA().Criteria().NewCriGrp();
  }

  static TAOfDisplayParamRec Import(const StringList& package, bool overwrite = false) {
    const LayoutList list = LayoutList::OfChart(kScreen);
    const auto before = Files::List(TGxDirMgr::ParamsFilePath(""), "GT*.010800");
    const auto entry = LayoutImport(package).Store(list, [&](const std::string&) { return overwrite; });
    EXPECT_TRUE(entry && entry->arrangement == 1 && entry->name == "分享" && entry->read_only);
    EXPECT_EQ(std::ranges::count(before, list.KeyText(*entry) + ".010800", &Files::Entry::name), 0)
        << "a layout that the list has lost would go";
    return ToParamMgr::ReadAllRecords(list.FilePath(entry.value()));
  }
};

}  // namespace

TEST_F(Layouts, ListsSkipWhatIsNoLayout) {
  WriteList("GT_LIST.010800", "GT000=3,甲[,1\nGT=0,乙\nGTx1=0,丙\nGT002=5\nGT1000=99,丁\n");
  const LayoutList chart = LayoutList::OfChart(kScreen);
  EXPECT_EQ(chart.entries, (std::vector<SavedLayout>{{0, 3, "甲[", true}, {1000, 99, "丁"}}));
  EXPECT_EQ(chart.ListText(chart.entries[0]), "３圖　　甲[ (唯讀)");
  EXPECT_EQ(chart.NewNumber(), 1);
  damaged_files::Forget();
  WriteList("GT_LIST.010800", "");
  LayoutList lost = LayoutList::OfChart(kScreen);
  EXPECT_EQ(damaged_files::TakeNames().size(), 1u);
  Files::Save(lost.FilePath({}), Bytes(1));
  lost.EnsureOne();
  EXPECT_EQ(lost.entries, (std::vector<SavedLayout>{{2, 0, "一圖"}})) << "the file of a lost layout stays";
  WriteList("SCR_LIST.TXT", "SCR=甲\n");
  EXPECT_EQ(LayoutList::OfWindows("SCR004").entries, (std::vector<SavedLayout>{{4, 0, "視窗1"}}));
}

TEST_F(Layouts, AreMadeCopiedNamedMovedAndLocked) {
  WriteList("GT_LIST.010800", "GT000=0,版面0,0\n");
  const Answers answers({{"TfrmF8DisplayModeSelect",
                          [](ui::Form& form) {
                            for (const char* button :
                                 {"bbCopy", "bbNew", "bbCopy", "bbModify", "bbModify", "SpeedButton1", "cbxRealOnly"})
                              form[button].Click();
                            EXPECT_FALSE(form["bbDelete"].Enabled());
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }},
                         {"TfrmChartSelect",
                          [](ui::Form& form) {
                            ui::Press(form, ui::kDown);
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }},
                         Pressing("TfrmDlgChangeName", ui::kEscape),
                         Naming("版面0"),
                         Notice("名稱已存在!"),
                         Naming("a,b:c")});
  const LayoutChoice choice = TfrmF8DisplayModeSelect::Execute(nullptr, kScreen, "GT000", WriteName);
  EXPECT_EQ(choice.chosen, (SavedLayout{2, 6, "a_b_c", true}));
  EXPECT_EQ(ListText("GT_LIST.010800"), "GT000=0,版面0,0 GT002=6,a_b_c,1 GT001=0,版面0_複製,0 GT003=6,版面1_複製,0 ");
  EXPECT_FALSE(Files::Exists(TGxDirMgr::ParamsFilePath("GT001.010800"))) << "the first had no file to copy";
  EXPECT_EQ(ListText("GT003.010800"), "版面1 ");

  std::filesystem::create_directory(Files::Native(TGxDirMgr::ParamsFilePath("GT004.010800")));
  const Answers failing({{"TfrmF8DisplayModeSelect",
                          [](ui::Form& form) {
                            form["bbCopy"].Click();
                            ui::Press(form, ui::kEscape);
                          }},
                         Notice("存檔失敗: ")});
  TfrmF8DisplayModeSelect::Execute(nullptr, kScreen, "GT002", WriteName);
  EXPECT_EQ(LayoutList::OfChart(kScreen).entries.size(), 4u);
}

TEST_F(Layouts, NewOnesTakeNoNameThatIsInUse) {
  WriteList("GT_LIST.010800", "GT000=0,分享,0\n");
  const Answers answers({{"TfrmF8DisplayModeSelect",
                          [](ui::Form& form) {
                            for (const char* button : {"bbCopy", "bbCopy", "bbNew"}) form[button].Click();
                            ui::Press(form, ui::kEscape);
                          }},
                         Pressing("TfrmChartSelect", ui::kEnter),
                         Naming("分享")});
  TfrmF8DisplayModeSelect::Execute(nullptr, kScreen, "GT000", {});
  EXPECT_EQ(ListText("GT_LIST.010800"), "GT000=0,分享,0 GT001=0,分享_複製,0 GT002=0,分享_複製_1,0 GT003=0,分享_1,0 ");
  const auto imported = LayoutImport(Export({KOVA().Params().GetParam(0, 0)}, PackageGroups::With, {}))
                            .Store(LayoutList::OfChart(kScreen), {});
  EXPECT_EQ(imported.value().name, "分享_2");
}

TEST_F(Layouts, OnlyDeletingTheCurrentOneSwitchesWhereverItHasMoved) {
  const struct {
    const char *what, *lines;
    std::vector<const char*> buttons;
    int selected, chosen;
  } cases[] = {{"moved down", "GT001=1,乙\nGT000=0,甲\nGT002=2,丙", {"SpeedButton2", "bbDelete"}, 0, 0},
               {"another in its place",
                "GT000=0,甲\nGT001=1,乙",
                {"SpeedButton2", "SpeedButton1", "bbDelete", "bbCancel"},
                0,
                -1},
               {"the first", "GT001=1,乙\nGT002=2,丙", {"bbDelete"}, 0, 2},
               {"the only one", "GT001=1,乙", {"bbDelete"}, 0, 2}};
  for (const auto& c : cases) {
    WriteList("GT_LIST.010800", c.lines);
    const Answers answers({{"TfrmF8DisplayModeSelect",
                            [&](ui::Form& form) {
                              form["lbDispMode"].SetValue(c.selected);
                              for (const char* button : c.buttons) form[button].Click();
                            }},
                           Yes()});
    const LayoutChoice choice = TfrmF8DisplayModeSelect::Execute(nullptr, kScreen, "GT001", {});
    EXPECT_EQ(choice.chosen ? choice.chosen->number : -1, c.chosen) << c.what;
    EXPECT_EQ(choice.current_deleted, c.chosen >= 0) << c.what;
  }
}

TEST_F(Layouts, TheMainWindowGetsATemplateOrKeepsItsWindows) {
  InstallPictures();
  WriteList("SCR_LIST.TXT", "");
  int cell = -1;
  const Answers answers({{"TfrmDlgScreenSetup",
                          [](ui::Form& form) {
                            form["bbNew"].Click();
                            Look(form);
                            EXPECT_EQ(ListText("SCR_LIST.TXT"), "SCR000=視窗1,0 SCR001=視窗2,0 ");
                            form["bbDelete"].Click();
                            form["bbDelete"].Click();
                          }},
                         {"TfrmChartSelect",
                          [](ui::Form& form) {
                            for (const int key : {ui::kDown, ui::kDown, ui::kEnter}) ui::Press(form, key);
                          }},
                         Pressing("TfrmDlgChangeName", ui::kEnter),
                         Yes(),
                         Yes()});
  const LayoutChoice choice = TfrmDlgScreenSetup::Execute(
      nullptr, "SCR000", [&](const SavedLayout& layout, const std::string&) { cell = layout.arrangement; });
  EXPECT_EQ(cell, 14);
  EXPECT_TRUE(choice.current_deleted && !choice.chosen);
}

TEST_F(Layouts, APackageBringsAllThatItsPanesDependOn) {
  const StringList package = MakePackage(PackageGroups::With);
  ChangeUser();
  const TAOfDisplayParamRec panes = Import(package);
  market.Start();

  ASSERT_EQ(panes.size(), 15u);
  const int number = panes[1].IdxNumber;
  EXPECT_EQ(number, TrDispInfo::kFirstCustom + 1);
  EXPECT_EQ(panes[1].IdxParams[0][7], number);
  EXPECT_EQ(KOVA().Params().GetParam(0, number).IdxChartTypes[7], kArrow);
  EXPECT_EQ(KOVA().Params().GetColours(number)[0], 0x123456u);
  ToCustIdx* const custom = KOVA().CustIdxs().Find(number);
  ASSERT_TRUE(custom && custom->Items().Count() == 1);
  EXPECT_EQ(custom->Name(), "我的指標");
  for (const auto& [id, name] :
       {std::pair{custom->Items()[0]->GroupId, "線群組"}, {ChartStyle::Of(kArrow).Field(4), "箭頭群組"}}) {
    ToCriGrp* const group = KOVA().Criteria().FindCriGrp(id);
    ASSERT_TRUE(group) << name;
    EXPECT_EQ(group->Name(), name);
    EXPECT_EQ(group->GetOrderedCriList(ToCri::kFormula).size(), 2u);
  }
  EXPECT_EQ(ChartStyle::Of(kArrow).Field(2), "999999");

  EXPECT_EQ(Import(package, true)[1].IdxNumber, number);
  EXPECT_EQ(KOVA().CustIdxs().IndicatorName(Import(package)[1].IdxNumber), "我的指標_1");
}

TEST_F(Layouts, LinesFollowCriteriaThatHaveOtherNumbersHere) {
  const StringList package = MakePackage(PackageGroups::With);
  ChangeUser();
  ToCriGrp& group = KOVA().Criteria().NewCriGrp();
  group.SetName("線群組");
  for (const char* record : {"000000;N;F;0;0;-1;X;公式1;[5,-1,X]", "000001;N;F;1;0;-1;X;公式0;[5,-1,X]"})
    group.AddCriFromText(record);
  const ToCustIdxItem& line = *KOVA().CustIdxs().Find(Import(package, true)[1].IdxNumber)->Items()[0];
  EXPECT_EQ(line.GroupId, group.Id());
  EXPECT_EQ(group.FindCri(GetRefCriID(line.Formula))->Name(), "公式1");
}

TEST_F(Layouts, TwoIndicatorsOfOneNameStayTwo) {
  ToParamMgr& params = KOVA().Params();
  TAOfDisplayParamRec panes;
  for (const char* formula : {"[4,-1,X]", "[5,-1,X]"}) {
    ToCustIdx& custom = *KOVA().CustIdxs().Find(params.CreateCustomIndicator(0));
    custom.SetName("同名");
    custom.Items().Add()->Formula = formula;
    panes.push_back(params.GetParam(0, custom.Number()));
  }
  const StringList package = Export(panes, PackageGroups::With, {});
  ChangeUser();
  const TAOfDisplayParamRec imported = Import(package, true);
  const ToCustIdxMgr& customs = KOVA().CustIdxs();
  EXPECT_EQ(customs.IndicatorName(imported[0].IdxNumber), "同名");
  EXPECT_EQ(customs.IndicatorName(imported[1].IdxNumber), "同名_1");
  EXPECT_EQ(customs.Find(imported[0].IdxNumber)->Items()[0]->Formula, "[4,-1,X]");
}

TEST_F(Layouts, WhatAPackageLacksTakesNothingOfTheUsers) {
  StringList package = MakePackage(PackageGroups::Without);
  ChangeUser();
  EXPECT_EQ(KOVA().CustIdxs().Find(Import(package)[1].IdxNumber)->Items()[0]->GroupId, "999999");
  EXPECT_EQ(ChartStyle::Of(kArrow).Field(4), "999999");

  const int candle_lines = KOVA().Params().GetParam(0, 0).Count();
  package.SetValue("XXX4", "");
  EXPECT_EQ(Import(package)[1].IdxNumber, 0);
  EXPECT_EQ(KOVA().Params().GetParam(0, 0).Count(), candle_lines);

  for (const auto& [key, value] : {std::pair{"XXX3", "00FF"}, {"XXX1", "3138"}, {"XXX1", ""}}) {
    StringList damaged = package;
    damaged.SetValue(key, value);
    EXPECT_FALSE(LayoutImport(damaged).Valid()) << key << value;
  }
}

TEST_F(Layouts, AreExportedAndImportedThroughTheDialog) {
  MakePackage(PackageGroups::With);
  WriteList("GT_LIST.010800", "GT007=1,分享,0\n");
  Files::Save("KOVAFILE/USER/EXPORT/匯出版面.SIN", Bytes{'x'});
  const auto clicking = [](const char* button) -> Answers::Step {
    return {"TfrmF8DisplayModeSelect", [=](ui::Form& form) { form[button].Click(); }};
  };
  const Answers answers({clicking("bbExport"),
                         {"TfrmDlgYesNoExport",
                          [](ui::Form& form) {
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }},
                         Message(),
                         clicking("bbImport"),
                         Notice("匯入版面格式不符"),
                         clicking("bbImport"),
                         Yes(),
                         Yes(),
                         Yes(),
                         No()});
  EXPECT_FALSE(TfrmF8DisplayModeSelect::Execute(nullptr, kScreen, "GT007", {}).chosen);
  const std::string asked_name = asked.name;
  EXPECT_EQ(asked_name, "匯出版面_1.SIN");
  for (const char* file : {"匯出版面.SIN", "匯出版面_1.SIN"}) {
    file_answer = market.folder.Path("KOVAFILE/USER/EXPORT/") + file;
    EXPECT_EQ(TfrmF8DisplayModeSelect::Execute(nullptr, 10801, "GT000", {}).criteria_imported, file == asked_name);
  }
  EXPECT_EQ(ListText("GT_LIST.010801"), "GT000=1,分享,1 ");
  EXPECT_EQ(Files::Size(TGxDirMgr::ParamsFilePath("GT000.010801")), 31155);
}
