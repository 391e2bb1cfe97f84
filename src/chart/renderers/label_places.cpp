#include "chart/renderers/label_places.h"

#include <algorithm>

#include "chart/renderers/draw_text.h"

void SetDigitFont(ui::Canvas& canvas) {
  const TGxDRAW::Display& display = TGxDRAW::display;
  canvas.font.name = display.digit_font;
  canvas.font.style = display.digit_styles | (display.bold ? ui::kBold : 0);
}

ui::Rect BoxInside(const ui::Canvas& canvas, int x, int top, ui::Size size, int edge) {
  const int right = std::min(std::max(2, x - size.width / 2) + size.width, canvas.Width() - edge);
  const int bottom = std::min(std::max(edge, top) + size.height, canvas.Height() - edge);
  return {right - size.width, bottom - size.height, right, bottom};
}

ui::Rect NotCutBy(const ui::Rect& cover, const ui::Rect& box) {
  if (!Overlap(cover, box) || (cover.left <= box.left && box.right <= cover.right)) return box;
  const int dx = box.left < cover.left ? cover.left - box.right : cover.right - box.left;
  return {box.left + dx, box.top, box.right + dx, box.bottom};
}

bool TakePlace(ui::TArrayOfRect& taken, const ui::Rect& box) {
  if (std::ranges::any_of(taken, [&](const ui::Rect& other) { return Overlap(box, other); })) return false;
  taken.push_back(box);
  return true;
}

void LabelPlaces::Draw() {
  ui::TArrayOfRect taken;
  for (auto label = labels_.rbegin(); label != labels_.rend(); ++label)
    if (TakePlace(taken, label->F_rRect)) TGxDRAW::DrawTextWithRim(canvas_, *label);
}
