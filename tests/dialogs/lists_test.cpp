// Watch lists, broker groups and quick codes.
#include "DialogTest.h"
#include "application/ToCustBrkMgr.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/groups/TfrmDlgAddToCustStkGrp.h"
#include "dialogs/groups/TfrmDlgGroupSetup2.h"
#include "dialogs/groups/TfrmfDlgSelfBrkDef.h"
#include "dialogs/keys/TfrmDlgFuncMapEdit.h"
#include "dialogs/layouts/layout_dialogs.h"
#include "dialogs/layouts/layout_list.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/text/Text.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "records/layouts/list_records.h"
#include "screening/ToCriGrpMgr.h"
#include "support/Lines.h"

using Lists = DialogTest;

namespace {

Answers::Step Picking(std::string code) {
  return {"TfrmStkSelect", [code](ui::Form& form) {
            ui::Type(form, code);
            ui::Press(form, ui::kEnter);
          }};
}

}  // namespace

TEST_F(Lists, ANewWatchListIsFilledNamedAndChosen) {
  const Answers answers(
      {{"TfrmDlgGroupSetup",
        [](ui::Form& form) {
          form["bbNew"].Click();
          Look(form);
          ui::Press(form, ui::kEnter);
        }},
       {"TfrmDlgGroupSetup2",
        [](ui::Form& form) {
          for (const char* button : {"btnAddOneStk", "btnAddOneStk", "btnAddBlank", "btnAddOneStk", "btnRemoveOneStk"})
            form[button].Click();
          Look(form);
          EXPECT_EQ(form["lblSelectedStkCount"].Text(), "3檔");
          form["bbOK"].Click();
        }},
       Picking(sample::kBlueChip),
       Picking(sample::kBlueChip),
       {"TfrmDlgInputNumber",
        [](ui::Form& form) {
          ui::Type(form, "觀察,待買");
          ui::Press(form, ui::kEnter);
        }},
       Picking(sample::kOtcStock),
       Picking(sample::kListedStock),
       Notice("找不到2317"),
       Yes(),
       Naming("我的")});
  const ToDlgUtil::GroupChanges changes = ToDlgUtil::GroupSetup(nullptr, "00000", "自選");
  EXPECT_EQ(changes.id, "00002");
  EXPECT_TRUE(changes.id_changed && changes.name_changed);
  EXPECT_EQ(changes.saved_ids, "00002");
  market.Start();
  EXPECT_EQ(KOVA().Groups().GetGroupName(0), "我的");
  EXPECT_EQ(KOVA().Groups().LoadGroup(0), (TArrayOfString{"2330", "觀察.待買", "5483"}));
}

// Warnings, charts and windows may go on naming what was deleted.
TEST_F(Lists, ADeletedThingsNumberIsNotGivenAgain) {
  const auto number = [](const std::string& id) { return ParseInt(id, -1); };
  const auto layouts = [] { return LayoutList::OfChart(10800); };
  const struct {
    const char* what;
    std::function<std::string()> make;
    std::function<void(const std::string& id)> drop;
  } cases[] = {
      {"a watch list",
       [] {
         const std::string id = KOVA().Groups().FreeGroupID();
         KOVA().Groups().GroupList().SetValue(id, "新");
         return id;
       },
       [](const std::string& id) {
         const Answers answers(
             {{"TfrmDlgGroupSetup", [](ui::Form& form) { form["bbDelete"].Click(), form["BitBtn1"].Click(); }}, Yes()});
         ToDlgUtil::GroupSetup(nullptr, id, "");
       }},
      {"a list of brokers", [] { return KOVA().BrokerLists().NewBrkList()->id; },
       [](const std::string& id) { KOVA().BrokerLists().DeleteList(id); }},
      {"a criteria group", [] { return KOVA().Criteria().NewCriGrp().Id(); },
       [](const std::string& id) { KOVA().Criteria().DeleteCriGrp(id); }},
      {"an indicator", [] { return std::to_string(KOVA().CustIdxs().NewCustomIndicator(true)->Number()); },
       [&](const std::string& id) { KOVA().CustIdxs().Delete(number(id)); }},
      {"a chart layout",
       [&] {
         LayoutList list = layouts();
         list.entries.push_back({list.NewNumber(), 0, "新"});
         return list.Save() ? std::to_string(list.entries.back().number) : "";
       },
       [&](const std::string& id) {
         const Answers answers(
             {{"TfrmF8DisplayModeSelect", [](ui::Form& form) { form["bbDelete"].Click(), form["bbCancel"].Click(); }},
              Yes()});
         TfrmF8DisplayModeSelect::Execute(nullptr, 10800, Format("GT%3.3d", number(id)), {});
       }}};
  std::map<std::string, std::set<std::string>> given;
  for (const auto& c : cases) given[c.what].insert(c.make());
  Files::Delete(TGxDirMgr::UserFilePath("NUMBERS.TXT"));  // they are of an older program
  for (const auto& c : cases) c.drop(*given[c.what].begin());
  for (int run = 0; run < 2; ++run, market.Start())
    for (const auto& c : cases)
      for (int i = 0; i < 2; ++i) {
        const std::string id = c.make();
        EXPECT_TRUE(given[c.what].insert(id).second) << c.what << ' ' << id;
        c.drop(id);
      }
}

TEST_F(Lists, EscLeavesTheCurrentWatchListWithWhatWasDone) {
  const auto leave_after = [](const char* button, int place) {
    return Answers::Step{"TfrmDlgGroupSetup", [=](ui::Form& form) {
                           form["lbxStkGrp"].SetValue(place);
                           form[button].Click();
                           form["lbxStkGrp"].SetValue(2);  // only marked
                           ui::Press(form, ui::kEscape);
                         }};
  };
  const Answers answers({leave_after("bbRename", 0), Naming("新名"), leave_after("bbSelectActive", 1)});
  ToDlgUtil::GroupChanges changes = ToDlgUtil::GroupSetup(nullptr, "00000", "自選");
  EXPECT_TRUE(changes.id == "00000" && changes.name == "新名" && !changes.id_changed && changes.name_changed);
  changes = ToDlgUtil::GroupSetup(nullptr, "00000", "新名");
  EXPECT_TRUE(changes.id == "00001" && changes.id_changed);
}

TEST_F(Lists, AWatchListSurvivesExportDeletionAndImport) {
  const TArrayOfString members = KOVA().Groups().LoadGroupByID("00001");
  const Answers answers({{"TfrmDlgGroupSetup",
                          [&](ui::Form& form) {
                            file_answer = market.folder.Path("CONFIG.VOR/no folder.TXT");
                            form["bbExport"].Click();
                            file_answer = market.folder.Path("out.TXT");
                            for (const char* button : {"bbExport", "bbDelete", "bbImport"}) form[button].Click();
                            form["lbxStkGrp"].SetValue(KOVA().Groups().FindGroupIndex("999999"));
                            form["bbDelete"].Click();
                            form["BitBtn1"].Click();
                          }},
                         Notice("存檔失敗: "),
                         Message(),
                         Yes(),
                         Naming("回來"),
                         Notice("無法刪除預設群組")});
  const ToDlgUtil::GroupChanges changes = ToDlgUtil::GroupSetup(nullptr, "00001", "半導體");
  EXPECT_EQ(changes.id, "");
  EXPECT_EQ(changes.deleted_ids, "00001");
  market.Start();  // retired files go at the end
  const TolStkGrpMgr& groups = KOVA().Groups();
  EXPECT_EQ(groups.GetGroupName(groups.GetCount() - 1), "回來");
  EXPECT_EQ(groups.LoadGroup(groups.GetCount() - 1), members);
}

TEST_F(Lists, MembersStayWhileTheListOfGroupsCannotBeSavedOrRead) {
  const std::string list = TGxDirMgr::GroupFilePath("GROUPLIST.TXT");
  const std::string first = KOVA().Groups().GetGroupFileName(0), second = KOVA().Groups().GetGroupFileName(1);
  file_answer = first;
  ASSERT_TRUE(Files::Delete(list) && Files::MakeFolder(list));
  market.Start();
  const Answers answers({{"TfrmDlgGroupSetup",
                          [](ui::Form& form) {
                            for (const char* button : {"bbNew", "bbImport", "bbDelete", "BitBtn1"})
                              form[button].Click();
                          }},
                         Notice("存檔失敗: "),
                         Notice("存檔失敗: "),
                         Yes(),
                         Notice("存檔失敗: "),
                         Notice("存檔失敗: ")});
  EXPECT_EQ(ToDlgUtil::GroupSetup(nullptr, "00000", "自選").deleted_ids, "");
  market.Start();
  EXPECT_EQ(LinesOf(first).Count(), 12);
  EXPECT_EQ(LinesOf(second).Count(), 6);
}

TEST_F(Lists, ANewGroupLeavesTheMembersOfOneThatTheListHasLost) {
  const std::string second = KOVA().Groups().GetGroupFileName(1);
  KOVA().Groups().GroupList().Delete(1);
  const Answers answers({{"TfrmDlgGroupSetup", [](ui::Form& form) { form["bbNew"].Click(); }},
                         Pressing("TfrmDlgGroupSetup2", ui::kEscape),
                         Naming("新的")});
  ToDlgUtil::GroupSetup(nullptr, "00000", "自選");
  EXPECT_EQ(LinesOf(second).Count(), 6);
}

TEST_F(Lists, AFailedSaveIsToldAlsoUnderAnotherNotice) {
  const Answers answers({Message()});
  {
    const ToDlgUtil::ProgressMessage outer("外");
    { const ToDlgUtil::ProgressMessage inner("內"); }
    ToDlgUtil::ReportFailedSave(nullptr, "A.TXT");
  }
  EXPECT_FALSE(ToDlgUtil::IsProgressMessageShown());
}

TEST_F(Lists, MembersAreTickedDraggedAndRemoved) {
  TfrmDlgGroupSetup2 editor(nullptr, "自選", {"標題", "A_CODE_WITHOUT_A_NAME", "2330"}, "00000");
  std::string first;
  const Answers answers(
      {{"TfrmDlgGroupSetup2", [&](ui::Form& form) {
          auto &offered = form.Get<ui::ListBox>("clbxStkID"), &members = form.Get<ui::ListBox>("lbxSelectedStk");
          first = offered.Text().substr(0, 4);
          offered.SetFocus();
          ui::Press(form, ui::kSpace);
          ui::MousePress(members, {20, ui::Scaled(70)});
          ui::MouseDrag(members, {20, 8});
          ui::MouseRelease(members, {20, 8});
          EXPECT_EQ(editor.GetMembers(), (TArrayOfString{first, "標題", "A_CODE_WITHOUT_A_NAME", "2330"}));
          ui::Press(form, ui::kDelete);
          EXPECT_FALSE(offered.Checked(0));
          form["btnAddAll"].Click();
          EXPECT_EQ(members.Items().size(), offered.Items().size() + 2);
          form["btnRemoveAll"].Click();
          ui::Press(form, ui::kEnter);
        }}});
  EXPECT_EQ(editor.ShowModal(), ui::kOk);
  EXPECT_EQ(editor.GetMembers(), (TArrayOfString{"標題", "A_CODE_WITHOUT_A_NAME"}));
}

TEST_F(Lists, TheRangeToAddStartsOnTheCurrentRows) {
  const PickLines rows{{"2330", "1. 台積電 2330"}, {"23301", "2. 台積一 23301"}, {"2317", "3. 鴻海 2317"}};
  const std::pair<TArrayOfString, TArrayOfString> cases[] = {{{}, {"2330", "23301", "2317"}},
                                                             {{"23301"}, {"23301"}},
                                                             {{"2317", "23301"}, {"23301", "2317"}},
                                                             {{"1", "2317"}, {"2317"}}};
  for (const auto& [current, ids] : cases) {
    const Answers answers({{"TfrmDlgAddToCustStkGrp", [](ui::Form& form) {
                              Look(form);
                              ui::Press(form, ui::kEnter);
                            }}});
    const auto choice = TfrmDlgAddToCustStkGrp::Execute(nullptr, rows, current);
    ASSERT_TRUE(choice);
    EXPECT_EQ(choice->ids, ids);
    EXPECT_EQ(choice->group_id, "00000");
  }
  StringList& groups = KOVA().Groups().GroupList();
  for (int i = groups.Count(); i-- > 0;)
    if (groups.Name(i) != TolStkGrpMgr::kAllStocks) groups.Delete(i);
  const Answers told({{"TfrmDlgNotice", [](ui::Form& form) { ui::Press(form, ui::kEscape); }}});
  EXPECT_FALSE(TfrmDlgAddToCustStkGrp::Execute(nullptr, rows, {}));
}

TEST_F(Lists, ABrokerGroupKeepsItsMembersUnderAnyName) {
  const std::string closed = "8Z0a";  // is not offered any more, but has its past trades
  TArrayOfString ticked;
  const Answers answers({{"TfrmfDlgSelfBrkDef",
                          [&](ui::Form& form) {
                            form["btnNew"].Click();
                            KOVA().BrokerLists().SetList("001", "", {closed});
                            ui::Control& brokers = form["clbxAllBrk"];
                            brokers.SetFocus();
                            for (const int line : {2, 0}) {
                              brokers.SetValue(line);
                              ticked.insert(ticked.begin(), Split(brokers.Text(), " ")[0]);
                              ui::Press(form, ui::kSpace);
                            }
                            form["btnRename"].Click();
                            Look(form);
                            ui::Press(form, ui::kEnter);
                          }},
                         Naming("外資, 大戶")});
  EXPECT_EQ(TfrmfDlgSelfBrkDef::Execute(nullptr), "001");
  ticked.insert(ticked.begin(), closed);
  market.Start();
  EXPECT_EQ(KOVA().BrokerLists().GetListName("001"), "外資, 大戶");
  EXPECT_EQ(KOVA().BrokerLists().GetBrokerLines("001"), ticked);
}

TEST(QuickCodeMap, CodesChangeOnlyToWhatTheTableCanHold) {
  QuickCodeMap codes{Lines("101=010100\n102=010101"), {"101=010100"}};
  for (const char* refused : {"", "102", "1=2", "1,2"})
    EXPECT_FALSE(codes.ChangeCode("101=010100", refused)) << refused;
  EXPECT_TRUE(codes.ChangeCode("101=010100", "1"));
  EXPECT_EQ(codes.LineOf(10800), "010800=010800");
  EXPECT_EQ(codes.table.CommaText(), "1=010100,102=010101,010800=010800");
  EXPECT_EQ(codes.keys, TArrayOfString{"1=010100"});
  codes.Restore("101=010100");
  EXPECT_EQ(codes.keys, TArrayOfString{"101=010100"});
}

TEST(QuickCodeMap, MenusNestByTheirNames) {
  const ShortcutMenus menus(
      Lines("* note\n甲=子,1,1|藏,2,0|#010100\n乙=#x,010200\n子=孫,3,1|#010300\n甲=丑,4,1\n拒=#1"),
      [](const std::string& menu) { return menu != "拒"; }, [](const std::string&) { return false; });
  EXPECT_EQ(menus.tree, (TArrayOfString{"甲", "\t子", "\t\t孫", "\t丑", "乙"}));
  EXPECT_EQ(menus.screens, (std::map<std::string, TArrayOfInteger>{{"甲", {10100}}, {"乙", {10200}}, {"子", {10300}}}));
}

TEST_F(Lists, TheHotKeyEditorRefusesACodeInUse) {
  Files::Save("MENU.TXT", ToBig5("收盤行情=#010100|#010101\r\n技術分析=單股,1,1|#010800\r\n"));
  QuickCodeMap codes{Lines("101=010100\n8=010800"), {}};
  TfrmDlgFuncMapEdit::TreePlace place{"技術分析", ""};
  const auto industry = std::ranges::find_if(
      KOVA().Indices(), [](const TrNdxIdLst& index) { return index.Market == 1 && index.Shortcut.length > 0; });
  ASSERT_NE(industry, KOVA().Indices().end());
  const auto code = [](const std::string& typed) -> Answers::Step {
    return {"TfrmDlgInputNumber", [=](ui::Form& form) { ui::Type(form, typed), ui::Press(form, ui::kEnter); }};
  };
  const Answers answers({{"TfrmDlgFuncMapEdit",
                          [](ui::Form& form) {
                            for (const char* button : {"bbAdd", "bbAdd", "bbEditKey", "bbEditKey", "bbEditKey"})
                              form[button].Click();
                            ui::Press(form, ui::kUp);
                            Look(form);
                            EXPECT_EQ(form["lbOption"].Items().size(), 2u);
                            ui::Press(form, ui::kEnter);
                          }},
                         code("101"),
                         Notice("快速鍵已存在！\n101"),
                         code(industry->Shortcut.str()),
                         Notice("快速鍵已存在！\n" + industry->Shortcut.str()),
                         code("9")});
  EXPECT_TRUE(TfrmDlgFuncMapEdit::Execute(nullptr, {.menu_file = "MENU.TXT"}, codes, place));
  EXPECT_EQ(codes.keys, TArrayOfString{"9=010800"});
  EXPECT_EQ(place.selected, "收盤行情");

  const Answers empty({{"TfrmDlgFuncMapEdit", [](ui::Form& form) {
                          for (const char* button : {"bbAdd", "bbEditKey", "Button1", "bbOK"}) form[button].Click();
                        }}});
  EXPECT_TRUE(TfrmDlgFuncMapEdit::Execute(nullptr, {.menu_file = "NONE.TXT"}, codes, place));
  EXPECT_NE(market.Errors().find("NONE.TXT 不存在"), std::string::npos);
}
