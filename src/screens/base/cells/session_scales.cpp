#include "screens/base/cells/session_scales.h"

#include <algorithm>
#include <cmath>

#include "application/ToKOVA.h"
#include "chart/panes/ToPict.h"
#include "screens/base/cells/cell_text.h"

void DrawValueScale(ToPict& pane, TArrayOfSingle buying, TArrayOfSingle selling, PairedScale scale) {
  constexpr ui::Color kSelling = kAzure;
  if (!HasValue(scale.min) || !HasValue(scale.max)) return;
  selling.resize(buying.size(), kNoValue);
  const bool net = KOVA().settings.IsTelexAccount();
  if (net) scale.max = std::max(std::fabs(scale.min), scale.max), scale.min = -scale.max;
  if (buying.empty() || scale.max <= scale.min) return;
  pane.Coord.SetWorldRect(scale.left, scale.min, scale.right, scale.max);
  const WorldMap map = pane.Coord.Map();
  const int width = map.XScale() >= 2 ? 2 : 1, zero = map.YToPixel(0);
  for (std::size_t i = 0; i < buying.size(); ++i) {
    const int x = map.XToPixel(static_cast<double>(i + 1));
    const auto bar = [&](float value, ui::Color color) {
      const int y = map.YToPixel(value);
      pane.canvas.brush = {color};
      pane.canvas.FillRect({x, std::min(y, zero), x + width, std::max(y, zero)});
    };
    const float buy = HasValue(buying[i]) ? buying[i] : 0, sell = HasValue(selling[i]) ? selling[i] : 0;
    if (net)
      bar(buy - sell, sell > buy ? ui::kLime : ui::kRed);
    else if (sell > buy)
      bar(sell, kSelling), bar(buy, ui::kRed);
    else
      bar(buy, ui::kRed), bar(sell, kSelling);
  }
}

bool IsTodayDataDay() { return TGxUnionDate::Today() == KOVA().LastDataDate(); }
