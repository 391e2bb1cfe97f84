#include "toolkit/Items.h"

#include <QButtonGroup>
#include <QCalendarWidget>
#include <QCheckBox>
#include <QComboBox>
#include <QGroupBox>
#include <QLabel>
#include <QLineEdit>
#include <QMimeData>
#include <QPlainTextEdit>
#include <QProgressBar>
#include <QPushButton>
#include <QRadioButton>
#include <QScrollBar>
#include <QToolButton>
#include <QTreeWidget>
#include <QTreeWidgetItemIterator>
#include <QVBoxLayout>
#include <QValidator>
#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/time/Clock.h"
#include "toolkit/inner/Inside.h"

namespace ui {
namespace {

Qt::Alignment AlignOf(int h_align) {
  return (h_align == 1 ? Qt::AlignRight : h_align == 2 ? Qt::AlignHCenter : Qt::AlignLeft) | Qt::AlignVCenter;
}

QStringList ToQt(const std::vector<std::string>& lines) {
  QStringList list;
  list.reserve(static_cast<qsizetype>(lines.size()));
  for (const auto& line : lines) list << QString::fromStdString(line);
  return list;
}
using ui::ToQt;

void TellChoice(Control& control) {
  Fire(control, control.OnClick);
  Fire(control, control.OnChange);
}

// What is typed or pasted ends in files of code page 950: other characters don't get in.
QString Storable(const QString& text) {
  if (std::ranges::all_of(text, [](QChar c) { return c.unicode() < 128; })) return text;
  QString kept;
  for (const char32_t c : text.toUcs4()) {
    std::string one;
    AppendCharacter(one, c);
    if (FromBig5(ToBig5(one)) == one) kept += QString::fromUcs4(&c, 1);
  }
  return kept;
}

class StorableText : public QValidator {
 public:
  using QValidator::QValidator;
  State validate(QString& text, int& caret) const override {
    const QString kept = Storable(text);
    if (kept != text) {
      text = kept;
      caret = std::min(caret, static_cast<int>(text.size()));
    }
    return Acceptable;
  }
};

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
    inside_->table.title = text.empty() ? 0 : 20;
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
    const Gate running;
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

class EditControl : public Control {
 public:
  EditControl(Component& owner, const std::string& name, const std::string& text)
      : Control(&owner, name, new QLineEdit) {
    inside_->native = inside_->wide = true;
    inside_->natural = [this] {
      const int text_width = Line().fontMetrics().horizontalAdvance(Line().text()) + Scaled(24);
      return Size{std::clamp(text_width, Scaled(120), Scaled(480)), Line().sizeHint().height()};
    };
    Line().setValidator(new StorableText(&Line()));
    Line().setText(ToQt(text));
    QObject::connect(&Line(), &QLineEdit::textChanged, inside_.get(), [this] { Fire(*this, OnChange); });
  }
  std::string Text() const override { return FromQt(Line().text()); }
  void SetText(const std::string& text) override { Line().setText(ToQt(text)); }
  void SetReadOnly(bool read_only) override { Line().setReadOnly(read_only); }
  void SetAlign(int h_align) override { Line().setAlignment(AlignOf(h_align)); }
  void SelectAll() override { Line().selectAll(); }
  QLineEdit& Line() const { return static_cast<QLineEdit&>(*Widget()); }

 protected:
  void DblClick() override {  // once the widget has selected a word: the handler may select all
    Post(Id(), [this] { Control::DblClick(); });
  }
};

class PlainText : public QPlainTextEdit {
  void insertFromMimeData(const QMimeData* pasted) override {  // Qt's own crashes on an empty clipboard
    if (pasted->hasText()) insertPlainText(Storable(pasted->text()));
  }
};

class MemoControl : public Control {
 public:
  MemoControl(Component& owner, const std::string& name, const std::string& text)
      : Control(&owner, name, new PlainText) {
    inside_->native = inside_->wide = inside_->tall = true;
    inside_->natural = [] { return Size{Scaled(320), Scaled(120)}; };
    inside_->Watch(Memo().viewport());
    Memo().setTabChangesFocus(true);
    SetText(text);
    QObject::connect(&Memo(), &QPlainTextEdit::textChanged, inside_.get(), [this] {
      const QString typed = Memo().toPlainText(), kept = Storable(typed);
      if (kept != typed) return SetText(FromQt(kept));
      Fire(*this, OnChange);
    });
  }
  std::string Text() const override { return FromQt(Memo().toPlainText()); }
  void SetText(const std::string& text) override {
    Memo().setPlainText(ToQt(text));
    Memo().moveCursor(QTextCursor::End);
  }
  std::vector<std::string> Items() const override { return Split(Text(), "\n"); }
  void SetItems(std::vector<std::string> items, int) override { SetText(Join(items, "\n")); }
  void SetReadOnly(bool read_only) override { Memo().setReadOnly(read_only); }
  int Top() const override { return Memo().verticalScrollBar()->value(); }
  void SetTop(int line) override { Memo().verticalScrollBar()->setValue(line); }
  void SelectAll() override { Memo().selectAll(); }

 private:
  QPlainTextEdit& Memo() const { return static_cast<QPlainTextEdit&>(*Widget()); }
};

class RadioGroupControl : public Control {
 public:
  RadioGroupControl(Component& owner, const std::string& name, const std::string& text, std::vector<std::string> items)
      : Control(&owner, name, new QGroupBox(ToQt(text))) {
    inside_->native = true;
    inside_->clicks = false;
    auto* column = new QVBoxLayout(Widget());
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

class ComboBoxControl : public Control {
 public:
  ComboBoxControl(Component& owner, const std::string& name, std::vector<std::string> items)
      : Control(&owner, name, new QComboBox) {
    inside_->native = inside_->wide = true;
    inside_->clicks = false;
    Box().setFocusPolicy(Qt::StrongFocus);  // turning the wheel over it does not choose it
    Box().setInsertPolicy(QComboBox::NoInsert);
    Box().setMaxVisibleItems(20);
    Box().setSizeAdjustPolicy(QComboBox::AdjustToMinimumContentsLengthWithIcon);  // measures no line
    SetItems(std::move(items), -1);
    QObject::connect(&Box(), &QComboBox::activated, inside_.get(), [this] { Click(); });
  }
  std::string Text() const override { return FromQt(Box().currentText()); }
  void SetText(const std::string& text) override {
    Box().setCurrentIndex(Box().findText(ToQt(text), Qt::MatchExactly | Qt::MatchCaseSensitive));
    if (Box().isEditable()) Box().setEditText(ToQt(text));
  }
  std::vector<std::string> Items() const override {
    std::vector<std::string> items;
    for (int i = 0; i < Box().count(); ++i) items.push_back(FromQt(Box().itemText(i)));
    return items;
  }
  void SetItems(std::vector<std::string> items, int value) override {
    int columns = 4;
    for (const std::string& item : items) columns = std::max(columns, Columns(item));
    Box().clear();
    Box().addItems(ToQt(items));
    Box().setMinimumContentsLength(std::min(columns, 40) * 2 / 3 + 1);
    SetValue(value);
  }
  int Value() const override { return Box().currentIndex(); }
  void SetValue(int value) override { Box().setCurrentIndex(value < Box().count() ? value : -1); }
  void SetReadOnly(bool read_only) override {  // read-only from the start: the user picks, and types nothing
    if (Box().isEditable() == !read_only) return;
    Box().setEditable(!read_only);
    if (read_only) return;
    Box().setCompleter(nullptr);
    Box().setValidator(new StorableText(&Box()));
    inside_->Watch(Box().lineEdit());
    QObject::connect(Box().lineEdit(), &QLineEdit::textEdited, inside_.get(), [this] { Fire(*this, OnChange); });
  }
  void SelectAll() override {
    if (Box().isEditable()) Box().lineEdit()->selectAll();
  }
  void Click() override { TellChoice(*this); }

 private:
  QComboBox& Box() const { return static_cast<QComboBox&>(*Widget()); }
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

class CalendarControl : public Control {
 public:
  CalendarControl(Component& owner, const std::string& name) : Control(&owner, name, new QCalendarWidget) {
    inside_->native = true;
    Calendar().setLocale(QLocale(QLocale::Chinese, QLocale::Taiwan));
    Calendar().setVerticalHeaderFormat(QCalendarWidget::NoVerticalHeader);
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

// `make` gets the form, which owns the controls of its rows, and the control in which this one stands.
template <class Make>
Item MakeItem(const char* kind, Make make) {
  auto recipe = std::make_shared<Item::Recipe>();
  recipe->kind = kind;
  recipe->make = [make = std::move(make)](Component& owner, Control& parent) -> Control* {
    Control* const control = make(owner);
    if (control->Parent() != &parent) control->SetParent(&parent);
    return control;
  };
  return Item(std::move(recipe));
}

// The same for most kinds: made from `arguments`, with the action as one of its events.
template <class Made, class... A>
Item MakeItem(const char* kind, std::function<void()> Control::*event, Action action, A... arguments) {
  return MakeItem(kind, [=](Component& owner) {
    auto* control = New<Made>(owner, arguments...);
    control->*event = action;
    return control;
  });
}

}  // namespace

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

Item Label(std::string name, std::string text, Action click) {
  return MakeItem<LabelControl>("label", &Control::OnClick, std::move(click), name, text);
}

Item Edit(std::string name, std::string text, Action change) {
  return MakeItem<EditControl>("edit", &Control::OnChange, std::move(change), name, text);
}

Item Number(std::string name, std::string text, Action change) {
  return MakeItem("edit", [=](Component& owner) {
    auto* control = New<EditControl>(owner, name, text);
    control->OnChange = change;
    control->Line().setAttribute(Qt::WA_InputMethodEnabled, false);
    return control;
  });
}

Item Password(std::string name) {
  return MakeItem("edit", [=](Component& owner) {
    auto* control = New<EditControl>(owner, name, "");
    control->Line().setEchoMode(QLineEdit::Password);
    return control;
  });
}

Item Memo(std::string name, std::string text) {
  return MakeItem("memo", [=](Component& owner) { return New<MemoControl>(owner, name, text); });
}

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

Item ComboBox(std::string name, std::vector<std::string> items, Action change) {
  return MakeItem<ComboBoxControl>("combo", &Control::OnChange, std::move(change), name, items);
}

Item UpDown(std::string name, std::string edit, int low, int high, Action change) {
  return MakeItem<UpDownControl>("updown", &Control::OnChange, std::move(change), name, edit, low, high);
}

Item Calendar(std::string name) {
  return MakeItem("calendar", [=](Component& owner) { return New<CalendarControl>(owner, name); });
}

Item Gauge(std::string name) {
  return MakeItem("gauge", [=](Component& owner) { return New<GaugeControl>(owner, name); });
}

Item Tree(std::string name, Action change) {
  return MakeItem<TreeControl>("tree", &Control::OnChange, std::move(change), name);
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

Item Space() {
  auto recipe = std::make_shared<Item::Recipe>();
  recipe->kind = "space";
  return Item(std::move(recipe));
}

}  // namespace ui
