// The calendar and the tree.
#include <QCalendarWidget>
#include <QTreeWidget>
#include <algorithm>

#include "foundation/time/Clock.h"
#include "toolkit/controls/simple_control.h"

namespace ui {
namespace {

class CalendarControl : public Control {
 public:
  CalendarControl(Component& owner, const std::string& name) : Control(&owner, name, new QCalendarWidget) {
    inside_->native = true;
    Calendar().setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
    Calendar().setDateEditEnabled(false);  // its editor for typed digits is never freed when the calendar goes first
    const Civil today = Clock::Split(Clock::Now());
    SetValue((today.year * 100 + today.month) * 100 + today.day);
  }
  int Value() const override {
    const QDate day = Calendar().selectedDate();
    return (day.year() * 100 + day.month()) * 100 + day.day();
  }
  void SetValue(int value) override {
    if (const QDate day(value / 10000, value / 100 % 100, value % 100); day.isValid()) Calendar().setSelectedDate(day);
  }

 private:
  QCalendarWidget& Calendar() const { return static_cast<QCalendarWidget&>(*Widget()); }
};

class TreeControl : public Control {
 public:
  TreeControl(Component& owner, const std::string& name) : Control(&owner, name, new QTreeWidget) {
    inside_->native = inside_->wide = inside_->tall = true;
    inside_->clicks = false;
    inside_->natural = [] { return Size{Scaled(200), Scaled(240)}; };
    inside_->Watch(Tree().viewport());
    Tree().setHeaderHidden(true);
    QObject::connect(&Tree(), &QTreeWidget::itemClicked, inside_.get(), [this] { Fire(*this, OnClick); });
    QObject::connect(&Tree(), &QTreeWidget::currentItemChanged, inside_.get(), [this] { Fire(*this, OnChange); });
    QObject::connect(&Tree(), &QTreeWidget::itemExpanded, &Tree(),
                     [this](QTreeWidgetItem* item) { Tree().setCurrentItem(item); });
  }
  std::string Text() const override {
    const QTreeWidgetItem* const item = Tree().currentItem();
    return item ? FromQt(item->text(0)) : "";
  }
  void SetText(const std::string& text) override {
    const auto found = std::ranges::find(lines_, ToQt(text), [](const auto* line) { return line->text(0); });
    SetValue(found == lines_.end() ? -1 : static_cast<int>(found - lines_.begin()));
  }
  std::vector<std::string> Items() const override {
    std::vector<std::string> items;
    for (const QTreeWidgetItem* line : lines_) {
      std::string item;
      for (const QTreeWidgetItem* up = line->parent(); up; up = up->parent()) item += '\t';
      items.push_back(item + FromQt(line->text(0)));
    }
    return items;
  }
  void SetItems(std::vector<std::string> items, int value) override {
    const QSignalBlocker quiet(Tree());
    Tree().clear();
    lines_.clear();
    std::vector<QTreeWidgetItem*> path;
    for (const std::string& item : items) {
      const std::size_t level = std::min(item.find_first_not_of('\t'), item.size());
      path.resize(std::min(level, path.size()));
      const QStringList text(ToQt(item.substr(level)));
      path.push_back(path.empty() ? new QTreeWidgetItem(&Tree(), text) : new QTreeWidgetItem(path.back(), text));
      lines_.push_back(path.back());
    }
    SetValue(value);
  }
  int Value() const override { return IndexOf(Tree().currentItem()); }
  void SetValue(int value) override {
    const QSignalBlocker quiet(Tree());
    Tree().setCurrentItem(At(value));
  }
  int Top() const override { return IndexOf(Tree().itemAt(0, 0)); }
  void SetTop(int line) override {
    if (QTreeWidgetItem* const item = At(line)) Tree().scrollToItem(item, QAbstractItemView::PositionAtTop);
  }
  void Click() override { TellChoice(*this); }

 private:
  QTreeWidget& Tree() const { return static_cast<QTreeWidget&>(*Widget()); }
  QTreeWidgetItem* At(int i) const { return i >= 0 && i < std::ssize(lines_) ? lines_[i] : nullptr; }
  int IndexOf(const QTreeWidgetItem* item) const {
    const auto found = std::ranges::find(lines_, item);
    return found == lines_.end() ? -1 : static_cast<int>(found - lines_.begin());
  }
  std::vector<QTreeWidgetItem*> lines_;
};

}  // namespace

Item Calendar(std::string name) {
  return MakeItem("calendar", [=](Component& owner) { return New<CalendarControl>(owner, name); });
}

Item Tree(std::string name, Action change) {
  return MakeItem<TreeControl>("tree", &Control::OnChange, std::move(change), name);
}

}  // namespace ui
