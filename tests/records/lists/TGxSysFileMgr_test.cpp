#include "records/lists/TGxSysFileMgr.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "foundation/values/TGxCRC.h"
#include "records/layouts/list_records.h"
#include "records/record_files.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

namespace {

struct SysFileMgr : testing::Test {
  TestFolder folder;
  std::vector<int> check_words;
  TGxSysFileMgr manager{[this](std::uint16_t word) { check_words.push_back(word); }};

  static TrRealStkE26File Real(const std::string& id, int kind_byte = 0) {
    TrRealStkE26File record{};
    record.StockID.set(id);
    record.KindByte = static_cast<std::uint8_t>(kind_byte);
    return record;
  }
  static void SaveRealList(int check_word, int extra = 1001) {  // 100000, 100001 ... behind three that matter
    Bytes list = HeaderWords({check_word, extra + 3}) + Real("2330") + Real("03001P", 0x24) + Real("00000");
    for (int i = 0; i < extra; ++i) list = list + Real(std::to_string(100000 + i));
    Files::Save("REALSTK.E26", list);
  }
  static void SaveNames(std::initializer_list<std::pair<const char*, const char*>> names) {
    Bytes list = HeaderWords({static_cast<int>(names.size())});
    for (const auto& [id, name] : names) {
      TrStkNameLstFile record{};
      record.StockID.set(id);
      record.StockName.set(name);
      list = list + record;
    }
    Files::Save("STKNAME.LST", list);
  }
  const TrRealStkE26File* Combined(std::string_view id) {
    return reinterpret_cast<const TrRealStkE26File*>(manager.GetSysFile(25)->FindRecord(id));
  }
};

}  // namespace

TEST_F(SysFileMgr, CombinesTheRealTimeListWithTheNames) {
  EXPECT_EQ(manager.GetSysFile(25)->Count(), 0) << "there are no lists yet";
  SaveRealList(77);
  SaveNames({{"2330", "台積電"},
             {"1015", "RU2000"},
             {"9501", "x"},
             {"9999", "x"},
             {"05001", "權 證"},
             {"71001", "y"},
             {"8888", "甲乙丙丁戊"}});
  Files::Save("OFFSTOCK.TXT", ToBig5("\r\n9999\r\n100005\r\n"));
  ASSERT_NE(manager.GetSysFile(24), nullptr);
  EXPECT_EQ(check_words.back(), 77);

  const struct {
    const char *id, *why;
    bool there;
  } cases[] = {{"2330", "listed", true},
               {"03001P", "warrants are left out", false},
               {"00000", "an index", false},
               {"1015", "a foreign index", false},
               {"9501", "a group", false},
               {"9999", "off the market", false},
               {"100005", "off the market", false},
               {"8888", "has only a name", true}};
  for (const auto& c : cases) EXPECT_EQ(Combined(c.id) != nullptr, c.there) << c.id << ' ' << c.why;

  EXPECT_EQ(Combined("05001")->KindByte, 0x24);
  EXPECT_EQ(Combined("71001")->KindByte, 0x64);
  EXPECT_EQ(Combined("8888")->KindByte, 0);
  EXPECT_EQ(Combined("05001")->LongName.str(), "權證");
  EXPECT_EQ(Combined("8888")->ShortName.str(), "甲乙丙");
  EXPECT_EQ(Combined("8888")->ClassCode.str(), "AA");

  TGxSysFileMgr another;
  EXPECT_EQ(another.GetSysFile(25)->Count(), manager.GetSysFile(25)->Count()) << "asked for before the lists behind it";

  const Bytes bytes = manager.GetSysFileBytes(25);
  EXPECT_EQ(manager.GetSysFile(25)->HeaderCheckWord(), TGxCRC::StreamCRC(std::span(bytes).subspan(4)));
}

TEST_F(SysFileMgr, WithoutNamesTheRealTimeListCounts) {
  SaveRealList(77);
  ASSERT_NE(manager.GetSysFile(24), nullptr);
  EXPECT_NE(Combined("2330"), nullptr);
  EXPECT_EQ(manager.GetSysFile(20)->Count(), 0);
  for (const char* list : {"STKNAME.LST", "FUTURE.ALL"})
    EXPECT_NE(LinesOf("EXCEPT.ERR").Text().find(list + std::string(" 不存在")), std::string::npos) << list;
}

TEST_F(SysFileMgr, ListsAreCachedUntilTheyChange) {
  SaveNames({{"2330", "台積電"}});
  const std::shared_ptr<ToIDedFile> before = manager.GetSysFile(2);
  SaveNames({{"2330", "台積電"}, {"2317", "鴻海"}});
  EXPECT_EQ(manager.GetSysFile(2), before);
  manager.MarkChanged(2);
  EXPECT_EQ(manager.GetSysFile(2)->Count(), 2);
  EXPECT_EQ(before->Count(), 1) << "whoever has the old list keeps it whole";

  const auto copy = manager.CreateSysFile(2);
  copy->SetHeaderBytes(Bytes(20));
  EXPECT_NE(copy->Buffer(), manager.GetSysFile(2)->Buffer());
  EXPECT_EQ(manager.CreateSysFile(7)->Count(), 0) << "a missing list";
  for (const int type : {-1, 0, 15, 24, 50, 100, 201}) EXPECT_EQ(manager.CreateSysFile(type), nullptr) << type;
  for (const int type : {-1, 0, 15, 50, 100, 201}) EXPECT_EQ(manager.GetSysFile(type), nullptr) << type;
}

TEST_F(SysFileMgr, AShortRealTimeListIsNotKept) {
  SaveRealList(1, 10);
  EXPECT_EQ(manager.GetSysFile(24), nullptr);
  SaveRealList(2);
  EXPECT_NE(manager.GetSysFile(24), nullptr);
  SaveRealList(3);
  EXPECT_EQ(manager.GetSysFile(24)->HeaderCheckWord(), 2);
  manager.ReleaseRealStk();
  EXPECT_EQ(manager.GetSysFile(24)->HeaderCheckWord(), 3);
}

TEST_F(SysFileMgr, IndexCodesAndRemovedSecurities) {
  const StringList codes = manager.GetNdxIdListFromNdxIdLst();
  EXPECT_GE(codes.IndexOf("00000"), 0);
  EXPECT_EQ(codes.IndexOf("0000"), -1);

  StringList off = manager.LoadOffStockList();
  EXPECT_TRUE(off.Empty());
  off.Add("2330");
  EXPECT_TRUE(manager.FreeOffStockList(off, true));
  EXPECT_EQ(manager.LoadOffStockList().Text(), "2330\r\n");
}

TEST_F(SysFileMgr, HistoryFiles) {
  EXPECT_EQ(manager.OpenDatedFile(108, "OFFDATA/23/2330"), nullptr);
  Files::Save("OFFDATA/23/2330", HeaderWords({1, 0}) + Off(10));
  EXPECT_EQ(manager.OpenDatedFile(108, "OFFDATA\\23\\2330")->Count(), 1);
  EXPECT_EQ(manager.OpenDatedFile(3, "OFFDATA/23/2330"), nullptr);
  EXPECT_EQ(manager.OpenDatedFile(112, "2330")->Count(), 1) << "a fund file is always there";
}
