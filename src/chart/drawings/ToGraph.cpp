#include "chart/drawings/ToGraph.h"

#include "chart/panes/ToPict.h"

ToGraph::ToGraph(TolGraph& list) : List(list), Canvas(list.Pane.canvas) {}

ToPict& ToGraph::GetPane() const { return List.Pane; }
ui::Color ToGraph::GetPaneColor() const { return GetPane().BackColor(); }
ui::Rect ToGraph::GetPaneRect() const { return GetPane().ClientRect(); }
ui::Rect ToGraph::GetRect() const { return GetPaneRect(); }
bool ToGraph::IsListVisible() const { return List.Visible(); }
bool ToGraph::CanPaint() const {
  return visible_ && IsListVisible() && GetPane().GraphsShown() && !GetPane().Freeing();
}

void ToGraph::SetSelected(bool selected) { Set(selected_, selected); }
void ToGraph::SetColor(ui::Color color) { Set(color_, color); }
void ToGraph::SetVisible(bool visible) { Set(visible_, visible); }
