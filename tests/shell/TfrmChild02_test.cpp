#include "shell/editing/TfrmChild02.h"

#include <gtest/gtest.h>

#include <filesystem>

#include "application/TolStkGrpMgr.h"
#include "chart/SamplePage.h"
#include "screens/base/Screen.h"
#include "screens/tables/editing/TfrmFunc0201.h"
#include "shell/editing/Upkeep.h"
#include "support/Answers.h"
#include "support/WholeProgram.h"

namespace {

using Steps = std::deque<Answers::Step>;
const std::string kStock(sample::kBlueChip), kDayFile = "STKDATA/23/2330.A";

const Answers::Step kYes{"TfrmDlgYesNo", [](ui::Form& f) { f["BitBtn1"].Click(); }};
const Answers::Step kPickStock{"TfrmStkSelect", [](ui::Form& f) { ui::Type(f, kStock), ui::Press(f, ui::kEnter); }};

Answers::Step Telling(const char* form, const char* label, std::string part) {
  return {form, [=](ui::Form& f) {
            EXPECT_NE(f[label].Text().find(part), std::string::npos) << f[label].Text();
            ui::Press(f, ui::kEscape);
          }};
}
Answers::Step Notice(std::string part) { return Telling("TfrmDlgNotice", "lblMsg", std::move(part)); }
Answers::Step Message(std::string part) { return Telling("MessageBox", "lblText", std::move(part)); }

// Types into the first fields of the dialog and confirms it.
Answers::Step Filling(const char* form, TArrayOfString texts, const char* button) {
  return {form, [=](ui::Form& f) {
            for (int i = 0; const std::string& text : texts) f[Format("Edit%d", ++i)].SetText(text);
            SamplePage::SavePicture(f.Picture(), form);
            f[button].Click();
          }};
}
Answers::Step KeepingDays(std::string count) {
  return {"TfrmDlgSaveDayCount", [=](ui::Form& f) {
            ui::Type(f, count);
            SamplePage::SavePicture(f.Picture(), "TfrmDlgSaveDayCount");
            ui::MouseClick(f["BitBtn1"], {5, 5});
          }};
}

class EditingWindow : public testing::Test {
 protected:
  EditingWindow() {
    program.Start();
    program.Open(kEditStartScreen);
  }
  ~EditingWindow() override { EXPECT_EQ(program.Errors(), ""); }

  TfrmChild02& Child() { return dynamic_cast<TfrmChild02&>(program.Child()); }
  const RecordPage& Page() { return dynamic_cast<TfrmFunc0201&>(*Child().Screen()).Page; }
  void Choose(ui::MenuItem& menu, const std::string& name, Steps steps) {
    const Answers answers(std::move(steps));
    menu.Find(name)->Click();
    do program.Settle();
    while (Upkeep::Running());
  }
  void Menu(const std::string& name, Steps steps = {}) { Choose(Child().Menu, name, std::move(steps)); }

  // Of the blue chip in the closing quotes, as a new visit to them shows it.
  std::optional<float> CloseInTable() {
    const Answers answers({{"TfrmDlg010400", [](ui::Form& f) { f["bbOK"].Click(); }}});
    program.Open(10100);
    std::optional<float> close;
    for (const TrKovaFile& row : RowsOf(program.Child().Screen()->Result))
      if (row.Info.Code.str() == kStock) close = row.Values[0];
    program.Open(kHomeScreen);
    program.Open(kEditStartScreen);
    return close;
  }

  WholeProgram program;
};

TEST_F(EditingWindow, EachKindOfRecordsAsksForItsKeyAndEscapeLeadsBack) {
  Menu("1. 股價資料(日線)", {kPickStock});
  EXPECT_EQ(Child().GetCaptionText(), "編修資料-股價資料(日線)");
  EXPECT_EQ(Page().total, std::ssize(program.market[kStock].days));
  Menu("6. 券商資料", {kPickStock, {"TfrmBrkSelect", [](ui::Form& f) { ui::Press(f, ui::kEnter); }}});
  EXPECT_FALSE(Page().rows.empty());
  Child().Popup.Open({});
  EXPECT_FALSE(Child().Popup.Find("新增")->enabled);
  Menu("5. 分時資料(5分線)", {kPickStock, {"TfrmDlg0104E", [](ui::Form& f) { ui::Press(f, ui::kEscape); }}});
  EXPECT_EQ(Child().iActiveFuncType(), 20105);
  Menu("5. 分時資料(5分線)", {kPickStock, {"TfrmDlg0104E", [](ui::Form& f) {
                                             f["UD1"].SetValue(f["UD1"].Value() - 1);
                                             f["bbOK"].Click();
                                           }}});
  EXPECT_EQ(Page().rows.size(), 54u);
  for (const int screen : {20105, 20100, 20000}) {
    ui::Press(*program.main, ui::kEscape), program.Settle();
    EXPECT_EQ(Child().iActiveFuncType(), screen);
  }
  ui::Press(*program.main, ui::kEscape), program.Settle();
  EXPECT_FALSE(program.main->ActiveChildWindow());
}

TEST_F(EditingWindow, AnEditedPriceReachesTablesThatWereComputedBefore) {
  ASSERT_EQ(CloseInTable(), program.market[kStock].days.back().Close);
  Menu("1. 股價資料(日線)", {kPickStock});
  ui::Press(*program.main, ui::kEnd);
  Choose(Child().Popup, "修改", {{"TfrmDlgNewData020100", [](ui::Form& f) {
                                    for (int row = 0; row < 4; ++row) ui::Press(f, ui::kEnter);
                                    ui::Type(f, "579");
                                    ui::MouseClick(f["BitBtn1"], {5, 5});
                                  }}});
  EXPECT_EQ(CloseInTable(), 579);
}

TEST_F(EditingWindow, ADayThatIsStoredIsReplacedOnlyWhenTheUserAgrees) {
  Menu("1. 股價資料(日線)", {kPickStock});
  const auto close = [&] { return Page().rows.back().values[1]; };
  const float before = close();
  const std::string day = TGxUnionDate::FormatDate(program.market[kStock].days.back().Date, 0);
  for (const char* answer : {"BitBtn2", "BitBtn1"}) {
    EXPECT_EQ(close(), before);
    Choose(Child().Popup, "新增",
           {{"TfrmDlgNewData020100",
             [&](ui::Form& f) {
               ui::Type(f, day), ui::MouseClick(f["BitBtn1"], {5, 5});
             }},
            {"TfrmDlgYesNo", [=](ui::Form& f) { f[answer].Click(); }}});
  }
  EXPECT_EQ(close(), 0);
}

TEST_F(EditingWindow, DaysToKeepCutTheFilesAndAreRememberedOnlyWhenThatWorked) {
  const auto stored = [] { return Files::Size(Files::Native(kDayFile)) / sizeof(TrSTKDATA); };
  const auto before = stored();
  Menu("儲存天數", {KeepingDays("")});
  Menu("儲存天數", {KeepingDays("14"), kYes, Notice("最小15 最大10000")});
  std::filesystem::permissions(Files::Native(kDayFile), std::filesystem::perms::owner_read);
  Menu("儲存天數", {KeepingDays("40"), kYes, Notice("存檔失敗")});
  EXPECT_EQ(stored(), before);
  EXPECT_EQ(KOVA().settings.program.GetInt("STKDAY", 10000), 10000);
  Files::Delete(program.market.folder.Path("EXCEPT.ERR"));  // it names the file

  std::filesystem::permissions(Files::Native(kDayFile), std::filesystem::perms::owner_all);
  Menu("儲存天數", {KeepingDays("30"), {"TfrmDlgYesNo", [](ui::Form& f) {
                                          ui::Press(f, ui::kEnter);  // on 取消: older days go for good
                                        }}});
  EXPECT_EQ(stored(), before);
  Menu("儲存天數", {KeepingDays("30"), kYes});
  EXPECT_EQ(stored(), 30u);
  EXPECT_LE(KOVA().GetCachedSeries(0).size(), 31u);
  program.Start();
  EXPECT_EQ(Gateway::GetSaveDay().stock, 30);
}

TEST_F(EditingWindow, ACutOutlastsItsWindowAndEndsWithTheProgram) {
  const auto stored = [] { return Files::Size(kDayFile) / sizeof(TrSTKDATA); };
  const auto begin_cut = [&](const char* days) {
    const Answers answers({KeepingDays(days), kYes});
    Child().Menu.Find("儲存天數")->Click();
    ASSERT_TRUE(Upkeep::Running());
  };
  begin_cut("40");
  {
    const Answers answers({Notice("請稍候")});
    Child().Menu.Find("12. 全部資料")->Click();
  }
  program.Open(kChartScreen);
  while (Upkeep::Running()) program.Settle();
  EXPECT_EQ(stored(), 40u);
  EXPECT_EQ(KOVA().settings.program.GetInt("STKDAY"), 40);

  program.Open(kEditStartScreen);
  begin_cut("20");
  program.Start();
  EXPECT_FALSE(Upkeep::Running());
  EXPECT_TRUE(stored() == 20 || (stored() == 40 && Gateway::GetSaveDay().stock == 40)) << stored();
}

TEST_F(EditingWindow, SecuritiesAreListedDelistedAndRestored) {
  const auto name = [](const std::string& id) { return Trim(KOVA().Groups().GetStkName(id, StkName::Long)); };
  Menu("股票上市", {Filling("TfrmDlgStockMarketing", {"..\\1", "新股"}, "bbOK"), Notice("錯誤: 無代碼")});
  Menu("股票上市", {Filling("TfrmDlgStockMarketing", {kStock, "新股"}, "bbOK"), Message("代碼重複")});
  Menu("股票上市", {Filling("TfrmDlgStockMarketing", {"7777", "新股"}, "bbOK"), Message("完成")});
  EXPECT_EQ(name("7777"), "新股");

  ASSERT_TRUE(CloseInTable());
  Menu("股票下市", {Filling("TfrmDlgStockUnMarketing", {kStock + "   某公司"}, "BitBtn1"), Message("2330 完成")});
  EXPECT_FALSE(CloseInTable());
  Menu("下市公司債", {kYes});
  EXPECT_TRUE(KOVA().GetBondCodes().empty());
  Menu("下市公司債", {kYes});  // nothing left to do is no failure
  Menu("恢復預設股名檔", {kYes});
  EXPECT_TRUE(CloseInTable());
  EXPECT_FALSE(KOVA().GetBondCodes().empty());
}

TEST_F(EditingWindow, RecheckingOrdersAMixedUpFileAndLeavesSoundOnesAsTheyAre) {
  const auto content = [&](const std::string& name) {
    Bytes bytes;
    Files::Load(program.market.folder.Path(name), bytes);
    return bytes;
  };
  const TArrayOfString sound = {
      "STKDATA.WEK/23/2330.A", "STKDATA.MON/23/2330.A", "MARDATA/23/2330",    "MARDATA/00/0000",
      "BRKDATA/23/2330.8",     "FORDATA/23/2330.B",     "REALDATA/23/2330.8", kDayFile};
  std::vector<Bytes> before;
  for (const std::string& name : sound) EXPECT_FALSE(before.emplace_back(content(name)).empty()) << name;
  Bytes mixed = before.back();
  std::rotate(mixed.end() - 3 * sizeof(TrSTKDATA), mixed.end() - sizeof(TrSTKDATA), mixed.end());
  Files::Save(program.market.folder.Path(kDayFile), mixed);
  Menu("12. 全部資料", {kYes});
  for (std::size_t i = 0; i < sound.size(); ++i) EXPECT_TRUE(content(sound[i]) == before[i]) << sound[i];
}

}  // namespace
