#include "screens/realtime/base/index_spot.h"

#include <algorithm>
#include <cmath>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_marks.h"
#include "chart/renderers/draw_text.h"
#include "foundation/Guard.h"
#include "screens/base/cells/cell_text.h"
#include "screens/realtime/base/minute_chart.h"

namespace {

constexpr ui::Color kVolumeColor = kLightBlue;

float ChangeRatio(float price, float reference) {
  return std::fabs(reference) <= 1e-6f ? 0 : (price - reference) / reference;
}

void DrawPrices(ToPict& pane, const IndexSpot& spot) {
  float reference = spot.reference, second_reference = spot.second_reference;
  ChangeRange seen;
  const TArrayOfSingle main = ChangeRatioSeries(spot.main, reference, seen);
  const TArrayOfSingle highs = ChangeRatioSeries(spot.highs, reference, seen);
  const TArrayOfSingle lows = ChangeRatioSeries(spot.lows, reference, seen);
  const TArrayOfSingle third = ChangeRatioSeries(spot.third, reference, seen);
  ChangeRange range{spot.low == 0 ? seen.lowest : ChangeRatio(spot.low, reference),
                    spot.high == 0 ? seen.highest : ChangeRatio(spot.high, reference)};
  const TArrayOfSingle second =
      HasValue(second_reference) ? ChangeRatioSeries(spot.second, second_reference, range) : TArrayOfSingle{};
  if (range.highest <= range.lowest || reference <= 0) return;

  const float margin = spot.margin * (range.highest - range.lowest);
  const float top = range.highest + margin, bottom = range.lowest - margin * (spot.volumes.empty() ? 1.0f : 4.0f);
  const auto in_prices = [&] {
    pane.Coord.SetWorldRect(spot.first, (bottom + 1) * reference, spot.last, (top + 1) * reference);
  };
  in_prices();
  DrawLevelLines(pane, spot.levels, kGridColor);
  DrawLevelLines(pane, {&reference, 1}, ui::kLime);

  pane.Coord.SetWorldRect(spot.first, bottom, spot.last, top);
  DrawSticks(pane, 2, ui::kSilver, highs, lows);
  DrawLineByMoves(pane, 2, 0, main);
  DrawPlainLine(pane, 1, ui::kLime, 0, third);
  DrawPlainLine(pane, 1, ui::kYellow, 0, second);

  in_prices();
  if (spot.turning_points && spot.highs.size() > 1 && spot.lows.size() > 1) {
    pane.SetCanvasFontHeight(2 * static_cast<float>(pane.Grid.Cols()) / 42);
    TGxDRAW::DrawHighLowLabels(pane, spot.highs, spot.lows, true, TGxDRAW::display.bold);
  }
}

}  // namespace

TArrayOfSingle ChangeRatioSeries(const TArrayOfSingle& prices, float& reference, ChangeRange& range) {
  TArrayOfSingle ratios(prices.size(), kNoValue);
  for (std::size_t i = 0; i < prices.size(); ++i) {
    if (!HasValue(prices[i]) || prices[i] == 0) continue;
    if (reference == 0) reference = prices[i];
    ratios[i] = ChangeRatio(prices[i], reference);
    range = {std::min(range.lowest, ratios[i]), std::max(range.highest, ratios[i])};
  }
  return ratios;
}

void DrawIndicesSpot(ToPict& pane, const std::string& index_id, const IndexSpot& spot) {
  if (!KOVA().Groups().FindIndexNameRec(index_id)) return;
  Guard("DrawIndicesSpot", [&] {
    pane.Coord.SetWorldRect(spot.first, 0, spot.last, 1);
    if (spot.grid) DrawMinuteGrid(pane, {});
    if (spot.main.empty()) return;
    if (!spot.volumes.empty()) {
      pane.Coord.SetWorldRect(spot.first, 0, spot.last, 3 * HighestVolume(spot.volumes));
      std::optional<PriceMoves> moves;
      if (spot.bars_by_move) moves.emplace(PriceMoves{spot.reference, spot.main});
      DrawVolumeBars(pane, spot.volumes, kVolumeColor, moves);
    }
    if (HasValue(spot.reference) && HasValue(spot.low) && HasValue(spot.high)) DrawPrices(pane, spot);
  });
}
