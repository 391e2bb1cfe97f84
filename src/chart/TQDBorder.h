#pragma once
// The frame of a pane.
#include "chart/ToGraphic.h"

class TQDBorder : public ToGraphic {
 public:
  enum Style { None, Single, Double };
  using ToGraphic::ToGraphic;
  Style GetStyle() const { return style_; }
  int Width() const { return visible_ ? style_ : 0; }          // pixels that it takes at each side
  void SetBorder(ui::Color color, Style style, bool visible);  // paints nothing
  void SetStyle(Style style);
  void SetVisible(bool visible) override;
  void SetColor(ui::Color color) override;
  void Paint() override;

 private:
  Style style_ = Single;
};
