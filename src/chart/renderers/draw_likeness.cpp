// The samples of a likeness search: columns of levels, the newest at the right.
#include <algorithm>

#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_marks.h"
#include "chart/renderers/draw_primitives.h"
#include "foundation/TGxU.h"
#include "indicators/likeness/TGxLIKE.h"

namespace {

// Calls draw(i, x) for each column. Levels count from 1; a column without a mark has 0.
template <class Draw>
void EachColumn(ToPict& pane, const TrLikePar& like, Draw draw) {
  const auto days = static_cast<float>(like.iGridCols), levels = static_cast<float>(like.iGridRows);
  pane.Coord.SetWorldRect(-0.5f, -0.5f, days - 0.5f, levels - 0.5f);
  for (int i = 0; i < like.iGridCols; ++i) draw(static_cast<std::size_t>(i), like.iGridCols - 1 - i);
}

void Body(ToPict& pane, int x, int from, int to, bool one_color = false) {  // red up, aqua down
  const ui::Color color = one_color ? ui::kLime : TGxU::ColorOfChange(static_cast<float>(to - from));
  pane.Coord.FillRectWorld(color, 1, x - 0.4, from - 1, x + 0.4, to - 1);
}

}  // namespace

void TGxDRAW::DrawLikenessRanges(ToPict& pane, const TrLikePar& like) {
  const TArraysOfInteger lines = TGxLIKE::BuildDayIndex(like);
  if (lines.size() < 2) return;
  EachColumn(pane, like, [&](std::size_t i, int x) {
    const int value = lines[0][i], base = lines[1][i];
    if (value > 0 && base > 0) Body(pane, x, base, value);
    if (base > 0) pane.Coord.DrawLineColor(ui::kSilver, x - 0.5, base - 1, x + 0.5, base - 1);
  });
}

void TGxDRAW::DrawLikenessCandles(ToPict& pane, const TrLikePar& like) {
  const TArraysOfInteger lines = TGxLIKE::PrepareLikePar(like);
  if (lines.size() < 4) return;
  EachColumn(pane, like, [&](std::size_t i, int x) {
    const int from = lines[0][i], to = lines[1][i], high = lines[2][i], low = lines[3][i];
    pane.canvas.pen = {ui::kWhite};
    if (high > 0 && low > 0) pane.Coord.DrawLine(x, high - 1, x, low - 1);
    if (from > 0 && to > 0) Body(pane, x, from, to, like.bSameColour);
  });
}

void TGxDRAW::DrawLikenessPolylines(ToPict& pane, const TrLikePar& like) {
  const TArraysOfInteger lines = TGxLIKE::BuildDayIndex(like);
  for (std::size_t n = 0; n < lines.size(); ++n) {
    std::vector<ui::Point> points;
    EachColumn(pane, like, [&](std::size_t i, int x) {
      if (lines[n][i] > 0) points.push_back({pane.Coord.XToPixel(x), pane.Coord.YToPixel(lines[n][i] - 1)});
    });
    pane.canvas.pen = {n < std::size(kLikenessColors) ? kLikenessColors[n] : ui::kWhite};
    pane.canvas.Polyline(points);
  }
}
