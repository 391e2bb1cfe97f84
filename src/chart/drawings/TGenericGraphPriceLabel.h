#pragma once
// A price written at a bar, above it when the price lies above the bar.
#include <utility>

#include "chart/drawings/TGenericAnalPoint.h"

class TGenericGraphPriceLabel : public TGenericAnalPoint {
 public:
  static constexpr std::string_view kKeyword = "PRICELABEL";
  // The numbers of the two series between which a bar lies: most often its high and low.
  TGenericGraphPriceLabel(TolGraph& list, const TGenericGraphEnv& env, int series_a, int series_b)
      : TGenericAnalPoint(list, env, ui::kYellow, 3, 0.25f), series_{series_a, series_b} {}

  std::optional<std::pair<float, float>> GetValues() const;  // at its bar; one of them may be missing
  std::string SaveToString() const override { return Line(kKeyword); }
  void LoadFromString(const std::string& line) override { Point = GraphLine(line).Point(1); }

 protected:
  void Draw() override;

 private:
  int series_[2];
};
