#include "chart/drawings/GraphLabels.h"

#include <algorithm>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_text.h"
#include "chart/renderers/label_places.h"
#include "foundation/text/Text.h"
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
  std::string shown(text);
  ui::Size size;
  for (int columns = Columns(text);; shown = CutColumns(text, --columns) + "…") {
    canvas.font = TGxDRAW::TextFont(shown, height_);
    size = canvas.TextSize(shown);
    if (size.width <= room_.Width() || columns == 0) break;
  }
  ui::Rect box = ui::Rect::Box(Start(x, size.width, across), Start(y, size.height, down), size.width, size.height);
  if (!Overlap(box, graph_.GetPaneRect())) return;
  box = ui::Rect::Box(std::max(0, std::min(box.left, room_.right - size.width)),
                      std::max(0, std::min(box.top, room_.bottom - size.height)), size.width, size.height);
  if (!TakePlace(taken_, box)) return;
  canvas.font.height = height_;  // the face may have lowered it, and does so again
  graph_.GetPane().Labels.Toggle(canvas, box, shown, color, graph_.GetPaneColor());
}
