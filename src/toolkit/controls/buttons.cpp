// Controls that are pressed.
#include <QButtonGroup>
#include <QCheckBox>
#include <QGroupBox>
#include <QPushButton>
#include <QRadioButton>
#include <QToolButton>
#include <QVBoxLayout>
#include <algorithm>

#include "foundation/text/Text.h"
#include "toolkit/controls/simple_control.h"

namespace ui {
namespace {

class ButtonControl : public Control {
 public:
  ButtonControl(Component& owner, const std::string& name, const std::string& text, int result)
      : Control(&owner, name, new QPushButton(ToQt(text))) {
    inside_->native = inside_->button = true;
    inside_->clicks = false;
    inside_->result = result;
    inside_->natural = [this] {
      const QSize hint = Button().sizeHint();
      const int needed = Button().fontMetrics().horizontalAdvance(Button().text()) + Scaled(16);
      return Size{std::max(needed, Columns(Text()) > 2 ? Scaled(76) : 0), hint.height()};
    };
    QObject::connect(&Button(), &QPushButton::clicked, inside_.get(),
                     [this] { Gate::Call(this, [this] { Press(); }); });
  }
  std::string Text() const override { return FromQt(Button().text()); }
  void SetText(const std::string& text) override {
    Button().setText(ToQt(text));
    inside_->Arrange();
  }
  void Click() override {
    if (!Widget()->isEnabled()) return;
    const Handling running(this);
    Press();
  }

 protected:
  QPushButton& Button() const { return static_cast<QPushButton&>(*Widget()); }
  virtual void Press() {
    Form* const form = inside_->result ? ParentForm() : nullptr;
    if (!form) return Control::Click();
    form->SetResult(inside_->result);
    const Handle id = form->Id();
    try {
      Control::Click();
    } catch (...) {
      if (Find(id)) form->SetResult(0);  // a failed handler leaves the form open
      throw;
    }
  }
};

class ToggleControl : public ButtonControl {  // of those in one place one stays down
 public:
  ToggleControl(Component& owner, const std::string& name, const std::string& text)
      : ButtonControl(owner, name, text, 0) {
    Button().setCheckable(true);
    inside_->button = false;
  }
  int Value() const override { return Button().isChecked(); }
  void SetValue(int value) override {
    Button().setChecked(value);
    if (!value || !Parent()) return;
    for (QWidget* other : Widget()->parentWidget()->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
      if (auto* toggle = dynamic_cast<ToggleControl*>(ControlOf(other)); toggle && toggle != this)
        toggle->Button().setChecked(false);
  }

 private:
  void Press() override {
    SetValue(1);
    Control::Click();
  }
};

class CheckBoxControl : public Control {
 public:
  CheckBoxControl(Component& owner, const std::string& name, const std::string& text)
      : Control(&owner, name, new QCheckBox(ToQt(text))) {
    inside_->native = true;
    inside_->clicks = false;
    QObject::connect(&Box(), &QCheckBox::clicked, inside_.get(), [this] { TellChoice(*this); });
  }
  std::string Text() const override { return FromQt(Box().text()); }
  void SetText(const std::string& text) override {
    Box().setText(ToQt(text));
    inside_->Arrange();
  }
  int Value() const override { return Box().isChecked(); }
  void SetValue(int value) override { Box().setChecked(value); }
  void Click() override { Box().click(); }

 private:
  QCheckBox& Box() const { return static_cast<QCheckBox&>(*Widget()); }
};

class RadioGroupControl : public Control {
 public:
  RadioGroupControl(Component& owner, const std::string& name, const std::string& text, std::vector<std::string> items)
      : Control(&owner, name, new QGroupBox(ToQt(text))) {
    inside_->native = inside_->wide = true;
    inside_->clicks = false;
    auto* column = new QVBoxLayout(Widget());
    column->setAlignment(Qt::AlignTop);
    column->setContentsMargins(Scaled(8), Scaled(2), Scaled(8), Scaled(4));
    column->setSpacing(Scaled(2));
    SetItems(std::move(items), -1);
    QObject::connect(&buttons_, &QButtonGroup::idClicked, inside_.get(), [this] { Click(); });
  }
  std::string Text() const override { return FromQt(Group().title()); }
  void SetText(const std::string& text) override { Group().setTitle(ToQt(text)); }
  std::vector<std::string> Items() const override {
    std::vector<std::string> items;
    for (const QAbstractButton* button : buttons_.buttons()) items.push_back(FromQt(button->text()));
    return items;
  }
  void SetItems(std::vector<std::string> items, int value) override {
    for (QAbstractButton* button : buttons_.buttons()) delete button;
    for (int id = 0; const std::string& item : items) {
      auto* button = new QRadioButton(ToQt(item));
      inside_->Watch(button);
      buttons_.addButton(button, id++);
      Widget()->layout()->addWidget(button);
    }
    SetValue(value);
  }
  int Value() const override { return buttons_.checkedId(); }
  void SetValue(int value) override {
    buttons_.setExclusive(false);  // else the last one could not be let go
    for (QAbstractButton* button : buttons_.buttons()) button->setChecked(buttons_.id(button) == value);
    buttons_.setExclusive(true);
  }
  void Click() override { TellChoice(*this); }

 private:
  QGroupBox& Group() const { return static_cast<QGroupBox&>(*Widget()); }
  QButtonGroup buttons_;
};

class UpDownControl : public Control {  // its position is the number in the edit
 public:
  UpDownControl(Component& owner, const std::string& name, std::string edit, int low, int high)
      : Control(&owner, name, new QWidget), edit_(std::move(edit)), low_(low), high_(high) {
    inside_->native = true;
    inside_->clicks = false;
    inside_->natural = [] { return Size{Scaled(18), Scaled(24)}; };
    auto* column = new QVBoxLayout(Widget());
    column->setContentsMargins(0, 0, 0, 0);
    column->setSpacing(0);
    for (const int step : {1, -1}) {
      auto* arrow = new QToolButton;
      arrow->setArrowType(step > 0 ? Qt::UpArrow : Qt::DownArrow);
      arrow->setAutoRepeat(true);
      arrow->setFocusPolicy(Qt::NoFocus);
      arrow->setSizePolicy(QSizePolicy::Expanding, QSizePolicy::Expanding);
      arrow->setMinimumSize(1, 1);
      column->addWidget(arrow);
      QObject::connect(arrow, &QToolButton::clicked, inside_.get(), [this, step] {
        Gate::Call(this, [&] { SetValue(Value() + step); });
        Fire(*this, OnChange);
      });
    }
  }
  int Value() const override { return std::clamp(ParseInt(Edit().Text(), low_), low_, high_); }
  void SetValue(int value) override { Edit().SetText(std::to_string(std::clamp(value, low_, high_))); }
  void SetRange(int low, int high) override {
    low_ = low;
    high_ = std::max(low, high);
  }
  void Click() override { Fire(*this, OnChange); }

 private:
  Control& Edit() const { return (*const_cast<UpDownControl*>(this)->ParentForm())[edit_]; }
  std::string edit_;
  int low_, high_;
};

}  // namespace

Item Button(std::string name, std::string text, Action click) {
  return Button(std::move(name), std::move(text), 0, std::move(click));
}

Item Button(std::string name, std::string text, int result, Action click) {
  return MakeItem<ButtonControl>("button", &Control::OnClick, std::move(click), name, text, result);
}

Item Toggle(std::string name, std::string text, Action click) {
  return MakeItem<ToggleControl>("button", &Control::OnClick, std::move(click), name, text);
}

Item CheckBox(std::string name, std::string text, Action change) {
  return MakeItem<CheckBoxControl>("check", &Control::OnChange, std::move(change), name, text);
}

Item RadioGroup(std::string name, std::string text, std::vector<std::string> items, Action change) {
  return MakeItem<RadioGroupControl>("radio", &Control::OnChange, std::move(change), name, text, items);
}

Item UpDown(std::string name, std::string edit, int low, int high, Action change) {
  return MakeItem<UpDownControl>("updown", &Control::OnChange, std::move(change), name, edit, low, high);
}

}  // namespace ui
