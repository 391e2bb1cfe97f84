#pragma once
// A Gann fan: nine lines from one point to the right edge, opening upwards or downwards.
#include "chart/drawings/TGenericAnalPoint.h"

class TVOR_DrawGannUp : public TGenericAnalPoint {
 public:
  static constexpr std::string_view kUp = "GANNUP", kDown = "GANNDOWN";
  static bool IsLineOfFan(const std::string& line);

  TVOR_DrawGannUp(TolGraph& list, const TGenericGraphEnv& env) : TGenericAnalPoint(list, env, ui::kWhite) {}
  bool Downwards = false;

  std::string SaveToString() const override { return Line(Downwards ? kDown : kUp); }
  void LoadFromString(const std::string& line) override;

 protected:
  void Draw() override;
};
