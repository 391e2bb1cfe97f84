#include <gtest/gtest.h>

#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/drawing/DrawingTools.h"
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

TEST(LiveChart, AWindowShowsAtOnceWhatAnotherDoesToTheSameLines) {
  WholeProgram program;
  program.Start();
  program.Run(MainCommand::NewWindow);
  program.Open(kChartScreen);
  TfrmBaseChild& other = program.Child();
  program.Run(MainCommand::NewWindow);
  program.Open(kChartScreen);
  ASSERT_NE(&program.Child(), &other);
  ui::Canvas shown = other.Picture();
  const auto has_changed = [&] {
    program.Settle();
    const ui::Canvas before = std::exchange(shown, other.Picture());
    return !std::ranges::equal(before.Pixels(), shown.Pixels());
  };
  DrawingTools& tools = dynamic_cast<TfrmFunc0108&>(*program.Child().Screen()).Chart().Tools();
  tools.AddAtCursor(DrawingTools::kHorizontalLine);
  EXPECT_FALSE(has_changed());
  EXPECT_TRUE(tools.AppendNewest());
  EXPECT_TRUE(has_changed());
  tools.RemoveLastLine();
  EXPECT_TRUE(has_changed());
}
