#include "chart/panes/ToGraphic.h"

#include "chart/panes/ToPict.h"

ToGraphic::ToGraphic(ToPict& pane) : Pane(pane), Canvas(pane.canvas) {}

void ToGraphic::SetVisible(bool visible) { Set(visible_, visible); }
void ToGraphic::SetColor(ui::Color color) { Set(color_, color); }
ui::Rect ToGraphic::GetRect() const { return Pane.ClientRect(); }
void ToGraphic::Invalidate() { Pane.Invalidate(); }
