#include <gtest/gtest.h>

#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/panes/ChartPane.h"
#include "support/WholeProgram.h"

TEST(LiveChart, FollowsTheEventsOfEveryKindOfSecurity) {
  WholeProgram program;
  program.Start();
  program.Open(kChartScreen);
  auto& screen = dynamic_cast<TfrmFunc0108&>(*program.Child().Screen());
  const sample::Market& model = program.market.model;
  int second = sample::At(9, 0);
  for (const std::string& code : TArrayOfString{sample::kBlueChip, sample::kListedIndex, sample::kOtcIndex,
                                                model.Future().id, model.Option().id}) {
    screen.LoadStock(code);
    const float before = screen.Chart().Active().CursorBar()[kVolumeSlot];
    program.PlayUntil(second += 40 * 60);
    const BarInView bar = screen.Chart().Active().CursorBar();
    EXPECT_NE(bar[kVolumeSlot], before) << code;
    EXPECT_EQ(bar[kVolumeSlot], KOVA().GetValueAt({.code = kVolumeSlot, .id = code})) << code;
    EXPECT_EQ(bar[kCloseSlot], KOVA().GetValueAt({.code = kCloseSlot, .id = code})) << code;
  }
  EXPECT_EQ(program.Errors(), "");
}
