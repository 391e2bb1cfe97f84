#pragma once
// The labels of one drawing. Of two that overlap, the later one, which belongs to the newer bar, is drawn and the other
// is left out.
#include <string>

#include "chart/renderers/TrTextRectInfo.h"
#include "toolkit/Canvas.h"

// The face and style in which labels of numbers appear, for measuring them first.
void SetDigitFont(ui::Canvas& canvas);

// A box of that size, centred on x, inside a canvas without `edge` pixels at its ends.
ui::Rect BoxInside(const ui::Canvas& canvas, int x, int top, ui::Size size, int edge);

// The same box, moved sideways as far as it is partly covered: a number without its first digits is another one.
ui::Rect NotCutBy(const ui::Rect& cover, const ui::Rect& box);

inline bool Overlap(const ui::Rect& a, const ui::Rect& b) {
  return a.left < b.right && b.left < a.right && a.top < b.bottom && b.top < a.bottom;
}
bool TakePlace(ui::TArrayOfRect& taken, const ui::Rect& box);  // false: it overlaps one of them

class LabelPlaces {
 public:
  LabelPlaces(ui::Canvas& canvas, ui::Color back) : canvas_(canvas), back_(back) {}
  void Add(const ui::Rect& box, std::string text, ui::Color color, int h_align, int v_align) {
    labels_.push_back(SetTextRectInfo(box, std::move(text), color, back_, h_align, v_align));
  }
  void Draw();

 private:
  ui::Canvas& canvas_;
  ui::Color back_;
  TTextRectInfos labels_;
};
