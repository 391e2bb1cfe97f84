#pragma once
// A mark on one bar and price, and the base of the drawings that begin at one.
#include <string_view>

#include "chart/drawings/TGenericAnalDG.h"

class TGenericAnalPoint : public TGenericAnalDG {
 public:
  explicit TGenericAnalPoint(TolGraph& list, const TGenericGraphEnv& env, ui::Color color = ui::kTeal, int style = 1,
                             float handle = 0.5f)
      : TGenericAnalDG(list, env, color), MarkerStyle(style), HandleSize(handle) {}
  GraphPoint Point;
  int MarkerStyle;   // 0 a box, 1 and 2 a circle, 3 a cross
  float HandleSize;  // in bars

  // These draw nothing; the caller paints.
  void SetPoint(TrDateW date, TrTimeW time, float price) { Point = {date, time, price}; }
  bool MoveToBar(int position, float price);  // false, and nothing changed, outside the data

  std::optional<int> GetBar() const { return DateToBar(Point.When()); }
  int GetX() const;  // -1: its bar is not known
  int GetY() const { return PriceToY(Point.Price); }
  ui::Rect GetRect() const override;
  bool HasPlace() const override { return GetBar().has_value(); }

 protected:
  void Draw() override;
  bool IsShown() const { return TGenericAnalDG::IsShown(Point); }
  void DrawMarker(const ui::Rect& r);
  ui::Rect DrawCross(ui::Color color);  // the mark of a text
  std::string Line(std::string_view keyword) const;
};
