#pragma once
// Inside the toolkit: from the rows of a form to the places of its controls.
#include <utility>
#include <vector>

#include "toolkit/Items.h"
#include "toolkit/Types.h"

namespace ui {

class Component;
class Control;

struct Item::Recipe {
  std::string kind;  // rows of the same kinds stand in columns
  std::function<Control*(Component& owner, Control& parent)> make;
  int width = -1, height = -1;                       // -1: as it needs
  std::vector<std::function<void(Control&)>> dress;  // tag, alignment, hint, colour
};

struct Slot {
  Control* control = nullptr;  // none: a space
  std::string kind;
  int width = -1, height = -1;  // as Item gave them
};

struct Table {
  std::vector<std::vector<Slot>> lines;
  bool stacked = false;       // all in the same place: pages
  int margin = 8, title = 0;  // around the rows, and above them

  void Build(Control& host, Component& owner, const Rows& rows);
  Size Needed() const;
  void Place(const Rect& area);
  std::pair<bool, bool> Grows() const;  // in width, in height
  bool Holds(const Control* control) const;
  void Remove(const Control* control);
  void Drag(const Control* splitter, int dx);
  std::vector<Control*> InOrder() const;  // also those of the tables inside

 private:
  struct Box {
    const Slot* cell;
    int width, height;
    bool wide, tall;
  };
  struct Line {
    std::vector<Box> boxes;
    int width = 0, height = 0;
    bool tall = false, centred = false;
  };
  static Size Natural(const Control& control);
  std::vector<Line> Measure() const;
};

}  // namespace ui
