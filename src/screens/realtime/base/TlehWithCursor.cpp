#include "screens/realtime/base/TlehWithCursor.h"

#include <algorithm>

int TlehWithCursor::Cursor() const { return std::max(0, Position()); }

void TlehWithCursor::KeepCursorInDay() {
  if (Position() == kNoPosition || Position() > LastPosition()) SetDisplayOption(kNewest);
}

void TlehWithCursor::PositionChanged() {
  for (int i = 0; i < Layout.GetPaneCount(); ++i) {
    if (RoleOf(i) == PaneRole::Chart) Layout.GetPane(i)->SetCrossX(Cursor());
    if (RoleOf(i) == PaneRole::ReadOut) Layout.RefreshPanes({i});
  }
}

void TlehWithCursor::DoAfterDraw(PaneEvent& event) {
  if (RoleOf(event.PaneIndex) == PaneRole::Chart) event.Pane.SetCrossX(Cursor());
}

void TlehWithCursor::DoMouseDown(PaneEvent& event) {
  Tleh0110::DoMouseDown(event);
  if (event.Mouse.button == ui::kLeftButton) FollowMouse(event);
}

void TlehWithCursor::DoMouseMove(PaneEvent& event) {
  if (event.Mouse.shift & ui::kLeftButton) FollowMouse(event);
}

void TlehWithCursor::FollowMouse(PaneEvent& event) {
  if (RoleOf(event.PaneIndex) == PaneRole::Chart)
    SetDisplayOption(RoundToInteger(event.Pane.Coord.PixelToX(event.Mouse.x)));
}
