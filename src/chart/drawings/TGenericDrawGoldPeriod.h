#pragma once
// How far and how high a move may go from one bar on, by golden-section numbers of bars: as ellipses around the bar, or
// as lines across the pane.
#include "chart/drawings/TGenericAnalPoint.h"

class TGenericDrawGoldPeriod : public TGenericAnalPoint {
 public:
  static constexpr std::string_view kKeyword = "PERIOD";
  using TGenericAnalPoint::TGenericAnalPoint;

  // Does not paint. False, and nothing changed, outside the data.
  bool SetPeriod(ui::Color color, int style, int position, float price, float handle);
  std::optional<ui::Rect> GetLineRect(int i) const;  // what lies within the i-th period; none: no price, no bar

  std::string SaveToString() const override { return Line(kKeyword); }
  void LoadFromString(const std::string& line) override;

 protected:
  void Draw() override;
};

class TGenericDrawGoldPeriod2 : public TGenericDrawGoldPeriod {
 public:
  static constexpr std::string_view kKeyword = "PERIOD2";
  using TGenericDrawGoldPeriod::TGenericDrawGoldPeriod;
  std::string SaveToString() const override { return Line(kKeyword); }

 protected:
  void Draw() override;
};
