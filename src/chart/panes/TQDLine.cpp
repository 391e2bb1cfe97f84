#include "chart/panes/TQDLine.h"

#include <utility>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_primitives.h"

TQDLine::TQDLine(ToPict& pane) : ToGraphic(pane) { Init(ui::kFuchsia, false, 0); }

void TQDLine::Init(ui::Color color, bool visible, int position) {
  color_ = color;
  visible_ = visible;
  position_ = position;
}
void TQDLine::SetPosition(int position) {
  SetAndRepaint(position_, position, true, true, [this] { Paint(); });
}
void TQDLine::SetVisible(bool visible) {
  SetAndRepaint(visible_, visible, true, true, [this] { Paint(); });
}
void TQDLine::SetColor(ui::Color color) {
  SetAndRepaint(color_, color, true, true, [this] { Paint(); });
}

void TQDLine::Paint() {
  if (!visible_) return;
  const ui::Pen before =
      std::exchange(Canvas.pen, {color_, TGxDRAW::GetPenWidth(), ui::PenStyle::Solid, ui::Mode::Xor});
  Draw();
  Canvas.pen = before;  // nobody else expects an inverting pen
  if (OnPainted) OnPainted(*this);
}

void TQDHorzLine::Draw() {
  const ui::Rect r = Pane.Grid.GetRect();
  Canvas.Line(r.left, Position(), r.right, Position());
}
void TQDVertLine::Draw() {
  const ui::Rect r = Pane.Grid.GetRect();
  Canvas.Line(Position(), r.top, Position(), r.bottom);
}
