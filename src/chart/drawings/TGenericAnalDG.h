#pragma once
// The base of the user's drawings: between bars and prices on one side and pixels on the other.
#include "chart/drawings/TGenericGraphEnv.h"
#include "chart/drawings/ToGraph.h"
#include "chart/drawings/graph_point.h"
#include "chart/renderers/bar_dates.h"

class TGenericAnalDG : public ToGraph {
 public:
  static constexpr ui::Color kSelectionColor = 0xCC9900;
  TGenericAnalDG(TolGraph& list, const TGenericGraphEnv& env, ui::Color color = ui::kTeal) : ToGraph(list), Env(env) {
    color_ = color;
  }
  const TGenericGraphEnv& Env;

  bool IsLogScale() const;
  int PriceToY(float price) const;
  float YToPrice(int y) const;  // on the grid of prices; kNoValue: the pane has no scale
  int BarToX(int position) const;
  std::optional<int> DateToBar(PackedDateTime when) const;  // also outside the pane's data
  // A free place right of the newest bar counts as that bar. kNoValueBits: outside the data.
  PackedDateTime BarToDate(int position) const;
  bool IsDateShown(PackedDateTime when) const { return Bars().IsShown(when); }
  ui::Color GetDrawColor(ui::Color color) const { return Selected() ? kSelectionColor : color; }

  void Paint() final;

 protected:
  // With SetXorPen and GraphLabels, so that the same once more takes it away.
  virtual void Draw() = 0;
  // Would the two take each other away?
  virtual bool LooksLike(const TGenericAnalDG& other) const;
  void SetXorPen(ui::Color color, ui::PenStyle style = ui::PenStyle::Solid);  // dotted ones are thin
  bool IsShown(const GraphPoint& point) const { return HasValue(point.Price) && IsDateShown(point.When()); }
  BarDates Bars() const;

 private:
  bool IsCovered() const;
};
