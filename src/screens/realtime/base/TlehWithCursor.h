#pragma once
// The handler of a screen whose charts share one cursor. The line runs through the panes with the role Chart and
// follows the mouse there; those with the role ReadOut are painted again when it moves. A chart's paint leaves the
// world's x in positions.
#include "screens/realtime/base/TfrmFunc0110.h"

class TlehWithCursor : public Tleh0110 {
 public:
  using Tleh0110::Tleh0110;
  int Cursor() const;      // never negative
  void KeepCursorInDay();  // at a reload: one that was never set, or lies beyond the last, goes to the newest

  void PositionChanged() override;
  void DoAfterDraw(PaneEvent& event) override;
  void DoMouseDown(PaneEvent& event) override;
  void DoMouseMove(PaneEvent& event) override;
  void DoCellMouseDown(PaneEvent&) override {}
  void DoCellMouseMove(PaneEvent&) override {}

 private:
  PaneRole RoleOf(int pane) const { return static_cast<TLo0110&>(Layout).RoleOf(pane); }
  void FollowMouse(PaneEvent& event);
};
