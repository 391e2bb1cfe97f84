#pragma once
// A whole pen in one call.
#include "toolkit/Canvas.h"

namespace TGxPEN {
inline void SetPen(ui::Canvas& canvas, ui::Color color, int width, ui::PenStyle style = ui::PenStyle::Solid,
                   ui::Mode mode = ui::Mode::Copy) {
  canvas.pen = {color, width, style, mode};
}
}  // namespace TGxPEN
