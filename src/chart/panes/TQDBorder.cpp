#include "chart/panes/TQDBorder.h"

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_primitives.h"

void TQDBorder::SetBorder(ui::Color color, Style style, bool visible) {
  color_ = color;
  style_ = style;
  visible_ = visible;
}

void TQDBorder::SetColor(ui::Color color) {
  SetAndRepaint(color_, color, true, false, [this] { Paint(); });
}

void TQDBorder::Paint() {
  if (!visible_ || style_ == None) return;
  const bool vert = Pane.VertLine.Visible(), horz = Pane.HorzLine.Visible();
  Pane.VertLine.SetVisible(false);  // the cross-hair inverts what is below it, so that must not change
  Pane.HorzLine.SetVisible(false);
  Canvas.pen = {color_, TGxDRAW::GetPenWidth()};
  Canvas.brush = {Pane.BackColor(), ui::BrushStyle::Clear};
  const ui::Rect r = Pane.ClientRect();
  Canvas.Rectangle(r);
  if (style_ == Double) Canvas.Rectangle(TGxDRAW::InflateRectCopy(r, -1, -1));
  Pane.VertLine.SetVisible(vert);
  Pane.HorzLine.SetVisible(horz);
}
