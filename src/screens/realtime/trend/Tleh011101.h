#pragma once
// Paints the trend screen from its data, keeps the minute cursor and answers the mouse.
#include "screens/realtime/base/Pager.h"
#include "screens/realtime/trend/Tlo011101.h"
#include "screens/realtime/trend/TrendData.h"

class Tleh011101 : public Tleh0110 {
 public:
  Tleh011101(TfrmFunc& screen, Tlo011101& layout) : Tleh0110(screen, layout), panes_(layout) {}
  TrendData Data;
  Pager TickPager{kTickListPage};  // outside the tick list it stays on the newest trades

  Cells CellsOf(TrendSection section);  // none for charts and axes
  void handler_DrawPicture(PaneEvent& event) override;
  int LastPosition() override;
  void PositionChanged() override;
  void DoMouseDown(PaneEvent& event) override;
  void DoMouseMove(PaneEvent& event) override;
  void DoClick(PaneEvent& event) override;

 private:
  void MoveCursorLine(ToPict& chart);
  void MoveCursorTo(const PaneEvent& mouse);
  bool IsOnIndustry(const PaneEvent& mouse) const;
  Tlo011101& panes_;
};
