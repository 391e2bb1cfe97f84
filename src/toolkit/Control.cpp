#include "toolkit/Control.h"

#include <QAbstractButton>
#include <QApplication>
#include <QComboBox>
#include <QCursor>
#include <QElapsedTimer>
#include <QHelpEvent>
#include <QImage>
#include <QLineEdit>
#include <QMouseEvent>
#include <QPixmap>
#include <QPlainTextEdit>
#include <QTextDocument>
#include <QWheelEvent>
#include <QWindow>
#include <algorithm>
#include <stdexcept>
#include <unordered_map>

#include "toolkit/MenuItem.h"
#include "toolkit/inner/Fonts.h"
#include "toolkit/inner/Inside.h"

namespace ui {
namespace {

std::unordered_map<const QWidget*, Control*>& Controls() {
  static auto& controls = *new std::unordered_map<const QWidget*, Control*>;
  return controls;
}

std::optional<QPoint> mouse;  // on the screen, of the last event

unsigned ButtonOf(Qt::MouseButtons buttons) {
  return (buttons & Qt::LeftButton ? kLeftButton : 0) | (buttons & Qt::RightButton ? kRightButton : 0) |
         (buttons & Qt::MiddleButton ? kMiddleButton : 0);
}

[[noreturn]] void Lacks(const Control& control, const char* what) {
  throw std::logic_error(control.ClassName() + " " + control.Name() + " has no " + what);
}

}  // namespace

Control* ControlOf(const QWidget* widget) {
  for (; widget; widget = widget->isWindow() ? nullptr : widget->parentWidget())
    if (const auto found = Controls().find(widget); found != Controls().end()) return found->second;
  return nullptr;
}

// ---- What a control keeps about its widget

Control::Inside::Inside(Control& control, QWidget* new_widget)
    : self(control), widget(new_widget), container(new_widget) {
  Controls()[widget] = &self;
  Watch(widget);
}

void Control::Inside::Build(Component& owner, const Rows& rows) {
  table.Build(self, owner, rows);
  std::tie(wide, tall) = table.Grows();
  if (!natural) natural = [this] { return table.Needed(); };
}

void Control::Inside::Drag(int dx) {
  Control* const parent = self.Parent();
  if (!parent) return;
  parent->inside_->table.Drag(&self, dx);
  parent->inside_->table.Place(parent->ClientRect());
}

void Control::Inside::Watch(QWidget* part) {
  part->setMouseTracking(true);
  part->installEventFilter(this);
}

bool Control::Inside::eventFilter(QObject* object, QEvent* event) {
  if (self.Freeing()) return false;
  switch (event->type()) {
    case QEvent::MouseButtonPress:
    case QEvent::MouseButtonDblClick:
    case QEvent::MouseMove:
    case QEvent::MouseButtonRelease:
      return Mouse(static_cast<QMouseEvent&>(*event));
    case QEvent::Wheel:
      return Wheel(static_cast<QWheelEvent&>(*event));
    case QEvent::FocusIn:
      FocusIn();
      return false;
    case QEvent::ContextMenu:
      return Popup();
    default:
      break;
  }
  if (object != widget) return false;
  switch (event->type()) {
    case QEvent::Enter:
      Gate::Call(&self, [this] { self.MouseEnter(); });
      break;
    case QEvent::Leave:
      Gate::Call(&self, [this] { self.MouseLeave(); });
      break;
    case QEvent::Resize:
      Gate::Call(&self, [this] { CheckSize(); });
      break;
    case QEvent::Show:
      if (shown) shown();
      break;
    case QEvent::EnabledChange:  // a disabled control leaves the mouse to its parent
      widget->setAttribute(Qt::WA_NoMousePropagation, widget->isEnabled());
      break;
    case QEvent::Close:
      if (auto* form = dynamic_cast<Form*>(&self)) {
        event->ignore();
        Gate::Call(form, [form] { form->Close(); });
        return true;
      }
      break;
    default:
      break;
  }
  return false;
}

bool Control::Inside::Mouse(QMouseEvent& event) {
  if (!widget->isEnabled()) return false;
  const QPoint on_screen = event.globalPosition().toPoint();
  mouse = on_screen;
  const QPoint p = container->mapFromGlobal(on_screen);
  const Handle id = self.Id();
  const bool was_native = native;
  const auto call = [&](auto&& body) {
    if (Component* const c = ui::Find(id); c && !c->Freeing()) Gate::Call(c, body);
  };
  ui::Mouse m{p.x(), p.y(), ButtonOf(event.button()), ShiftOf(event.modifiers()) | ButtonOf(event.buttons())};
  const bool left = event.button() == Qt::LeftButton;
  switch (event.type()) {
    case QEvent::MouseButtonDblClick:
      if (left) {
        m.shift |= kDouble;
        call([&] { self.DblClick(); });
      }
      [[fallthrough]];
    case QEvent::MouseButtonPress:
      if (left) {
        pressed_ = true;
        second_ = m.shift & kDouble;
      }
      call([&] { self.MouseDown(m); });
      break;
    case QEvent::MouseMove:
      call([&] { self.MouseMove(m); });
      break;
    default: {
      const bool inside = widget->rect().contains(widget->mapFromGlobal(on_screen));
      if (left && std::exchange(pressed_, false) && !second_ && clicks && inside) call([&] { self.Click(); });
      call([&] { self.MouseUp(m); });
      if (event.button() == Qt::RightButton && inside)
        call([&] {
          if (MenuItem* const menu = Popup()) menu->Open({on_screen.x(), on_screen.y()});
        });
    }
  }
  if (was_native) return false;
  event.accept();
  return true;
}

MenuItem* Control::Inside::Popup() const {
  if (auto* const menu = static_cast<MenuItem*>(ui::Find(popup))) return menu;
  const Control* const parent = native || dynamic_cast<Form*>(&self) ? nullptr : self.Parent();
  return parent ? parent->inside_->Popup() : nullptr;
}

// What a control does not use goes to the ones around it, up to the form.
bool Control::Inside::Wheel(QWheelEvent& event) {
  const QPoint delta = event.angleDelta();  // with Alt the desktop turns it
  wheel_ += delta.y() ? delta.y() : delta.x();
  const int notches = wheel_ / 120;
  wheel_ -= notches * 120;
  mouse = event.globalPosition().toPoint();
  bool used = false;
  for (Control* c = &self; notches && c && !used; c = c->Parent())
    if (c->inside_->widget->isEnabled()) Gate::Call(c, [&] { used = c->Wheel(notches, ShiftOf(event.modifiers())); });
  // A drop-down in a list that has been scrolled to its end must not change under the mouse.
  if (!used && native && (self.Focused() || !qobject_cast<QComboBox*>(widget))) return false;
  event.accept();
  return true;
}

// The focus that goes to another window and comes back has not changed.
void Control::Inside::FocusIn() {
  Form* const form = self.ParentForm();
  if (!form || form == &self) return;
  const Handle before = std::exchange(form->inside_->focused, self.Id());
  if (before == self.Id()) return;
  Post(before, [before] {
    if (const auto call = static_cast<Control*>(ui::Find(before))->OnExit) call();
  });
  Fire(self, self.OnEnter);
}

void Control::Inside::CheckSize() {
  if (container != widget) container->setGeometry(widget->rect().marginsRemoved(frame));
  const Rect r = self.ClientRect();
  if (size_ == Size{r.Width(), r.Height()}) return;
  size_ = {r.Width(), r.Height()};
  if (sized) sized();
  table.Place(r);
  // A list of its own, since handlers may add controls or free them.
  for (const QWidget* part : container->findChildren<QWidget*>(Qt::FindDirectChildrenOnly))
    if (const auto c = Controls().find(part); c != Controls().end() && c->second->inside_->fill)
      c->second->SetBounds(r);
  self.Resize();
}

void Control::Inside::Show() {
  if (visible && widget && !widget->isWindow() && widget->isHidden()) widget->show();
}

void Control::Inside::Arrange() {
  if (needs_changed) needs_changed();
  if (Control* const parent = self.Parent(); parent && !widget->isWindow()) {
    parent->inside_->table.Place(parent->ClientRect());
    if (parent->inside_->table.Holds(&self)) parent->inside_->Arrange();
  }
}

void Control::Inside::ApplyLook() {
  QPalette look;
  QWidget* const dressed = container;  // the menu and the title of a form keep the desktop's look
  if (back) {
    const bool typed = qobject_cast<QLineEdit*>(widget) || qobject_cast<QAbstractScrollArea*>(widget) ||
                       qobject_cast<QComboBox*>(widget);
    look.setColor(typed ? QPalette::Base : QPalette::Window, QtColor(*back));
    if (qobject_cast<QAbstractButton*>(widget)) look.setColor(QPalette::Button, QtColor(*back));
    dressed->setAutoFillBackground(!typed);
  }
  if (font) {
    for (const auto role : {QPalette::WindowText, QPalette::Text, QPalette::ButtonText})
      look.setColor(QPalette::Active, role, QtColor(font->color)),
          look.setColor(QPalette::Inactive, role, QtColor(font->color));
    dressed->setFont(QtFont(*font));
  }
  dressed->setPalette(look);
}

void Control::Inside::PaintAll() {
  std::vector<Handle> painters;  // a paint may free others
  for (const QWidget* part : widget->findChildren<QWidget*>())
    if (const auto c = Controls().find(part);
        c != Controls().end() && c->second->inside_->paint && part->isVisibleTo(widget))
      painters.push_back(c->second->Id());
  if (paint) painters.push_back(self.Id());
  for (const Handle id : painters)
    if (auto* control = static_cast<Control*>(ui::Find(id))) control->inside_->paint();
}

void Control::Inside::Flush() {
  QWindow* const window = widget->window()->windowHandle();
  QElapsedTimer timer;
  timer.start();
  while (window && widget->isVisible() && !window->isExposed() && timer.elapsed() < 200) HearWindowSystem();
  if (widget) widget->repaint();
}

// ---- The control

Control::Control(Component* owner, std::string name, QWidget* widget)
    : Component(owner, std::move(name)), inside_(std::make_unique<Inside>(*this, widget)) {
  widget->setObjectName(ToQt(Name()));
  widget->setAttribute(Qt::WA_NoMousePropagation);
  if (auto* parent = dynamic_cast<Control*>(owner); parent && widget->windowType() != Qt::Dialog) SetParent(parent);
}

Control::~Control() {
  FreeOwned();
  QWidget* const widget = inside_->widget;
  Controls().erase(widget);
  if (!widget) return;
  if (Control* const parent = Parent()) parent->inside_->table.Remove(this);
  widget->removeEventFilter(inside_.get());
  // Controls in it that belong to somebody else go on living.
  for (QWidget* part : widget->findChildren<QWidget*>())
    if (Controls().contains(part)) part->setParent(nullptr);
  delete widget;
}

QWidget* Control::Widget() const { return inside_->widget; }

std::string Control::Text() const { Lacks(*this, "text"); }
void Control::SetText(const std::string&) { Lacks(*this, "text"); }
std::vector<std::string> Control::Items() const { Lacks(*this, "items"); }
void Control::SetItems(std::vector<std::string>, int) { Lacks(*this, "items"); }
int Control::Value() const { Lacks(*this, "value"); }
void Control::SetValue(int) { Lacks(*this, "value"); }
void Control::SetRange(int, int) { Lacks(*this, "range"); }
void Control::SetReadOnly(bool) { Lacks(*this, "text to type"); }
void Control::SetAlign(int) { Lacks(*this, "alignment"); }
int Control::Top() const { Lacks(*this, "lines"); }
void Control::SetTop(int) { Lacks(*this, "lines"); }
void Control::SelectAll() { Lacks(*this, "text to select"); }

void Control::Click() {
  const Handling running(this);
  if (const auto call = OnClick) call();
}

Control& Control::Add(Item item) {
  Table one;
  one.margin = 0;
  one.Build(*this, *this, {{std::move(item)}});
  Control& control = *one.lines.at(0).at(0).control;
  const Size size = one.Needed();
  control.SetBounds(Rect::Box(0, 0, size.width, size.height));
  return control;
}

Control* Control::Parent() const {
  return inside_->widget->isWindow() ? nullptr : ControlOf(inside_->widget->parentWidget());
}

void Control::SetParent(Control* parent) {
  inside_->widget->setParent(parent ? parent->inside_->container.data() : nullptr);
  // Shown only when the whole object is there: its events would reach an unfinished one.
  Post(Id(), [this] { inside_->Show(); });
}

Form* Control::ParentForm() {
  for (Control* c = this; c; c = c->Parent())
    if (auto* form = dynamic_cast<Form*>(c)) return form;
  return nullptr;
}

Rect Control::Bounds() const {
  const QRect r = inside_->widget->geometry();
  return Rect::Box(r.x(), r.y(), r.width(), r.height());
}

void Control::SetBounds(const Rect& b) {
  constexpr int kWidest = 16384, kHighest = 8192;  // sizes come from files too, and a pane keeps all of its picture
  inside_->widget->setGeometry(b.left, b.top, std::clamp(b.Width(), 0, kWidest), std::clamp(b.Height(), 0, kHighest));
  inside_->CheckSize();
}

Rect Control::ClientRect() const { return {0, 0, inside_->container->width(), inside_->container->height()}; }

void Control::SetFill(bool fill) {
  inside_->fill = fill;
  if (Control* const parent = Parent(); fill && parent) SetBounds(parent->ClientRect());
}

Point Control::ToScreen(Point p) const {
  const QPoint at = inside_->container->mapToGlobal(QPoint(p.x, p.y));
  return {at.x(), at.y()};
}

Point Control::ToClient(Point screen) const {
  const QPoint at = inside_->container->mapFromGlobal(QPoint(screen.x, screen.y));
  return {at.x(), at.y()};
}

Point Control::MousePoint() const {
  const QPoint at = mouse.value_or(QCursor::pos());
  return ToClient({at.x(), at.y()});
}

bool Control::Visible() const { return inside_->visible; }

void Control::SetVisible(bool visible) {
  const bool changed = inside_->visible != visible;
  inside_->visible = visible;
  inside_->widget->setVisible(visible);
  if (changed) inside_->Arrange();
}

bool Control::Enabled() const { return !inside_->widget->testAttribute(Qt::WA_ForceDisabled); }
void Control::SetEnabled(bool enabled) { inside_->widget->setEnabled(enabled); }

bool Control::Focused() const {
  const QWidget* const focus = inside_->widget->window()->focusWidget();
  return focus && ControlOf(focus) == this;
}

void Control::SetFocus() {
  inside_->Show();
  inside_->widget->setFocus();
}

void Control::BringToFront() { inside_->widget->raise(); }

Color Control::BackColor() const {
  if (inside_->back) return *inside_->back;
  const Control* const parent = Parent();
  return parent ? parent->BackColor() : kButtonFace;
}

void Control::SetBackColor(Color color) {
  inside_->back = color;
  inside_->ApplyLook();
  Invalidate();
}

const Font& Control::GetFont() const {
  if (inside_->font) return *inside_->font;
  const Control* const parent = Parent();
  return parent ? parent->GetFont() : StandardFont();
}

void Control::SetFont(const Font& font) {
  inside_->font = font;
  inside_->ApplyLook();
  inside_->Arrange();
  Invalidate();
}

void Control::SetCursor(Cursor cursor) {
  if (cursor == Cursor::Default)
    inside_->widget->unsetCursor();
  else
    inside_->widget->setCursor(cursor == Cursor::Hand ? Qt::PointingHandCursor : Qt::ArrowCursor);
}

void Control::SetHint(const std::string& hint) {
  const QString text = ToQt(hint);
  inside_->widget->setToolTip(Qt::mightBeRichText(text) ? Qt::convertFromPlainText(text) : text);
}

void Control::SetPopup(MenuItem* menu) { inside_->popup = menu ? menu->Id() : 0; }

void Control::Invalidate() { inside_->widget->update(); }

void Control::Repaint() {
  inside_->Show();
  inside_->PaintAll();
  inside_->Flush();
}

Canvas Control::Picture() {
  inside_->PaintAll();
  return CanvasOf(inside_->widget->grab().toImage());
}

void Control::MouseDown(const Mouse& m) {
  if (const auto call = OnMouseDown) call(m);
}
void Control::MouseMove(const Mouse& m) {
  if (const auto call = OnMouseMove) call(m);
}
void Control::MouseUp(const Mouse& m) {
  if (const auto call = OnMouseUp) call(m);
}
void Control::MouseEnter() {
  if (const auto call = OnMouseEnter) call();
}
void Control::MouseLeave() {
  if (const auto call = OnMouseLeave) call();
}
void Control::DblClick() {
  if (const auto call = OnDblClick) call();
}
bool Control::Wheel(int lines, unsigned shift) {
  const auto call = OnWheel;
  return call && call(lines, shift);
}
void Control::KeyDown(int& key, unsigned shift) {
  if (const auto call = OnKeyDown) call(key, shift);
}
void Control::KeyUp(int& key, unsigned shift) {
  if (const auto call = OnKeyUp) call(key, shift);
}
void Control::KeyPress(char32_t& character) {
  if (const auto call = OnKeyPress) call(character);
}
void Control::Resize() {
  if (const auto call = OnResize) call();
}

}  // namespace ui
