#include "dialogs/simple/button_menu.h"

#include "toolkit/Form.h"

std::unique_ptr<ui::MenuItem> ButtonMenu(ui::Form& form, const std::vector<ButtonItem>& items) {
  auto menu = std::make_unique<ui::MenuItem>();
  for (const ButtonItem& item : items) {
    if (item.button == "-") {
      menu->Add(std::make_unique<ui::MenuItem>("-"));
      continue;
    }
    ui::Control& button = form[item.button];
    menu->Add(std::make_unique<ui::MenuItem>(item.caption.empty() ? button.Text() : item.caption, 0, item.button))
        .OnClick = [&button] { button.Click(); };
  }
  menu->OnClick = [&form, menu = menu.get()] {
    for (const auto& item : menu->items) item->enabled = item->Name().empty() || form[item->Name()].Enabled();
  };
  return menu;
}
