#pragma once
// Places forms and controls on the usable screen.
#include "toolkit/Control.h"

namespace TGxSCR {

int ScreenWidth();
int ScreenHeight();  // without the room of the task bar

ui::Point AbsolutePosition(const ui::Control& control, ui::Point p);  // on the screen, of a point in the control

// At the mouse, centred on the owner (or on the screen without one), or at a place. A form stays inside the screen.
inline constexpr int kAtMouse = 999999, kCentred = static_cast<int>(0x80000001);
void PlaceControl(ui::Control& control, const ui::Control* owner, int left = kCentred, int top = kCentred);

}  // namespace TGxSCR
