#include "chart/drawings/GraphLabels.h"

#include <algorithm>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_text.h"
#include "chart/renderers/label_places.h"
#include "toolkit/Items.h"

namespace {

int Start(int at, int size, GraphLabels::Side side) {
  return side == GraphLabels::Before ? at - size : side == GraphLabels::After ? at : at - size / 2;
}

}  // namespace

int GraphLabels::HeightFor(const ToGraph& graph, double bars) {
  return std::clamp(RoundToInteger(graph.GetPane().Coord.GetXScale() * bars), ui::Scaled(16), ui::Scaled(22));
}

void GraphLabels::Draw(std::string_view text, ui::Color color, int x, int y, Side across, Side down) {
  ui::Canvas& canvas = graph_.Canvas;
  canvas.font = TGxDRAW::TextFont(text, height_);
  const ui::Size size = canvas.TextSize(text);
  ui::Rect box = ui::Rect::Box(Start(x, size.width, across), Start(y, size.height, down), size.width, size.height);
  const ui::Rect pane = graph_.GetPaneRect();
  if (!Overlap(box, pane)) return;
  box = ui::Rect::Box(std::max(0, std::min(box.left, pane.right - size.width)),
                      std::max(0, std::min(box.top, pane.bottom - size.height)), size.width, size.height);
  if (!TakePlace(taken_, box)) return;
  canvas.font.height = height_;  // the face may have lowered it, and does so again
  graph_.GetPane().Labels.Toggle(canvas, box, text, color, graph_.GetPaneColor());
}
