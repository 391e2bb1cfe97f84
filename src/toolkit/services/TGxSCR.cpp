#include "toolkit/services/TGxSCR.h"

#include <algorithm>

#include "toolkit/Desktop.h"

namespace {
constexpr int kTaskBar = 42;
}

int TGxSCR::ScreenWidth() { return ui::desktop.Screen().width; }
int TGxSCR::ScreenHeight() { return ui::desktop.Screen().height - kTaskBar; }

ui::Point TGxSCR::AbsolutePosition(const ui::Control& control, ui::Point p) { return control.ToScreen(p); }

void TGxSCR::PlaceControl(ui::Control& control, const ui::Control* owner, int left, int top) {
  if (ui::desktop.Screen() == ui::Size{}) return;
  const int width = control.Bounds().Width(), height = control.Bounds().Height();
  if (left == kAtMouse) {
    const ui::Point mouse = control.ToScreen(control.MousePoint());
    left = mouse.x - 100;
    top = mouse.y - 100;
  } else if (left == kCentred || top == kCentred) {
    ui::Rect area{0, 0, ScreenWidth(), ScreenHeight()};
    if (owner) {
      const ui::Point corner = AbsolutePosition(*owner, {});
      area = ui::Rect::Box(corner.x, corner.y, owner->ClientRect().Width(), owner->ClientRect().Height());
    }
    left = area.left + (area.Width() - width) / 2;
    top = area.top + (area.Height() - height) / 2;
  }
  control.SetBounds(ui::Rect::Box(std::clamp(left, 0, std::max(0, ScreenWidth() - width)),
                                  std::clamp(top, 0, std::max(0, ScreenHeight() - height)), width, height));
}
