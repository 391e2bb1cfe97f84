#pragma once
// The frame of a pane.
#include "chart/panes/ToGraphic.h"

class TQDBorder : public ToGraphic {
 public:
  enum Style { None, Single, Double };
  using ToGraphic::ToGraphic;
  int Width() const { return visible_ ? style_ : 0; }          // pixels that it takes at each side
  void SetBorder(ui::Color color, Style style, bool visible);  // paints nothing
  void SetStyle(Style style) { Set(style_, style); }  // like SetVisible it moves the cells: the pane paints again
  void SetColor(ui::Color color) override;            // paints the frame alone
  void Paint() override;

 private:
  Style style_ = Single;
};
