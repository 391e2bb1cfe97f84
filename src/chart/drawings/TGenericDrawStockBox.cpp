#include "chart/drawings/TGenericDrawStockBox.h"

#include <cmath>

#include "chart/drawings/GraphLabels.h"
#include "chart/panes/ToPict.h"
#include "foundation/TGxU.h"
#include "foundation/text/Text.h"

namespace {
std::string PriceText(double price) { return TGxU::FloatToText(2, true, static_cast<float>(price)); }
std::string CountText(double count) { return FixedDecimals(count, 0); }
}  // namespace

double TGenericDrawStockBox::GoldLevel(int i) const {
  const auto range = GetPriceRange();
  if (!range) return 0;
  const double high = range->first, low = range->second;
  return low + gold::Ratio(i) * (high - low);
}

void TGenericDrawStockBox::Draw() {
  if (!AreCornersShown()) return;
  TGenericDrawRect::Draw();
  const ui::Rect box = GetRect();
  const auto [high, low] = *GetPriceRange();
  const Sum prices = SumOfBars(4), volumes = SumOfBars(6);
  const auto text = [&](const char* name, double price, const char* volume_name, double volume) {
    return name + PriceText(price) + (volumes.values > 0 ? volume_name + CountText(volume) : "");  // no data is no 0
  };
  const ui::Color yellow = GetDrawColor(ui::kYellow);
  GraphLabels labels(*this, GraphLabels::HeightFor(*this, 3));
  labels.Draw(text("高", high, ",總量", volumes.total), yellow, box.left, box.top, GraphLabels::After,
              GraphLabels::Before);
  labels.Draw("低" + PriceText(low), yellow, box.left, box.bottom - 1, GraphLabels::After, GraphLabels::After);
  if (prices.values == 0) return;
  const int y = PriceToY(static_cast<float>(prices.Mean()));
  SetXorPen(GetDrawColor(Color()));
  Canvas.Line(box.left, y, box.right, y);
  labels.Draw(text("均", prices.Mean(), ",均量", volumes.total / CountOfBars()), yellow, box.left, y + 1,
              GraphLabels::After, GraphLabels::After);
}

void TGenericDrawGoldLine::Draw() {
  const auto range = GetPriceRange();
  if (!range) return;
  const int right = GetPaneRect().right, high = PriceToY(range->first), low = PriceToY(range->second);
  const ui::Color yellow = GetDrawColor(ui::kYellow), grey = GetDrawColor(ui::kSilver);
  SetXorPen(yellow);
  Canvas.Line(0, high, right, high);
  Canvas.Line(0, low, right, low);
  GraphLabels labels(*this, GraphLabels::HeightFor(*this, 3));
  labels.Draw("HIGH:" + PriceText(range->first), yellow, 3, high, GraphLabels::After, GraphLabels::Before);
  labels.Draw("LOW:" + PriceText(range->second), yellow, 3, low, GraphLabels::After, GraphLabels::After);

  const TQDCoord& coord = GetPane().Coord;
  const bool log = IsLogScale();
  const double top = log ? std::exp(coord.YMax()) : coord.YMax(), bottom = log ? std::exp(coord.YMin()) : coord.YMin();
  for (const bool whole : {true, false})  // where there is no room for all texts, those of whole heights stay
    for (int i = -50; i <= 50; ++i) {
      const double level = GoldLevel(i);
      if ((i % 6 == 0) != whole || i == 0 || i == 6 || !(level > bottom && level < top)) continue;
      const int y = PriceToY(static_cast<float>(level));
      SetXorPen(yellow, whole ? ui::PenStyle::Solid : ui::PenStyle::Dot);
      Canvas.Line(0, y, right, y);
      labels.Draw(Format("x%5.3f:%8.2f", gold::Ratio(i), level), whole ? yellow : grey, 6, y, GraphLabels::After,
                  GraphLabels::After);
    }
}
