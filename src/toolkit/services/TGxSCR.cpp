#include "toolkit/services/TGxSCR.h"

#include "toolkit/Desktop.h"

namespace {
constexpr int kTaskBar = 42;
}

int TGxSCR::ScreenWidth() { return ui::desktop.Screen().Width(); }
int TGxSCR::ScreenHeight() { return ui::desktop.Screen().Height() - kTaskBar; }

ui::Point TGxSCR::AbsolutePosition(const ui::Control& control, ui::Point p) { return control.ToScreen(p); }

void TGxSCR::PlaceControl(ui::Control& control, const ui::Control* owner, int left, int top) {
  const int width = control.Bounds().Width(), height = control.Bounds().Height();
  if (left == kAtMouse) {
    const ui::Point mouse = control.ToScreen(control.MousePoint());
    left = mouse.x - 100;
    top = mouse.y - 100;
  } else if (left == kCentred || top == kCentred) {
    ui::Rect area = ui::desktop.Screen();
    area.bottom -= kTaskBar;
    if (owner) {
      const ui::Point corner = AbsolutePosition(*owner, {});
      area = ui::Rect::Box(corner.x, corner.y, owner->ClientRect().Width(), owner->ClientRect().Height());
    }
    left = area.left + (area.Width() - width) / 2;
    top = area.top + (area.Height() - height) / 2;
  }
  control.SetBounds(ui::Rect::Box(left, top, width, height));
}
