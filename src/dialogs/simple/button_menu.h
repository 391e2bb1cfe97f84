#pragma once
// A pop-up that repeats some buttons of a form: each item has the caption of its button, is enabled with it, and
// presses it.
#include <memory>
#include <string>
#include <vector>

#include "toolkit/MenuItem.h"

namespace ui {
class Form;
}

struct ButtonItem {
  std::string button;        // "-": a separator
  std::string caption = {};  // when not that of the button
};
std::unique_ptr<ui::MenuItem> ButtonMenu(ui::Form& form, const std::vector<ButtonItem>& items);
