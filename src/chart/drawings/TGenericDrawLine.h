#pragma once
// A straight line through one point, across the whole pane.
#include "chart/drawings/TGenericAnalPoint.h"

class TGenericDrawLine : public TGenericAnalPoint {
 public:
  static constexpr std::string_view kKeyword = "DRAWLINE";
  static constexpr float kUpright = 2147483648.0f;  // the slope of a line through one bar
  TGenericDrawLine(TolGraph& list, const TGenericGraphEnv& env) : TGenericAnalPoint(list, env, ui::kTeal, 1, 1) {}

  // How far it rises for each bar further back. A line through two points meets both on either scale of the prices, so
  // it has a slope for each: of the price, and of its natural logarithm.
  struct Slopes {
    float drawn;  // on the scale that it was drawn on
    float linear, log;
    Slopes(float on_both = 0) : drawn(on_both), linear(on_both), log(on_both) {}
    static Slopes Between(float price, float older_price, int bars, bool on_log_scale);
    bool operator==(const Slopes&) const = default;
  };
  float GetSlope() const { return HasValue(slopes_.drawn) ? slopes_.drawn : kUpright; }
  const Slopes& GetSlopes() const { return slopes_; }
  // Does not paint. False, and nothing changed, when there is no bar under x.
  bool MoveTo(int x, const Slopes& slopes, float price);

  bool HasPlace() const override { return Ends().has_value(); }
  std::string SaveToString() const override;
  void LoadFromString(const std::string& line) override;

 protected:
  void Draw() override;
  bool LooksLike(const TGenericAnalDG& other) const override;

 private:
  float Slope() const { return IsLogScale() ? slopes_.log : slopes_.linear; }
  double ValueAt(int bars_back) const;   // from the point, as the pane counts it
  std::optional<ui::Rect> Ends() const;  // as a line; none: it has no place
  Slopes slopes_;
};
