#include "chart/ToGraphic.h"

#include "chart/ToPict.h"

ToGraphic::ToGraphic(ToPict& pane) : Pane(pane), Canvas(pane.canvas) {}

void ToGraphic::SetVisible(bool visible) {
  SetAndRepaint(visible_, visible, true, false, [this] { Invalidate(); });
}
void ToGraphic::SetColor(ui::Color color) {
  SetAndRepaint(color_, color, true, false, [this] { Invalidate(); });
}
ui::Rect ToGraphic::GetRect() const { return Pane.ClientRect(); }
void ToGraphic::Invalidate() { Pane.Invalidate(); }
