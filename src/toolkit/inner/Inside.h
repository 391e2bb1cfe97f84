#pragma once
// Inside the toolkit: what a control keeps about its widget.
#include <QMargins>
#include <QObject>
#include <QPointer>
#include <QWidget>
#include <optional>

#include "toolkit/Control.h"
#include "toolkit/Form.h"
#include "toolkit/inner/Gate.h"
#include "toolkit/inner/Layout.h"

class QMouseEvent;
class QWheelEvent;

namespace ui {

struct Control::Inside : QObject {  // watches the widget's events
  Inside(Control& control, QWidget* widget);

  Control& self;
  QPointer<QWidget> widget;
  QPointer<QWidget> container;  // where controls inside stand; the widget itself in most
  QMargins frame;               // around the container: the menu of a form, the border of a child window
  Table table;                  // the rows inside, if any

  // What sort of control it is.
  bool native = false;              // its widget handles the mouse and the keys that no handler used
  bool clicks = true;               // a press and a release on it are a click
  bool wide = false, tall = false;  // grows with the form
  bool button = false;
  int result = 0;                 // of a button
  std::function<Size()> natural;  // the size that it needs; without one the widget's hint
  std::function<void()> sized;    // before Resize
  std::function<void()> shown;
  std::function<void()> needs_changed;  // of a window: its rows need another size
  std::function<void()> paint;          // what Invalidate has put off

  std::optional<ui::Color> back;
  std::optional<ui::Font> font;
  bool visible = true, fill = false;
  Handle popup = 0;
  Handle focused = 0;  // of a form: the control that had the focus last

  void Build(Component& owner, const Rows& rows);  // the rows inside
  void Drag(int dx);                               // of a splitter
  void Watch(QWidget* part);                       // a widget inside that takes events of its own
  void CheckSize();                                // after a change of the size or the frame
  void Show();                                     // once the parent is seen and the control complete
  void Arrange();                                  // after a change of what it needs: the rows in which it stands
  void ApplyLook();
  void PaintAll();  // in it, what Invalidate has put off
  void Flush();     // on the screen when it returns

 private:
  bool eventFilter(QObject* object, QEvent* event) override;
  bool Mouse(QMouseEvent& event);
  bool Wheel(QWheelEvent& event);
  void FocusIn();
  MenuItem* Popup() const;  // its own; for a pane or a panel else that of what it stands in

  Size size_{-1, -1};
  bool pressed_ = false, second_ = false;
  int wheel_ = 0;
};

unsigned ShiftOf(Qt::KeyboardModifiers keys);
QScreen* ScreenOf(const QRect& window);  // that shows most of it; the first one when none shows anything
QRect RoomOn(const QScreen* screen);     // without the desktop's bars

inline QString ToQt(const std::string& text) { return QString::fromStdString(text); }
inline std::string FromQt(const QString& text) { return text.toStdString(); }

}  // namespace ui
