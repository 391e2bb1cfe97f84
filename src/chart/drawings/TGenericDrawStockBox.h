#pragma once
// A box with the prices and volumes of its bars, and the golden-section levels of its height across the pane.
#include "chart/drawings/TGenericDrawRect.h"
#include "chart/drawings/gold_section.h"

class TGenericDrawStockBox : public TGenericDrawRect {
 public:
  static constexpr std::string_view kKeyword = "STOCKBOX";
  explicit TGenericDrawStockBox(TolGraph& list, const TGenericGraphEnv& env, std::string_view keyword = kKeyword)
      : TGenericDrawRect(list, env, keyword, ui::kYellow) {}
  double CalcTotalVolume() const { return SumOfBars(6).total; }
  static double GoldRatio(int i) { return gold::Ratio(i); }
  double GoldLevel(int i) const;  // the price there; 0 without a range

 protected:
  void Draw() override;
};

class TGenericDrawGoldLine : public TGenericDrawStockBox {
 public:
  static constexpr std::string_view kKeyword = "GOLDLINE";
  TGenericDrawGoldLine(TolGraph& list, const TGenericGraphEnv& env) : TGenericDrawStockBox(list, env, kKeyword) {}

 protected:
  void Draw() override;
};
