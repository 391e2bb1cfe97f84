#include "indicators/catalogue/TolIdxInfo.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"
#include "foundation/files/TGxlFileMgr.h"
#include "indicators/catalogue/indicator_catalogue.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

TEST(TolIdxInfo, ReadsLinesWithTheirDefaults) {
  const TolIdxInfo infos(
      Lines("20231109\n"
            "IDX_0022,超買超賣,0\n"
            "IDX_0004,原型RSI,-1,1,$200,5,1,6\n"
            "IDX_0010,一,-1,1,0x215,\"1,2,3,4,5,6\"\n"
            "IDX_0010,二\n"
            "IDX_00X1,三\n"
            "IDX_0011,\"四"));
  ASSERT_EQ(infos.Count(), 4);
  const ToIdxInfo& plain = *infos.Find(22);
  EXPECT_EQ(plain.ToLine(), "IDX_0022,超買超賣,0,0,-1,\"0.00,0.00,0.00,0.00\",-1,-1,\"\"");
  const ToIdxInfo& rsi = *infos.Find(4);
  EXPECT_EQ(rsi.NewFAT, 512);
  EXPECT_EQ(rsi.NewPar, (TArrayOfSingle{5, 0, 0, 0}));
  EXPECT_FALSE(rsi.BelowMaxParamCount(6));
  EXPECT_TRUE(rsi.AboveMinParamCount(6));
  EXPECT_EQ(infos.GetName(10), "一");
  EXPECT_EQ(infos.Find(10)->NewPar, (TArrayOfSingle{1, 2, 3, 4}));
  EXPECT_EQ(infos.GetCheckType(999), -1);
}

TEST(TolIdxInfo, ChangesGoIntoTheirLine) {
  const TestFolder folder;
  const std::string file = folder.Path("IDXINFO.TXT");
  ASSERT_TRUE(TGxlFileMgr::SaveToFile(Lines("20231109\nnote\nIDX_0022,超買超賣,0\nIDX_0023,ＯＸ圖,-1\n"), file));
  { TolIdxInfo(file).Find(22)->SetContentDefault("MAIN_GT=33,\"IDXITEM7=551,10\""); }
  StringList lines;
  ASSERT_TRUE(TGxlFileMgr::LoadStringList(lines, file));
  ASSERT_EQ(lines.Count(), 4);
  EXPECT_EQ(lines[1], "note");
  EXPECT_EQ(lines[2], "IDX_0022,超買超賣,0,0,-1,\"0.00,0.00,0.00,0.00\",-1,-1,\"MAIN_GT=33,\"\"IDXITEM7=551,10\"\"\"");
  EXPECT_THROW(TolIdxInfo(folder.Path("missing")), std::runtime_error);
}

TEST(TolIdxInfo, ItemCodes) {
  const struct {
    int code;
    bool valid;
  } cases[] = {{0x265, true},   {0x266, false},  {-1, true},       {0x5009, true},
               {0x500A, false}, {0x11065, true}, {0x1A000, false}, {806915, true}};
  for (const auto& c : cases) {
    TrDispInfo record{};
    record.ItemCount = 8;
    record.IdxItemIds[7] = c.code;
    EXPECT_EQ(TolIdxInfo::AllItemsValid(record), c.valid) << std::hex << c.code;
  }
}

TEST(indicator_catalogue, WritesTheFileThatOlderVersionsWrote) {
  const StringList lines = Lines(indicator_catalogue::IdxInfoText());
  EXPECT_EQ(lines.Count(), 4 + 177);
  for (const char* line :
       {"20231109", "IDX_0022,超買超賣,0", "IDX_0004,原型RSI,-1,1,0x200,5,1,6", "IDX_0703,主力成本線,-1",
        "IDX_0000,Ｋ線,-1,1,258,\"5.00,0.00,0.00,0.00\",1,6,\"MAIN_GT=33,MAIN_GT_VISIBLE=1,SHOWDATESCALE=1,"
        "SHOWSCALETEXT=1,\"\"IDXITEM7=258,5\"\",\"\"IDXITEM8=258,10\"\",\"\"IDXITEM9=258,20\"\",\"\"IDXITEM10=258,"
        "60\"\","
        "\"\"IDXITEM11=258,120\"\",\"\"IDXITEM12=258,240\"\"\"",
        "IDX_0006,ＫＤＪ,-1,0,-1,\"0.00,0.00,0.00,0.00\",-1,-1,\"\"\"ALERTLINE0=15,1,16776960,2\"\","
        "\"\"ALERTLINE1=50,1,65280,2\"\",\"\"ALERTLINE2=85,1,255,2\"\",ALERTLINEVISIBLE=1,\"\"IDXITEM7=524,9,3,3\"\","
        "\"\"IDXITEM8=525,9,3,3\"\",\"\"IDXITEM9=526,9,3,3\"\",\"\"IDXITEM10=527,9\"\"\"",
        "IDX_0109,外資買超,-1,0,-1,\"0.00,0.00,0.00,0.00\",-1,-1,\"IDXITEM7=4102,IDXITEM8=4105,IDXITEM9=4112,"
        "CHARTTYPE7=18,DONTDRAW=8,WITHSELFSCALE=9\""})
    EXPECT_GE(lines.IndexOf(line), 0) << line;
  EXPECT_EQ(indicator_catalogue::IdxInfoLine(703),
            "IDX_0703,主力成本線,-1,0,-1,\"0.00,0.00,0.00,0.00\",-1,-1,\"MAIN_GT=100,MAIN_GT_VISIBLE=1,IDXITEM7=806915,"
            "IDXITEM8=32782,IDXITEM9=32783,DONTDRAW=7\"");
}
