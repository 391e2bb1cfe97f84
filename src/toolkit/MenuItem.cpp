#include "toolkit/MenuItem.h"

#include <QApplication>
#include <QMenu>
#include <algorithm>
#include <stdexcept>

#include "toolkit/Form.h"
#include "toolkit/inner/Gate.h"

namespace ui {
namespace {

MenuItem* ItemOf(Handle id) { return static_cast<MenuItem*>(Find(id)); }

void Fill(QMenu& native, MenuItem& menu) {
  for (const auto& item : menu.items) {
    if (!item->visible) continue;
    if (item->caption == "-")
      native.addSeparator();
    else
      native.addAction(NewAction(*item, &native));
  }
}

// A native menu that is filled whenever it opens.
QMenu* NewMenu(MenuItem& menu, QWidget* parent) {
  auto* const native = new QMenu(parent);
  QObject::connect(native, &QMenu::aboutToShow, native, [native, id = menu.Id()] {
    qDeleteAll(native->findChildren<QMenu*>(Qt::FindDirectChildrenOnly));
    native->clear();
    MenuItem* const opened = ItemOf(id);
    if (!opened) return;
    Fire(*opened, opened->OnClick);
    if (MenuItem* const still = ItemOf(id)) Fill(*native, *still);
  });
  return native;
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

std::function<void(MenuItem&)> MenuDriver;

void MenuItem::Open(Point at) {
  if (ModalDriver) {
    if (const auto call = OnClick) call();
    if (MenuDriver) MenuDriver(*this);
    return;
  }
  QMenu* const menu = NewMenu(*this, QApplication::activeWindow());
  menu->setAttribute(Qt::WA_DeleteOnClose);
  menu->popup({at.x, at.y});
}

QAction* NewAction(MenuItem& item, QWidget* parent) {
  const QString caption = QString::fromStdString(item.caption);
  QAction* action;
  if (item.items.empty()) {
    action = new QAction(caption, parent);
    // Only when Qt has left the menu: the command may take that down and then pump, which frees it.
    QObject::connect(action, &QAction::triggered, parent,
                     [id = item.Id()] { Post(id, [id] { ItemOf(id)->Click(); }); });
  } else {
    action = NewMenu(item, parent)->menuAction();
    action->setText(caption);
  }
  action->setEnabled(item.enabled);
  action->setCheckable(item.checked);
  action->setChecked(item.checked);
  return action;
}

}  // namespace ui
