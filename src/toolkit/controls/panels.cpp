// Controls that show something or hold others.
#include <QGroupBox>
#include <QLabel>
#include <QProgressBar>
#include <algorithm>

#include "toolkit/controls/simple_control.h"

namespace ui {
namespace {

// A label, a panel. The parts of a panel stand on it.
class LabelControl : public Control {
 public:
  LabelControl(Component& owner, const std::string& name, const std::string& text) : Control(&owner, name, new QLabel) {
    Label().setTextFormat(Qt::PlainText);
    Label().setText(ToQt(text));
    inside_->natural = [this] {
      Label().setWordWrap(false);  // the hint of a wrapped text says nothing about its width
      const QSize size = Label().sizeHint();
      const int widest = Scaled(640);
      if (size.width() <= widest) return Size{size.width(), size.height()};
      Label().setWordWrap(true);
      return Size{widest, Label().heightForWidth(widest)};
    };
  }
  std::string Text() const override { return FromQt(Label().text()); }
  void SetText(const std::string& text) override {
    if (text == Text()) return;
    const QSize before = Label().sizeHint();
    Label().setText(ToQt(text));
    if (Label().sizeHint() != before) inside_->Arrange();
  }
  void SetAlign(int h_align) override { Label().setAlignment(AlignOf(h_align)); }

 protected:
  QLabel& Label() const { return static_cast<QLabel&>(*Widget()); }
};

class PanelControl : public LabelControl {
 public:
  PanelControl(Component& owner, const std::string& name, const Rows& rows) : LabelControl(owner, name, "") {
    SetAlign(2);
    inside_->table.margin = 0;
    inside_->natural = nullptr;
    inside_->Build(owner, rows);
  }
};

class GroupControl : public Control {
 public:
  GroupControl(Component& owner, const std::string& name, const std::string& text, const Rows& rows)
      : Control(&owner, name, new QGroupBox(ToQt(text))) {
    inside_->table.title = text.empty() ? 0 : 23;
    inside_->Build(owner, rows);
  }
  std::string Text() const override { return FromQt(Group().title()); }
  void SetText(const std::string& text) override { Group().setTitle(ToQt(text)); }

 private:
  QGroupBox& Group() const { return static_cast<QGroupBox&>(*Widget()); }
};

class PagesControl : public Control {
 public:
  PagesControl(Component& owner, const std::string& name, const Rows& panels) : Control(&owner, name, new QWidget) {
    inside_->table.stacked = true;
    inside_->Build(owner, panels);
    SetValue(0);
  }
  int Value() const override { return value_; }
  void SetValue(int value) override {
    const auto& pages = inside_->table.lines;
    value_ = std::clamp(value, 0, std::max(0, static_cast<int>(pages.size()) - 1));
    for (int i = 0; i < std::ssize(pages); ++i)
      for (const Slot& page : pages[i]) page.control->SetVisible(i == value_);  // none: it has been freed
  }

 private:
  int value_ = 0;
};

class GaugeControl : public Control {
 public:
  GaugeControl(Component& owner, const std::string& name) : Control(&owner, name, new QProgressBar) {
    inside_->wide = true;
    SetRange(0, 100);
    SetValue(0);
  }
  int Value() const override { return Bar().value(); }
  void SetValue(int value) override { Bar().setValue(std::clamp(value, Bar().minimum(), Bar().maximum())); }
  void SetRange(int low, int high) override { Bar().setRange(low, std::max(low + 1, high)); }

 private:
  QProgressBar& Bar() const { return static_cast<QProgressBar&>(*Widget()); }
};

class SplitterControl : public Control {
 public:
  explicit SplitterControl(Component& owner) : Control(&owner, {}, new QWidget) {
    inside_->tall = true;
    inside_->natural = [] { return Size{Scaled(4), Scaled(8)}; };
    Widget()->setCursor(Qt::SplitHCursor);
  }

 protected:
  void MouseDown(const Mouse& m) override { from_ = m.x; }
  void MouseMove(const Mouse& m) override {
    if (!(m.shift & kLeftButton) || m.x == from_) return;
    inside_->Drag(m.x - from_);
  }

 private:
  int from_ = 0;
};

}  // namespace

Item Label(std::string name, std::string text, Action click) {
  return MakeItem<LabelControl>("label", &Control::OnClick, std::move(click), name, text);
}

Item Gauge(std::string name) {
  return MakeItem("gauge", [=](Component& owner) { return New<GaugeControl>(owner, name); });
}

Item Panel(std::string name, Rows rows) {
  return MakeItem("panel", [=](Component& owner) { return New<PanelControl>(owner, name, rows); });
}

Item Group(std::string name, std::string text, Rows rows) {
  return MakeItem("group", [=](Component& owner) { return New<GroupControl>(owner, name, text, rows); });
}

Item Pages(std::string name, std::vector<Item> panels) {
  Rows rows;
  for (Item& panel : panels) rows.push_back({std::move(panel)});
  return MakeItem("pages", [=](Component& owner) { return New<PagesControl>(owner, name, rows); });
}

Item Splitter() {
  return MakeItem("splitter", [](Component& owner) { return New<SplitterControl>(owner); });
}

}  // namespace ui
