#pragma once
// Menus and pop-ups. The state is here; what is on the screen is made from it when it opens. Shortcuts are rows of a
// key map. Under a ModalDriver Open only runs OnClick, and the test clicks the items.
#include <functional>
#include <memory>
#include <span>
#include <string>
#include <vector>

#include "toolkit/Component.h"
#include "toolkit/Types.h"

class QAction;
class QWidget;

namespace ui {

struct MenuRow {
  int level;
  const char* caption;  // "-": a separator
  int tag = 0;
  const char* name = "";
};

class MenuItem : public Component {
 public:
  explicit MenuItem(std::string caption = {}, int tag = 0, std::string name = {});
  MenuItem(std::span<const MenuRow> rows, std::function<void(MenuItem&)> command);
  std::string caption;  // what stands behind a tab is shown on the right
  bool enabled = true, visible = true, checked = false;
  std::vector<std::unique_ptr<MenuItem>> items;
  MenuItem* parent = nullptr;
  std::function<void()> OnClick;             // of a sub-menu or pop-up: before it opens
  std::function<void(MenuItem&)> OnCommand;  // for all below that have no OnClick
  MenuItem& Add(std::unique_ptr<MenuItem> item);
  MenuItem* Find(const std::string& name);
  void Click();         // nothing while disabled
  void Open(Point at);  // as a pop-up, in screen coordinates
};

extern std::function<void(MenuItem&)> MenuDriver;  // tests: is given the pop-up that would open

// For the toolkit's own sources: what shows an item in a native menu or menu bar. It may outlive the item, as the
// program may take its menu down before the user chooses.
QAction* NewAction(MenuItem& item, QWidget* parent);

}  // namespace ui
