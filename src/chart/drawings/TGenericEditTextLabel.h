#pragma once
// A note of the user at a bar.
#include "chart/drawings/TGenericAnalPoint.h"

class TGenericEditTextLabel : public TGenericAnalPoint {
 public:
  static constexpr std::string_view kKeyword = "EDITTEXTLABEL";
  TGenericEditTextLabel(TolGraph& list, const TGenericGraphEnv& env)
      : TGenericAnalPoint(list, env, ui::kWhite, 3, 0.25f) {}
  int Position = 0;  // -1 below the bar, 1 above it, 0 hidden
  std::string Text;

  // Date and text; where it stands follows from the bar each time, and a line may tell it behind them: the price, and
  // the position, -1 also as the byte 255.
  std::string SaveToString() const override;
  void LoadFromString(const std::string& line) override;

 protected:
  virtual std::string ExpandText(const std::string& text) const { return text; }  // fills in place-holders
  void Draw() override;
};
