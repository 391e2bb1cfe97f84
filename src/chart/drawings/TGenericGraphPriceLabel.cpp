#include "chart/drawings/TGenericGraphPriceLabel.h"

#include "foundation/TGxU.h"

std::optional<std::pair<float, float>> TGenericGraphPriceLabel::GetValues() const {
  const auto data = Env.GetPaneData();
  const std::optional<int> bar = Bars().Find(Point.When());
  if (!bar || BarToDate(*bar) != Point.When()) return std::nullopt;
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
  if (!values || !Env.GetPaneParams() || !IsShown()) return;
  const auto reached = [&](float value) { return !HasValue(value) || Point.Price >= value; };
  const ui::Color color = GetDrawColor(ui::kYellow);
  DrawAtBar(TGxU::FloatToText(2, true, Point.Price), color, color, reached(values->first) && reached(values->second));
}
