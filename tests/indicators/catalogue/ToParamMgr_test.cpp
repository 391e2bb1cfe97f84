#include "indicators/catalogue/ToParamMgr.h"

#include <gtest/gtest.h>

#include <array>
#include <cstddef>
#include <filesystem>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/ToCustIdxMgr.h"
#include "indicators/catalogue/TolIdxInfo.h"
#include "indicators/catalogue/indicator_catalogue.h"
#include "support/Lines.h"
#include "support/TestFolder.h"

namespace {

std::string RecordFile(const char* name) { return TGxDirMgr::ParamsFilePath(name); }

class ToParamMgrTest : public testing::Test {
 protected:
  ToParamMgrTest() {
    params.IdxInfos = &infos;
    params.CustIdxs = &customs;
  }
  TestFolder folder;
  TolIdxInfo infos{Lines(indicator_catalogue::IdxInfoText())};
  ToCustIdxMgr customs{TGxDirMgr::CriteriaFilePath("CUSTIDX.TXT"), &infos};
  ToParamMgr params;
};

}  // namespace

TEST(TrDispInfo, FieldsStandWhereStoredRecordsHaveThem) {
  const struct {
    std::size_t offset, expected;
  } fields[] = {{offsetof(TrDispInfo, MainChartType), 18},  {offsetof(TrDispInfo, ItemCount), 94},
                {offsetof(TrDispInfo, IdxChartTypes), 226}, {offsetof(TrDispInfo, ScaleItems), 866},
                {offsetof(TrDispInfo, Decimals), 935},      {offsetof(TrDispInfo, ShownId), 1097},
                {offsetof(TrDispInfo, Colors), 1921},       {offsetof(TrDispInfo, LowestValue), 2073}};
  for (const auto& field : fields) EXPECT_EQ(field.offset, field.expected);
}

TEST_F(ToParamMgrTest, Defaults) {
  const struct {
    int indicator, main, count;
    std::uint32_t scale, average, hidden;
  } cases[] = {{0, GT_KLINE, 13, 0, 0x1F80, 0},
               {9, -1, 11, 0x1F80, 0x0400, 0},
               {317, -1, 7, 0x1F80, 0x0100, 0},             // has no settings
               {402, GT_PACK_KLINE, 12, 0x0080, 0, 0xF61},  // bars of its own
               {501, GT_KLINE, 12, 0x0180, 0, 0xE10},       // three parts of them; the close stays
               {600, GT_TWIN_STAR, 15, 0, 0, 0x7D80},
               {605, GT_VOLUME, 8, 0x1F80, 0, 0x80}};
  for (const auto& c : cases) {
    const TrDispInfo record = params.BuildDefaults(0, c.indicator);
    EXPECT_EQ(record.MainChartType, c.main) << c.indicator;
    EXPECT_EQ(record.ItemCount, c.count) << c.indicator;
    EXPECT_EQ(record.ScaleItems.bits, c.scale) << c.indicator;
    EXPECT_EQ(record.AverageItems.bits, c.average) << c.indicator;
    EXPECT_EQ(record.HiddenItems.bits, c.hidden) << c.indicator;
  }
  const TrDispInfo candles = params.BuildDefaults(0, 0);
  EXPECT_EQ(candles.IdxItemIds[12], 258);
  EXPECT_EQ(candles.Param(12, 0), 240);
  EXPECT_FALSE(HasValue(candles.Param(12, 1)));
  EXPECT_FLOAT_EQ(params.BuildDefaults(0, 21).Param(7, 1), 0.02F);  // the bits of a single
  const TrDispInfo macd = params.BuildDefaults(0, 7);
  for (const int line : {7, 8, 9})  // the difference, its average and their distance
    EXPECT_EQ((std::array{macd.Param(line, 0), macd.Param(line, 1), macd.Param(line, 2)}),
              (std::array{9.0f, 12.0f, 26.0f}))
        << line;
}

TEST_F(ToParamMgrTest, EveryIndicatorOfThePickerShowsSomething) {
  for (int group = 0; group < 10; ++group)
    for (const int indicator : customs.GroupDisplayList(group).members) {
      const TrDispInfo record = params.BuildDefaults(0, indicator);
      int drawn = record.MainVisible && record.MainChartType != GT_DUAL_BAR_SIGNED;  // which has no drawing of its own
      for (int i = TrDispInfo::kBaseItems; i < record.Count(); ++i) {
        EXPECT_TRUE(record.IdxItemIds[i] > 0 || (indicator == 1 && i == 7)) << indicator << " item " << i;
        drawn += !record.HiddenItems.Has(i);
      }
      EXPECT_GT(drawn, 0) << indicator;
      EXPECT_TRUE(TolIdxInfo::AllItemsValid(record)) << indicator;  // else the user's changes would be lost
      EXPECT_GE(ToParamMgr::ItemCellCount(record), 0) << indicator;
      EXPECT_FALSE(infos.GetName(indicator).empty()) << indicator;
    }
}

TEST_F(ToParamMgrTest, SettingsText) {
  infos.Find(22)->SetContentDefault(
      "MAIN_GT=33,main_gt_visible=1,SHOWDATESCALE=0,\"ALERTLINE2=85,1,255,2\",\"IDXITEM7=258,5\",\"IDXITEM9=0x20B,0.5,"
      "3\","
      "\"DONTDRAW=7,8,99,x\",WITHSELFSCALE=,CHARTTYPE9=twelve");
  const TrDispInfo record = params.BuildDefaults(0, 22);
  EXPECT_EQ(record.MainChartType, 33);
  EXPECT_TRUE(record.MainVisible);
  EXPECT_FALSE(record.ShowDateScale);
  EXPECT_EQ(record.AlertLineCount, 1);
  EXPECT_EQ(record.AlertLines[2].Value, 85);
  EXPECT_EQ(record.AlertLines[1].Color, 0xFF00U);
  EXPECT_EQ(record.ItemCount, 9);  // as many as are named
  EXPECT_EQ(record.IdxItemIds[9], 523);
  EXPECT_EQ(record.IdxParams[0][9], 0x3F000000);
  EXPECT_EQ(record.IdxParams[1][9], 3);
  EXPECT_EQ(record.HiddenItems.bits, 0x180U);
  EXPECT_EQ(record.IdxChartTypes[9], 0);
}

TEST_F(ToParamMgrTest, TheUsersRecordStandsAboveTheMainOne) {
  TrDispInfo record = params.GetParam(3, 9);
  EXPECT_EQ(Files::Size(RecordFile("IXPA_M03.003")), 2077);
  record.IdxParams[0][7] = 30;
  for (int i = 0; i < 2; ++i) EXPECT_TRUE(params.SaveUserParam(3, 9, record));
  EXPECT_EQ(Files::Size(RecordFile("IXPA_U03.003")), 2077);  // in its place
  EXPECT_EQ(params.GetParam(3, 9).Param(7, 0), 30);
  EXPECT_EQ(params.LoadMainParam(3, 9).Param(7, 0), 14);
  EXPECT_EQ(params.GetParam(0, 9).Param(7, 0), 14);
  record.IdxItemIds[7] = 0x266;
  EXPECT_FALSE(params.SaveUserParam(3, 9, record));
  EXPECT_THROW(params.GetParam(14, 9), std::out_of_range);
}

TEST_F(ToParamMgrTest, DamagedRecordFiles) {
  TrDispInfo record = params.GetParam(0, 9);
  record.ItemCount = 1000000;
  record.SecuId.length = 255;
  record.AlertLines[0].Width = 2000000000;  // a chart would draw as many lines
  record.Decimals[7] = -5;
  record.IdxParams[0][4] = 900;  // where the bar's close stands among the items
  Bytes bytes(reinterpret_cast<std::uint8_t*>(&record), reinterpret_cast<std::uint8_t*>(&record + 1));
  bytes.resize(bytes.size() + 100);  // an interrupted write
  ASSERT_TRUE(Files::Save(RecordFile("IXPA_U00.003"), bytes));
  EXPECT_EQ(params.GetParam(0, 9).ItemCount, 32);
  const TrDispInfo read = params.GetParam(0, 9);
  EXPECT_EQ(read.SecuId.length, 16);
  EXPECT_EQ(read.AlertLines[0].Width, 100);
  EXPECT_EQ(read.Decimals[7], 2);
  EXPECT_EQ(read.IdxParams[0][4], 4);
  EXPECT_TRUE(params.SaveUserParam(0, 6, params.GetParam(0, 6)));  // behind the last whole record
  EXPECT_EQ(ToParamMgr::ReadAllRecords(RecordFile("IXPA_U00.003")).size(), 2U);
  EXPECT_EQ(params.GetParam(0, 6).IdxNumber, 6);
}

TEST_F(ToParamMgrTest, CustomIndicators) {
  const int number = params.CreateCustomIndicator(5);
  ASSERT_EQ(number, 0x100000);
  EXPECT_TRUE(Files::Exists(TGxDirMgr::CriteriaFilePath("CUSTIDX.TXT")));
  for (int i = 0; i < 30; ++i) customs.Find(number)->Items().Add()->Formula = "[4,-1,X]";
  const TrDispInfo record = params.GetParam(5, number);
  EXPECT_EQ(record.PeriodIndex, 5);
  EXPECT_EQ(record.ItemCount, 32);
  EXPECT_EQ(record.IdxItemIds[31], TrDispInfo::kCustomCode);
  EXPECT_EQ(record.IdxChartTypes[0], 0);  // the row behind the items
  EXPECT_EQ(record.IdxParams[1][8], 1);
  EXPECT_EQ(record.Colors[0], 0x00FFFFU);
  params.DeleteUserParam(number);
  EXPECT_FALSE(Files::Exists(RecordFile("IXPA_U00.003")));
}

TEST_F(ToParamMgrTest, ALayoutGivesNoCustomLineTheLookOfAnother) {
  const int number = params.CreateCustomIndicator(0);
  TolCustIdxItem& lines = customs.Find(number)->Items();
  for (const char* formula : {"[1,-1,X]", "[2,-1,X]", "[3,-1,X]"}) lines.Add()->Formula = formula;
  TrDispInfo layout = params.GetParam(0, number);
  for (int line = 0; line < 3; ++line) {
    layout.IdxChartTypes[7 + line] = GT_BAR + line;
    layout.Decimals[7 + line] = line;
  }
  layout.ScaleItems.Remove(8);
  layout.OwnScaleItems.Add(8);
  layout.AlertLinesVisible = true;

  // Meanwhile, in another layout: one deleted, one made, the other two exchanged.
  lines.Delete(0);
  lines.Add()->Formula = "[4,-1,X]";
  std::swap(lines[0]->Order, lines[1]->Order);
  TrDispInfo edited = params.GetParam(0, number);
  edited.IdxChartTypes[9] = GT_ARROW;
  params.SaveUserParam(0, number, edited);

  params.SyncCustomItems(layout);
  const struct {
    const char* what;
    int line, type, decimals;
    bool own_scale;
  } cases[] = {{"the last one", 2, GT_BAR + 2, 2, false},
               {"that before it", 1, GT_BAR + 1, 1, true},
               {"the new one", 3, GT_ARROW, 2, false}};
  for (int item = 7; const auto& c : cases) {
    EXPECT_EQ(layout.IdxParams[1][item], c.line) << c.what;
    EXPECT_EQ(layout.IdxChartTypes[item], c.type) << c.what;
    EXPECT_EQ(layout.Decimals[item], c.decimals) << c.what;
    EXPECT_EQ(layout.OwnScaleItems.Has(item), c.own_scale) << c.what;
    EXPECT_EQ(layout.ScaleItems.Has(item++), !c.own_scale) << c.what;
  }
  EXPECT_EQ(layout.ItemCount, 10);
  EXPECT_TRUE(layout.AlertLinesVisible);
}

TEST_F(ToParamMgrTest, Colours) {
  EXPECT_EQ(params.GetColourText(6), "$FFFF|$FF00|$FF|$FFFF00|$FF00FF|$FFFFFF");
  params.SaveUserColours(6, "$1|2|x|$4|$5|$6|$7|$8");
  EXPECT_EQ(params.GetColours(6), (ToParamMgr::Colours{1, 2, 0, 4, 5, 6}));
  EXPECT_EQ(params.GetMainColourText(6), "$FFFF|$FF00|$FF|$FFFF00|$FF00FF|$FFFFFF");
  EXPECT_EQ(ToParamMgr::ColoursToText({0xFF, 0, 0xABC, 1, 2, 3}), "$FF|$0|$ABC|$1|$2|$3");

  EXPECT_EQ(GetColorSet(GT_VOLUME), "1");
  EXPECT_FALSE(Files::Exists(RecordFile("CHART_M.003")));  // nothing to keep for a type without a style
  EXPECT_EQ(GetColorSet(18), "$0000FF,$FFFF00,$00FF00,0,40,0,1");
  EXPECT_TRUE(Files::Exists(RecordFile("CHART_M.003")));
  params.SaveChartColours(18, "$1,$2,$3,0,10,0,1");
  EXPECT_EQ(GetColorSet(18), "$1,$2,$3,0,10,0,1");

  // Charts ask with every line that they paint: a file that cannot be written is tried once.
  std::filesystem::permissions(RecordFile("CHART_M.003"), std::filesystem::perms::owner_read);
  EXPECT_EQ(GetColorSet(11), "40,0");
  const auto errors = Files::Size(folder.Path("EXCEPT.ERR"));
  EXPECT_GT(errors, 0);
  EXPECT_EQ(GetColorSet(11), "40,0");
  EXPECT_EQ(Files::Size(folder.Path("EXCEPT.ERR")), errors);
}

TEST_F(ToParamMgrTest, Layouts) {
  const struct {
    int layout;
    const char* file;
    std::size_t panes;
    int last;
  } cases[] = {{1, "A.DEF", 2, 1},
               {17, "B.DEF", 15, 7},
               {20, "C.DEF", 0, 0},
               {1, "MOD_BRK.DEF", 5, 115},
               {1, "MOD_SBRK.DEF", 5, 119}};
  for (const auto& c : cases) {
    ASSERT_TRUE(params.GetLayoutParams(c.layout, RecordFile(c.file)));
    const TAOfDisplayParamRec records = ToParamMgr::ReadAllRecords(RecordFile(c.file));
    ASSERT_EQ(records.size(), 15U);
    for (std::size_t i = 0; i < records.size(); ++i)
      EXPECT_EQ(records[i].SecuName.str(), i < c.panes ? "加權" : "") << c.file << i;
    EXPECT_EQ(records[c.panes ? c.panes - 1 : 0].IdxNumber, c.last);
  }
}

TEST_F(ToParamMgrTest, AZeroedRecordCostsOnlyItself) {
  const TrDispInfo records[] = {{}, params.BuildDefaults(0, 0)};
  const std::string file = RecordFile("ZEROED");
  Files::Save(file, {reinterpret_cast<const std::uint8_t*>(records), sizeof records});
  TrDispInfo found{};
  ASSERT_TRUE(params.FindRecord(file, 0, found));
  EXPECT_EQ(found.MainChartType, GT_KLINE);
}
