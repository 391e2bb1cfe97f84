#pragma once
// A straight line through one point, across the whole pane.
#include "chart/drawings/TGenericAnalPoint.h"

class TGenericDrawLine : public TGenericAnalPoint {
 public:
  static constexpr std::string_view kKeyword = "DRAWLINE";
  static constexpr float kUpright = 2147483648.0f;  // the slope of a line through one bar
  TGenericDrawLine(TolGraph& list, const TGenericGraphEnv& env) : TGenericAnalPoint(list, env, ui::kTeal, 1, 1) {}

  // Slopes are price units for each bar further back, or units of the price's natural logarithm on a logarithmic scale.
  float GetSlope() const { return HasValue(slope_) ? slope_ : kUpright; }
  // Does not paint. False, and nothing changed, when there is no bar under x.
  bool MoveTo(int x, float slope, float price);

  std::string SaveToString() const override { return Line(kKeyword) + ',' + GraphNumber(GetSlope()); }
  void LoadFromString(const std::string& line) override;

 protected:
  void Draw() override;

 private:
  double ValueAt(int bars_back, bool log) const;  // from the point, as the pane counts it
  float slope_ = 0;
};
