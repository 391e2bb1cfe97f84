#pragma once
// A whole brush in one call.
#include "toolkit/Canvas.h"

namespace TGxBRUSH {
inline void SetBrush(ui::Canvas& canvas, ui::Color color, ui::BrushStyle style = ui::BrushStyle::Solid) {
  canvas.brush = {color, style};
}
}  // namespace TGxBRUSH
