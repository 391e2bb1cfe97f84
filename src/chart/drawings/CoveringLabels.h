#pragma once
// Labels that hide what is below them, and are still taken away by drawing them again, as everything of a drawing is:
// a pane keeps the difference that each has made, and inverts with it once more.
#include <string>
#include <string_view>
#include <vector>

#include "toolkit/Canvas.h"

class CoveringLabels {
 public:
  void Toggle(ui::Canvas& canvas, const ui::Rect& box, std::string_view text, ui::Color color, ui::Color back);
  void Forget() { shown_.clear(); }  // the pane was cleared

 private:
  struct Shown {
    ui::Rect box;
    std::string text;
    ui::Color color;
    ui::Canvas difference;
  };
  std::vector<Shown> shown_;
};
