#include "toolkit/MenuItem.h"

#include <QApplication>
#include <QMenu>
#include <algorithm>
#include <stdexcept>

#include "toolkit/Form.h"
#include "toolkit/Gate.h"

namespace ui {
namespace {

MenuItem* ItemOf(Handle id) { return static_cast<MenuItem*>(Find(id)); }

void Fill(QMenu& native, MenuItem& menu) {
  for (const auto& item : menu.items) {
    if (!item->visible) continue;
    const QString caption = QString::fromStdString(item->caption);
    if (item->caption == "-") {
      native.addSeparator();
      continue;
    }
    QAction* action;
    if (item->items.empty()) {
      action = native.addAction(caption);
      // The program may take its menu down before the user chooses.
      QObject::connect(action, &QAction::triggered, &native, [id = item->Id()] {
        if (MenuItem* const chosen = ItemOf(id)) Gate::Call(chosen, [chosen] { chosen->Click(); });
      });
    } else {
      QMenu* const below = NewNativeMenu(*item, &native);
      below->setTitle(caption);
      action = native.addMenu(below);
    }
    action->setEnabled(item->enabled);
    action->setCheckable(item->checked);
    action->setChecked(item->checked);
  }
}

}  // namespace

MenuItem::MenuItem(std::string text, int number, std::string name)
    : Component(nullptr, std::move(name)), caption(std::move(text)) {
  tag = number;
}

MenuItem::MenuItem(std::span<const MenuRow> rows, std::function<void(MenuItem&)> command)
    : OnCommand(std::move(command)) {
  std::vector<MenuItem*> open{this};  // the latest item of each level above
  for (const MenuRow& row : rows) {
    if (row.level < 0 || row.level >= static_cast<int>(open.size()))
      throw std::logic_error("A menu row without one above it: " + std::string(row.caption));
    open.resize(static_cast<std::size_t>(row.level) + 1);
    open.push_back(&open.back()->Add(std::make_unique<MenuItem>(row.caption, row.tag, row.name)));
  }
}

MenuItem& MenuItem::Add(std::unique_ptr<MenuItem> item) {
  item->parent = this;
  items.push_back(std::move(item));
  return *items.back();
}

MenuItem* MenuItem::Find(const std::string& name) {
  for (const auto& item : items) {
    if (item->Name() == name) return item.get();
    if (MenuItem* const found = item->Find(name)) return found;
  }
  return nullptr;
}

void MenuItem::Click() {
  if (!enabled) return;
  if (const auto call = OnClick) return call();
  if (!items.empty()) return;
  for (MenuItem* above = parent; above; above = above->parent)
    if (const auto call = above->OnCommand) return call(*this);
}

void MenuItem::Open(Point at) {
  if (ModalDriver) {
    if (const auto call = OnClick) call();
    return;
  }
  QMenu* const menu = NewNativeMenu(*this, QApplication::activeWindow());
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu->popup({at.x, at.y});
}

QMenu* NewNativeMenu(MenuItem& menu, QWidget* parent) {
  auto* const native = new QMenu(parent);
  QObject::connect(native, &QMenu::aboutToShow, native, [native, id = menu.Id()] {
    qDeleteAll(native->findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
    native->clear();
    MenuItem* const opened = ItemOf(id);
    if (!opened) return;
    if (const auto call = opened->OnClick) Gate::Call(opened, call);
    if (MenuItem* const still = ItemOf(id)) Fill(*native, *still);
  });
  return native;
}

}  // namespace ui
