#include "indicators/catalogue/ToCustIdxMgr.h"

#include <gtest/gtest.h>

#include "foundation/TellUser.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "indicators/catalogue/indicator_catalogue.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

namespace {

class ToCustIdxMgrTest : public testing::Test {
 protected:
  TestFolder folder;
  std::string file = TGxDirMgr::CriteriaFilePath("CUSTIDX.TXT");
  TolIdxInfo infos{Lines(indicator_catalogue::IdxInfoText())};
};

}  // namespace

TEST_F(ToCustIdxMgrTest, IndicatorsAndTheirLinesComeBack) {
  {
    ToCustIdxMgr customs(file, &infos);
    ToCustIdx& first = *customs.NewCustomIndicator(true);
    EXPECT_EQ(first.Name(), "指標-0");
    customs.Rename(0x100000, "突破;線\r\n甲");
    for (const char* formula : {"[4,-1,X]", "[2,-1,X]", "[1048560,-1,X,3]"}) {
      ToCustIdxItem& item = *first.Items().Add();
      item.Formula = formula;
      item.GroupId = "7";
    }
    first.Items().Delete(1);
    EXPECT_EQ(first.Items().Add()->ItemNumber, 3);  // layouts may still know the deleted one
    customs.NewCustomIndicator(true);
    customs.NewCustomIndicator(true);
    customs.Delete(0x100001);
    EXPECT_TRUE(customs.SaveToFile(file));
  }
  const ToCustIdxMgr customs(file, &infos);
  ASSERT_EQ(customs.Count(), 2);
  EXPECT_EQ(customs.IndicatorName(0x100000), "突破_線__甲");
  TolCustIdxItem& items = customs.Find(0x100000)->Items();
  ASSERT_EQ(items.Count(), 3);
  EXPECT_EQ(items[0]->GroupId, "999999");  // refers to no group
  EXPECT_EQ(items[1]->GroupId, "7");
  EXPECT_EQ(items[1]->Order, 1);
  EXPECT_EQ(items.SortedKeys().Object<ToCustIdxItem>(2)->ItemNumber, 3);
}

TEST_F(ToCustIdxMgrTest, ABadLineCostsItself) {
  TGxlFileMgr::SaveToFile(Lines("VERSION=20091016_01\n\n100000;甲;1\nrubbish\n100002;乙;0\n"), file);
  TGxlFileMgr::SaveToFile(Lines("100000;0001;000000;999999;[4,-1,X]\n;;;\n100000;0000;x;5"),
                          TGxDirMgr::CriteriaFilePath("100000.IDX"));
  ToCustIdxMgr customs(file, &infos);
  EXPECT_EQ(customs.Count(), 2);
  EXPECT_EQ(customs.Find(0x100000)->Items().Count(), 1);
  EXPECT_EQ(customs.ListByOrder().Object<ToCustIdx>(0)->Name(), "乙");
  EXPECT_EQ(customs.NewCustomIndicator(false)->Number(), 0x100001);
}

TEST_F(ToCustIdxMgrTest, FilesOfAnotherVersionAreToldAndStay) {
  std::string told;
  SetTellUser([&](const std::string& text) { told = text; });
  const StringList list = Lines("VERSION=20100101_01\n100000;甲;1\n"), items = Lines("100000;0000;0;7;[4,-1,X]\n");
  const std::string items_file = TGxDirMgr::CriteriaFilePath("100000.IDX");
  TGxlFileMgr::SaveToFile(list, file);
  TGxlFileMgr::SaveToFile(items, items_file);
  {
    ToCustIdxMgr customs(file, &infos);
    EXPECT_EQ(customs.Count(), 0);
    EXPECT_EQ(customs.NewCustomIndicator(true)->Number(), 0x100001);
    EXPECT_FALSE(customs.SaveToFile(file));
  }
  EXPECT_EQ(told, "(自訂指標群組) 檔案格式錯誤: " + Files::NameOf(file));
  SetTellUser({});
  for (const auto& [path, lines] : {std::pair(file, list), std::pair(items_file, items)}) {
    StringList now;
    EXPECT_TRUE(TGxlFileMgr::FileExists(path) && TGxlFileMgr::LoadStringList(now, path));
    EXPECT_EQ(now.Text(), lines.Text());
  }

  TGxlFileMgr::SaveToFile(Lines("VERSION=2009?016_01\n100000;甲;1\n"), file);  // a damaged line, not a version
  EXPECT_EQ(ToCustIdxMgr(file, &infos).Count(), 1);
}

TEST_F(ToCustIdxMgrTest, NamesAndGroups) {
  const ToCustIdxMgr customs(file, &infos);
  EXPECT_EQ(customs.IndicatorName(6), "ＫＤＪ");
  EXPECT_EQ(customs.IndicatorName(999), "錯誤的指標編號!999");
  EXPECT_EQ(customs.GroupDisplayList(2).names, "01.分價累計量,02.壓力支撐區,03.多空值,04.平均成交價,05.最大量價");
  const std::size_t sizes[] = {43, 14, 5, 17, 18, 14, 26, 6, 12, 9, 0};
  for (int group = 0; group < 11; ++group)
    EXPECT_EQ(customs.GroupDisplayList(group).members.size(), sizes[group]) << group;
  const int groups[] = {0, 9};
  EXPECT_EQ(customs.FindInGroups(groups, 404).group, 9);
  EXPECT_EQ(customs.FindInGroups(groups, 404).position, 5);
  EXPECT_EQ(customs.FindInGroups(groups, 500).group, 0);
}
