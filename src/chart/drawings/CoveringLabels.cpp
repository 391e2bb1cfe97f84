#include "chart/drawings/CoveringLabels.h"

#include <algorithm>
#include <utility>

#include "chart/renderers/draw_text.h"

void CoveringLabels::Toggle(ui::Canvas& canvas, const ui::Rect& box, std::string_view text, ui::Color color,
                            ui::Color back) {
  const auto shown =
      std::ranges::find_if(shown_, [&](const Shown& s) { return s.box == box && s.text == text && s.color == color; });
  if (shown != shown_.end()) {
    canvas.Draw(box, shown->difference, ui::Mode::Xor);
    shown_.erase(shown);
    return;
  }
  const ui::Rect all = ui::Rect::Box(0, 0, box.Width(), box.Height());
  ui::Canvas label(all.right, all.bottom, back);
  label.font = canvas.font;
  TGxDRAW::DrawTextBitmap(label, all, text, color, back, 0, 0);
  label.Draw(all, canvas, box, ui::Mode::Xor);
  canvas.Draw(box, label, ui::Mode::Xor);
  shown_.push_back({box, std::string(text), color, std::move(label)});
}
