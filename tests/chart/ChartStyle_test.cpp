#include "chart/ChartStyle.h"

#include <gtest/gtest.h>

#include "chart/pane_arrangements.h"
#include "chart/renderers/draw_primitives.h"
#include "indicators/catalogue/ToChartTypeMgr.h"

TEST(ChartStyle, FormulasKeepTheirCommasAndTypedTextsShiftNothing) {
  ChartStyle style(BuiltInChartStyle(GT_DUAL_BAND + 1) + ",unknown");
  EXPECT_EQ(style.Color(2), ui::kRed);
  EXPECT_EQ(style.FormulaAt(6).text, "[258,-1,X,[978961,-1,X,6]]");
  style.SetColor(0, ui::kNavy);
  style.SetField(1, "[1,\"000");
  style.SetFormula(4, {"000007", "[4,-1,X][978947,-1,X,+][1,-1,X]"});

  const ChartStyle again(style.Text());
  EXPECT_EQ(again.Fields(), style.Fields());
  EXPECT_EQ(again.Color(0), ui::kNavy);
  EXPECT_EQ(again.Number(1), 1000);
  EXPECT_EQ(again.Pixels(1), 100);
  EXPECT_EQ(again.Field(8), "unknown");
  EXPECT_EQ(again.Pixels(9, 3), 3);
  EXPECT_EQ(again.FormulaAt(20).group_id, "999999");
}

TEST(PaneArrangements, PanesAndScalesFillTheWindow) {
  for (int arrangement = 0; arrangement < kArrangementCount; ++arrangement) {
    const TarDIMRC table = ArrangementTable(arrangement);
    EXPECT_EQ(std::ssize(table), 2 + 3 * TGxDRAW::GetModePaneCount(arrangement)) << arrangement;
    float area = 0;
    for (const TrDIMRC& element : table) area += element.Width * element.Height;
    EXPECT_NEAR(area, kArrangementColumns * kArrangementRows, 0.01) << arrangement;
  }
  EXPECT_EQ(ArrangementTable(5)[3].Left, 35);
  const TrDIMRC sixth = ArrangementTable(17)[2 + 3 * 6];
  EXPECT_FLOAT_EQ(sixth.Left, 26.666666f);
  EXPECT_FLOAT_EQ(sixth.Top, 22.333334f);
  EXPECT_TRUE(ArrangementTable(18).empty());
}
