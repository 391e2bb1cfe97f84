#include "toolkit/Items.h"

#include "toolkit/controls/simple_control.h"

namespace ui {

Item::Item(Control& existing) : Item(MakeItem("pane", [control = &existing](Component&) { return control; })) {}

Item Item::Width(int pixels) && { return recipe->width = pixels, std::move(*this); }
Item Item::Height(int pixels) && { return recipe->height = pixels, std::move(*this); }
Item Item::Tag(int number) && {
  recipe->dress.push_back([=](Control& c) { c.tag = number; });
  return std::move(*this);
}
Item Item::Align(int h) && {
  recipe->dress.push_back([=](Control& c) { c.SetAlign(h); });
  return std::move(*this);
}
Item Item::Hint(std::string shown) && {
  recipe->dress.push_back([shown = std::move(shown)](Control& c) { c.SetHint(shown); });
  return std::move(*this);
}
Item Item::Color(ui::Color text_color) && {
  recipe->dress.push_back([=](Control& c) {
    Font font = c.GetFont();
    font.color = text_color;
    c.SetFont(font);
  });
  return std::move(*this);
}

Item Space() {
  auto recipe = std::make_shared<Item::Recipe>();
  recipe->kind = "space";
  return Item(std::move(recipe));
}

}  // namespace ui
