#include "chart/drawings/TGenericGraphPriceLabel.h"

#include <algorithm>

#include "chart/drawings/GraphLabels.h"
#include "foundation/TGxU.h"
#include "foundation/time/TGxPRD.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "toolkit/Items.h"

std::optional<std::pair<float, float>> TGenericGraphPriceLabel::GetValues() const {
  const auto data = Env.GetPaneData();
  const std::optional<int> bar = GetBar();
  // The bar of a week or month takes the date of its newest day, so a label may be older than its bar.
  if (!bar || *bar < std::max(0, Env.GetFirstIndex()) || !Env.GetPaneParams() ||
      (BarToDate(*bar) != Point.When() && !TGxPRD::IsWeekOrMonth(Env.GetPaneParams()->PeriodIndex)))
    return std::nullopt;
  const std::ptrdiff_t at = std::ptrdiff_t{*bar} - Env.GetFirstIndex();
  const auto value = [&](int series) {
    if (series < 0 || series >= std::ssize(data)) return kNoValue;
    const TArrayOfSingle& values = data[static_cast<std::size_t>(series)];
    return at < std::ssize(values) ? values[static_cast<std::size_t>(at)] : kNoValue;
  };
  const std::pair result(value(series_[0]), value(series_[1]));
  return HasValue(result.first) || HasValue(result.second) ? std::optional(result) : std::nullopt;
}

void TGenericGraphPriceLabel::Draw() {
  const auto values = GetValues();
  if (!values || !HasValue(Point.Price)) return;
  const auto reached = [&](float value) { return !HasValue(value) || Point.Price >= value; };
  const ui::Color color = GetDrawColor(ui::kYellow);
  const ui::Rect cross = DrawCross(color);
  const int height = ui::Scaled(20), below = cross.bottom + 4;
  const bool above = cross.top >= height &&
                     ((reached(values->first) && reached(values->second)) || below + height > GetPaneRect().bottom);
  GraphLabels(*this, height)
      .Draw(TGxU::FloatToText(2, true, Point.Price), color, cross.left + cross.Width() / 2,
            above ? cross.top - 1 : below, GraphLabels::Around, above ? GraphLabels::Before : GraphLabels::After);
}
