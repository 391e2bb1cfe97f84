#pragma once
// The texts of one drawing. They cover what is below them, and the same once more takes them away. A text that the
// edge of the pane would cut moves inside, one that has no room there loses its end, and one that would cover an
// earlier one is left out.
#include <string_view>

#include "chart/drawings/ToGraph.h"

class GraphLabels {
 public:
  GraphLabels(ToGraph& graph, int height) : graph_(graph), height_(height), room_(graph.GetPaneRect()) {}
  static int HeightFor(const ToGraph& graph, double bars);  // as high as so many bars are wide, within reason

  enum Side { Before, After, Around };    // of the point, in reading direction or downwards
  void EndAt(int x) { room_.right = x; }  // what is right of it stays free
  void Draw(std::string_view text, ui::Color color, int x, int y, Side across, Side down);

 private:
  ToGraph& graph_;
  int height_;
  ui::Rect room_;
  ui::TArrayOfRect taken_;
};
