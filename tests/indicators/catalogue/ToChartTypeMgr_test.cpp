#include "indicators/catalogue/ToChartTypeMgr.h"

#include <gtest/gtest.h>

#include "foundation/TGxU.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/Text.h"
#include "support/TestFolder.h"

TEST(ToChartTypeMgr, TypesInTheOrderOfTheirNames) {
  EXPECT_EQ(Split(kChartTypeNames, ",").size(), 44U);
  EXPECT_EQ(Split(kMainChartNames, ",").size(), 44U);
  EXPECT_EQ(Split(kFixedChartNames, ",").size(), 9U);
  for (int place = 0; place < 97; ++place) EXPECT_EQ(TGxU::StyleOrderIndex(ChartTypeAt(place)), place);
  EXPECT_EQ(ChartTypeAt(97), -1);
}

TEST(ToChartTypeMgr, NamesOfTheUser) {
  const TestFolder folder;
  const ToChartTypeMgr types;
  EXPECT_EQ(types.LoadChartTypeNames(), kChartTypeNames);
  StringList names;
  for (const char* name : {"我的線", "a,b", ""}) names.Add(name);
  ASSERT_TRUE(types.SaveChartTypeNames(names));
  const std::vector<std::string> shown = Split(types.LoadChartTypeNames(), ",");
  ASSERT_EQ(shown.size(), 44U);
  EXPECT_EQ(shown[0], "我的線");
  EXPECT_EQ(shown[1], "紅色折線加粗");  // a comma would shift the names behind it
  EXPECT_EQ(shown[2], "");
  EXPECT_EQ(shown[3], "藍色折線加粗");
  EXPECT_FALSE(types.SaveMainChartNames({}));
  EXPECT_FALSE(TGxlFileMgr::FileExists(TGxDirMgr::ParamsFilePath("MAINCHT.NAM")));
}

TEST(ToChartTypeMgr, BuiltInStyles) {
  const struct {
    int type;
    const char* style;
  } cases[] = {
      {0, "1"},
      {2, "$00FFFF,$00FFFF,$00FFFF,2"},
      {7, "$0000FF,$FFFF00,$00FF00,1"},
      {8, "$0000FF,$FFFF00,$00FF00,2"},
      {11, "40,0"},
      {17, "$FF00FF,$FF00FF,$FF00FF,0,40,0,0"},
      {19, "$0000FF,$FFFF00,$00FF00,0,40,1,1"},
      {22, "1,0"},
      {33, "$0000FF,$FFFF00,$00FF00,$FFFFFF,0,0"},
      {44, "$C0C0C0,$00FF00,999999,\"[2,-1,X]\",999999,\"[3,-1,X]\",999999,\"[4,-1,X]\""},
      {66, "$00FFFF,$00FF00,$0000FF,$FFFF00,999999,\"[69657,-1,X]\",999999,\"[69658,-1,X]\""},
      {76,
       "$00FFFF,$00FF00,$0000FF,$FFFF00,999999,\"[258,-1,X,[978961,-1,X,3]]\",999999,\"[258,-1,X,[978961,-1,X,6]]\""},
      {95, "$FF00FF,$00FFFF,999999,\"[3,-1,X]\",999999,\"[2,-1,X]\""},
      {77, ""},
      {100, ""},
      {-1, ""}};
  for (const auto& c : cases) EXPECT_EQ(BuiltInChartStyle(c.type), c.style) << c.type;
}
