#include "toolkit/Form.h"

#include <QApplication>
#include <QMenu>
#include <QMenuBar>
#include <QPlainTextEdit>
#include <QRadioButton>
#include <QScreen>
#include <algorithm>
#include <stdexcept>

#include "toolkit/MenuItem.h"
#include "toolkit/inner/Fonts.h"
#include "toolkit/inner/Inside.h"

namespace ui {

std::function<void(Form&)> ModalDriver;

struct Form::State {
  Border border = Border::Dialog;
  bool on_top = false;
  bool placed = false, sized = false;  // by the program: neither centred nor fitted
  bool opened = false;
  int result = 0;
  QMenuBar* bar = nullptr;
};

namespace {

Form* FormOf(Component* component) {
  for (; component; component = component->Owner())
    if (auto* control = dynamic_cast<Control*>(component)) return control->ParentForm();
  return nullptr;
}

// What is seen of the form above, which may be a child window. Empty: nothing.
QRect PlaceAbove(const Form& form) {
  const Form* const above = FormOf(form.Owner());
  const QWidget* const widget = above && above->Visible() ? above->Widget() : nullptr;
  return widget ? QRect(widget->mapToGlobal(QPoint()), widget->size()) & widget->window()->geometry() : QRect();
}

// Room for the title bar and the border, whose sizes the window manager tells only once it shows the window.
QMargins DesktopFrame() { return {Scaled(2), Scaled(36), Scaled(2), Scaled(6)}; }

// What takes the focus when Tab comes to the control: itself, or the chosen one of its radio buttons. Null: nothing.
QWidget* FirstFocusOf(const Control& control) {
  QWidget* const widget = control.Widget();
  if (!widget->isVisible() || !widget->isEnabled()) return nullptr;
  if (widget->focusPolicy() & Qt::TabFocus) return widget;
  const auto buttons = widget->findChildren<QRadioButton*>(Qt::FindDirectChildrenOnly);
  const auto chosen = std::ranges::find_if(buttons, &QRadioButton::isChecked);
  return chosen != buttons.end() ? *chosen : buttons.value(0);
}

}  // namespace

QScreen* ScreenOf(const QRect& window) {
  const auto shown = [&](const QScreen* screen) {
    const QSize part = (screen->geometry() & window).size();
    return part.width() * part.height();
  };
  const auto screens = QGuiApplication::screens();
  return screens.empty() ? nullptr : *std::ranges::max_element(screens, {}, shown);
}

QRect RoomOn(const QScreen* screen) { return screen ? screen->availableGeometry() : QRect(0, 0, 1024, 768); }

Form* TopForm() {
  if (Form* const modal = Gate::TopModal()) return modal;
  auto windows = QApplication::topLevelWidgets();
  windows.prepend(QApplication::activeWindow());
  for (const QWidget* window : windows) {
    auto* const form = dynamic_cast<Form*>(ControlOf(window));
    if (form && form->Visible() && !form->Freeing()) return form;
  }
  return nullptr;
}

Form::Form(Component* owner, std::string name, const std::string& caption, Rows rows)
    : Control(owner, std::move(name),
              new QWidget(FormOf(owner) ? FormOf(owner)->Widget()->window() : nullptr, Qt::Dialog)),
      state_(std::make_unique<State>()) {
  inside_->visible = false;
  inside_->container = new QWidget(Widget());
  inside_->needs_changed = [this] {  // a fitted dialog grows with the name that a label gets while it is open
    if (!Visible() || state_->sized || state_->border != Border::Dialog || !Widget()->isWindow()) return;
    const int width = inside_->table.Needed().width;
    if (width <= ClientRect().Width()) return;
    SetClientSize(width, ClientRect().Height());
    state_->sized = false;
  };
  SetText(caption);
  SetBorder(Border::Dialog);
  if (!rows.empty()) Build(std::move(rows));
}

Form::~Form() {
  FreeOwned();
  Gate::StayOpen(*this);
}

void Form::Build(Rows rows) {
  inside_->Build(*this, rows);
  QWidget* before = nullptr;
  const auto next = [&](QWidget* part) {
    if (part->focusPolicy() == Qt::NoFocus) return false;
    if (before) QWidget::setTabOrder(before, part);
    before = part;
    return true;
  };
  for (Control* control : inside_->table.InOrder())  // Tab goes through the table
    if (!next(control->Widget()))
      for (QWidget* part : control->Widget()->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
        if (ControlOf(part) == control) next(part);  // radio buttons
}

void Form::Fit() {
  const Size size = inside_->table.Needed();
  const int title = QFontMetrics(QtFont(StandardFont())).horizontalAdvance(Widget()->windowTitle()) + Scaled(100);
  SetClientSize(std::max(size.width, title), size.height);
  state_->sized = false;
}

Control& Form::operator[](const std::string& name) {
  const auto search = [&](auto&& self, const Component& in) -> Control* {
    for (Component* part : in.Owned()) {
      auto* const control = dynamic_cast<Control*>(part);
      if (control && control->Name() == name) return control;
      if (dynamic_cast<Form*>(part)) continue;
      if (Control* const inner = self(self, *part)) return inner;
    }
    return nullptr;
  };
  if (Control* const found = search(search, *this)) return *found;
  throw std::out_of_range(Name() + " has no " + name);
}

std::string Form::Text() const { return FromQt(Widget()->windowTitle()); }
void Form::SetText(const std::string& text) { Widget()->setWindowTitle(ToQt(text)); }

void Form::SetBorder(Border border) {
  state_->border = border;
  if (!Widget()->isWindow()) return;
  Qt::WindowFlags flags =
      Qt::CustomizeWindowHint | Qt::WindowTitleHint | Qt::WindowSystemMenuHint | Qt::WindowCloseButtonHint;
  switch (border) {
    case Border::Dialog:
      flags |= Qt::Dialog;
      break;
    case Border::Sizeable:  // a window above no other stands in the desktop's task bar
      flags |= (Widget()->parentWidget() ? Qt::Dialog : Qt::Window) | Qt::WindowMinMaxButtonsHint;
      break;
    case Border::Tool:
      flags |= Qt::Tool;
      break;
    case Border::None:
      flags = Qt::Dialog | Qt::FramelessWindowHint;
      break;
  }
  if (state_->on_top) flags |= Qt::WindowStaysOnTopHint;
  const bool shown = Widget()->isVisible();
  Widget()->setWindowFlags(flags);  // hides it
  if (shown) Widget()->show();
}

void Form::SetOnTop(bool on_top) {
  if (std::exchange(state_->on_top, on_top) != on_top) SetBorder(state_->border);
}

void Form::SetClientSize(int width, int height) {
  const Rect now = Bounds();
  const bool placed = state_->placed;
  const QMargins& frame = inside_->frame;
  SetBounds(Rect::Box(now.left, now.top, width + frame.left() + frame.right(), height + frame.top() + frame.bottom()));
  state_->placed = placed;
}

// No window is larger than the screen or outside it. It comes up on that of the window above; the user may move it.
void Form::SetBounds(const Rect& bounds) {
  state_->placed = state_->sized = true;
  if (!Widget()->isWindow()) return Control::SetBounds(bounds);
  const bool framed_dialog = Widget()->parentWidget() && state_->border != Border::None;
  const QRect above = Visible() ? QRect() : PlaceAbove(*this);
  const QRect own(bounds.left, bounds.top, bounds.Width(), bounds.Height());
  const QRect screen = RoomOn(ScreenOf(above.isEmpty() ? own : above)) - (framed_dialog ? DesktopFrame() : QMargins());
  const bool fixed = state_->border == Border::Dialog;
  const int width = std::clamp(bounds.Width(), 1, screen.width()),
            height = std::clamp(bounds.Height(), 1, screen.height());
  const int x = std::clamp(bounds.left, screen.left(), screen.left() + screen.width() - width);
  const int y = std::clamp(bounds.top, screen.top(), screen.top() + screen.height() - height);
  Widget()->setMinimumSize(fixed ? QSize(width, height) : QSize(0, 0));
  Widget()->setMaximumSize(fixed ? QSize(width, height) : QSize(QWIDGETSIZE_MAX, QWIDGETSIZE_MAX));
  Control::SetBounds(Rect::Box(x, y, width, height));
}

void Form::SetMenu(MenuItem* menu) {
  std::vector<MenuItem*> items;
  if (menu)
    for (const auto& item : menu->items) items.push_back(item.get());
  ShowMenu(items);
}

void Form::ShowMenu(const std::vector<MenuItem*>& items) {
  QMenuBar*& bar = state_->bar;
  if (!bar) {
    if (items.empty()) return;
    bar = new QMenuBar(Widget());
    bar->setNativeMenuBar(false);
  }
  for (QAction* old : bar->actions()) {  // one of them may be what changes the menu
    bar->removeAction(old);
    if (old->menu())
      old->menu()->deleteLater();
    else
      old->deleteLater();
  }
  for (MenuItem* const item : items)
    if (item->visible) bar->addAction(NewAction(*item, bar));
  bar->setVisible(!bar->actions().empty());
  const int height = bar->actions().empty() ? 0 : bar->sizeHint().height();
  inside_->frame.setTop(height);
  bar->setGeometry(0, 0, Widget()->width(), height);
  inside_->sized = [this, height] { state_->bar->setGeometry(0, 0, Widget()->width(), height); };
  inside_->CheckSize();
}

void Form::SetVisible(bool visible) {
  if (visible)
    Show();
  else if (std::exchange(inside_->visible, false))
    Widget()->hide();
}

void Form::Open() {
  if (!std::exchange(state_->opened, true))
    if (const auto call = OnOpen) call();
  if (!state_->sized && !inside_->table.lines.empty()) Fit();
}

void Form::FocusFirst() {
  std::vector<Control*> order = inside_->table.InOrder();
  std::ranges::stable_partition(order, [](const Control* c) { return !c->inside_->button || c->inside_->result; });
  for (const Control* control : order)
    if (QWidget* const part = FirstFocusOf(*control)) return part->setFocus();
}

void Form::Show() {
  if (Visible()) return Widget()->activateWindow();
  state_->result = 0;
  Gate::StayOpen(*this);
  Open();
  const QScreen* const screen = ScreenOf(Widget()->geometry());
  const bool lost = screen && !screen->geometry().intersects(Widget()->geometry());  // with a monitor that has gone
  if (!state_->placed || lost) {
    const QRect above = PlaceAbove(*this);
    const Rect size = Bounds();
    const QPoint corner =
        (above.isEmpty() ? RoomOn(ScreenOf({})) : above).center() - QPoint(size.Width() / 2, size.Height() / 2);
    const bool sized = state_->sized;
    SetBounds(Rect::Box(corner.x(), corner.y(), size.Width(), size.Height()));
    state_->placed = false;
    state_->sized = sized;
  }
  inside_->visible = true;
  Widget()->show();
  Widget()->setAttribute(Qt::WA_KeyboardFocusChange);  // which button Enter presses is seen before the first Tab too
  Widget()->activateWindow();
  if (!Widget()->focusWidget()) FocusFirst();
  if (const auto call = OnActivate) call();
}

int Form::ShowModal() {
  if (Gate::IsModal(*this)) throw std::logic_error(Name() + " is shown already");
  Form* below = Gate::TopModal() ? Gate::TopModal() : FormOf(Owner());
  if (!below) below = TopForm();
  const Handle below_id = below ? below->Id() : 0;
  Widget()->setWindowModality(Qt::ApplicationModal);
  Gate::RunModal(*this, below);
  const int result = state_->result;
  if (auto* const form = static_cast<Form*>(Find(below_id)); form && form->Visible() && !form->Freeing()) {
    form->Widget()->window()->activateWindow();
    Fire(*form, form->OnActivate);
  }
  return result;
}

int Form::Result() const { return state_->result; }

void Form::SetResult(int result) {
  if (Gate::MustClose(*this)) return;
  state_->result = result;
  if (result) Gate::CloseSoon(*this);
}

void Form::Close() {
  if (Gate::IsModal(*this))
    SetResult(kCancel);
  else if (Visible())
    Gate::CloseNow(*this);
}

bool Form::PressButtonFor(int key, Control& focused) {
  if (key == kEnter && focused.inside_->button) return focused.Click(), true;
  if (key == kEnter && qobject_cast<QPlainTextEdit*>(focused.Widget())) return false;
  for (Control* control : inside_->table.InOrder())
    if (control->inside_->button && control->inside_->result == (key == kEnter ? kOk : kCancel) &&
        control->Widget()->isVisible() && control->Widget()->isEnabled())
      return control->Click(), true;
  return false;
}

}  // namespace ui
