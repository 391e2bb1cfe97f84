#include "toolkit/testing/Testing.h"

#include <private/qguiapplication_p.h>
#include <qpa/qplatformdialoghelper.h>
#include <qpa/qplatformnativeinterface.h>
#include <qpa/qplatformtheme.h>
#include <qpa/qwindowsysteminterface.h>
#include <QApplication>
#include <QElapsedTimer>
#include <QFontDatabase>
#include <QInputMethodQueryEvent>
#include <QJsonArray>
#include <QJsonObject>
#include <QWidget>
#include <QWindow>
#include <algorithm>
#include <utility>

#include "toolkit/Application.h"
#include "toolkit/inner/Fonts.h"
#include "toolkit/inner/Gate.h"

// Qt exports them for its own tests: events as the window system would send them.
void qt_handleMouseEvent(QWindow* window, const QPointF& local, const QPointF& global, Qt::MouseButtons state,
                         Qt::MouseButton button, QEvent::Type type, Qt::KeyboardModifiers modifiers, int timestamp);
void qt_handleKeyEvent(QWindow* window, QEvent::Type type, int key, Qt::KeyboardModifiers modifiers,
                       const QString& text, bool repeat, ushort count);

namespace ui {
namespace {

int now = 0;  // time stamps of clicks: those less than 400 ms apart are double clicks
Qt::MouseButtons down;
Point last;  // of the mouse, on the screen

// The window system sends events only to a window that is on the screen; an active one gets the keys. Null: the
// control has gone meanwhile, or its window is closed.
QWindow* Ready(const Control& control) {
  const Handle id = control.Id();
  QWidget* const window = control.Widget()->window();
  const auto still_there = [&] { return Application::ProcessMessages(), Find(id) && window->isVisible(); };
  QElapsedTimer timer;
  timer.start();
  for (qint64 asked = -1000; still_there();) {
    const bool exposed = window->windowHandle() && window->windowHandle()->isExposed();
    if ((exposed && (window->isActiveWindow() || QApplication::activePopupWidget())) || timer.elapsed() > 5000)
      return window->windowHandle();
    // A window manager that is behind gives the focus back to a window that has gone meanwhile: ask again.
    if (exposed && timer.elapsed() - asked > 200) {
      window->activateWindow();
      asked = timer.elapsed();
    }
  }
  return nullptr;
}

Qt::KeyboardModifiers KeysOf(unsigned shift) {
  Qt::KeyboardModifiers keys;
  if (shift & kShift) keys |= Qt::ShiftModifier;
  if (shift & kAlt) keys |= Qt::AltModifier;
  if (shift & kCtrl) keys |= Qt::ControlModifier;
  return keys;
}

void MouseEvent(Control& control, Point p, QEvent::Type type, unsigned button) {
  QWindow* const window = Ready(control);
  if (!window) return;
  const Qt::MouseButton which = button & kRightButton    ? Qt::RightButton
                                : button & kMiddleButton ? Qt::MiddleButton
                                : button                 ? Qt::LeftButton
                                                         : Qt::NoButton;
  if (type == QEvent::MouseButtonPress) down |= which;
  if (type == QEvent::MouseButtonRelease) down &= ~Qt::MouseButtons(which);
  last = control.ToScreen(p);
  const QPointF global(last.x, last.y);
  qt_handleMouseEvent(window, window->mapFromGlobal(global), global, down, which, type, {}, ++now);
  Application::ProcessMessages();
}

int QtKey(int key) {
  static constexpr std::pair<int, int> kKeys[] = {{kBackspace, Qt::Key_Backspace},
                                                  {kTab, Qt::Key_Tab},
                                                  {kEnter, Qt::Key_Return},
                                                  {kEscape, Qt::Key_Escape},
                                                  {kPageUp, Qt::Key_PageUp},
                                                  {kPageDown, Qt::Key_PageDown},
                                                  {kEnd, Qt::Key_End},
                                                  {kHome, Qt::Key_Home},
                                                  {kLeft, Qt::Key_Left},
                                                  {kUp, Qt::Key_Up},
                                                  {kRight, Qt::Key_Right},
                                                  {kDown, Qt::Key_Down},
                                                  {kInsert, Qt::Key_Insert},
                                                  {kDelete, Qt::Key_Delete}};
  if (key >= kF1 && key <= kF12) return Qt::Key_F1 + key - kF1;
  const auto found = std::ranges::find(kKeys, key, &std::pair<int, int>::first);
  return found == std::end(kKeys) ? key : found->second;
}

QString TextOf(int key, unsigned shift) {
  if (shift & (kAlt | kCtrl)) return {};
  if (key >= 'A' && key <= 'Z') return QChar(shift & kShift ? key : key + 32);
  const bool typed = (key >= '0' && key <= '9') || key == kSpace || key == kEnter || key == kEscape ||
                     key == kBackspace || key == kTab;
  return typed ? QString(QChar(key)) : QString();
}

void KeyEvents(Form& form, int key, Qt::KeyboardModifiers modifiers, const QString& text, int repeats = 0) {
  for (int i = 0; i <= repeats + 1; ++i) {
    const Handle id = form.Id();
    QWindow* const window = Ready(form);
    if (!window) return;
    qt_handleKeyEvent(window, i <= repeats ? QEvent::KeyPress : QEvent::KeyRelease, key, modifiers, text,
                      i > 0 && i <= repeats, 1);
    Application::ProcessMessages();
    if (!Find(id) || !form.Visible()) return;  // the key has closed it
  }
}

// A desktop's file dialog that only notes that it was to be seen.
struct DesktopsFileDialog : QPlatformFileDialogHelper {
  explicit DesktopsFileDialog(bool& seen) : seen_(seen) {}
  bool show(Qt::WindowFlags, Qt::WindowModality, QWindow*) override { return seen_ = true, false; }
  void exec() override {}
  void hide() override {}
  bool defaultNameFilterDisables() const override { return false; }
  void setDirectory(const QUrl&) override {}
  QUrl directory() const override { return {}; }
  void selectFile(const QUrl&) override {}
  QList<QUrl> selectedFiles() const override { return {}; }
  void setFilter() override {}
  void selectNameFilter(const QString&) override {}
  QString selectedNameFilter() const override { return {}; }

 private:
  bool& seen_;
};

}  // namespace

bool ShowsDesktopsFileDialog(const std::function<void()>& ask) {
  struct : QPlatformTheme {
    bool usePlatformNativeDialog(DialogType type) const override { return type == FileDialog; }
    QPlatformDialogHelper* createPlatformDialogHelper(DialogType) const override {
      return new DesktopsFileDialog(seen);
    }
    mutable bool seen = false;
  } theme;
  QPlatformTheme* const before = std::exchange(QGuiApplicationPrivate::platform_theme, &theme);
  ask();
  QGuiApplicationPrivate::platform_theme = before;
  return theme.seen;
}

bool SetScreens(const std::vector<Rect>& screens) {
  using Function = void (*)(const QJsonObject&, QPlatformNativeInterface*);  // of the offscreen platform
  QPlatformNativeInterface* const platform = QGuiApplication::platformNativeInterface();
  const auto configure = reinterpret_cast<Function>(platform->nativeResourceForIntegration("setConfiguration"));
  if (!configure) return false;
  QJsonArray list;
  for (const Rect& r : screens)  // the first one keeps its name
    list.append(QJsonObject{{"name", list.empty() ? QString() : QString::number(list.size())},
                            {"x", r.left},
                            {"y", r.top},
                            {"width", r.Width()},
                            {"height", r.Height()},
                            {"logicalDpi", 96},
                            {"logicalBaseDpi", 96},
                            {"dpr", 1}});
  configure({{"screens", list}}, platform);
  return true;
}

void MinimizeByDesktop(Form& window) {
  window.Widget()->setWindowState(window.Widget()->windowState() | Qt::WindowMinimized);
}

bool UsesInputMethod(const Control& control) {
  QInputMethodQueryEvent query(Qt::ImEnabled);
  QCoreApplication::sendEvent(control.Widget(), &query);
  return query.value(Qt::ImEnabled).toBool();
}

bool HasChineseFont() {
  return QFontDatabase::families(QFontDatabase::TraditionalChinese).contains(QtFont({}).family());
}

void Press(Form& form, int key, unsigned shift) {
  const bool back = key == kTab && shift & kShift;
  KeyEvents(form, back ? static_cast<int>(Qt::Key_Backtab) : QtKey(key), KeysOf(shift), TextOf(key, shift));
}

void Hold(Form& form, int key, int repeats) { KeyEvents(form, QtKey(key), {}, TextOf(key, 0), repeats); }

void Type(Form& form, const std::string& text) {
  const Handle id = form.Id();
  for (const char32_t c : QString::fromStdString(text).toUcs4()) {
    if (!Find(id)) return;
    const QString typed = QString::fromUcs4(&c, 1);
    KeyEvents(form, c < 128 ? typed.toUpper()[0].unicode() : 0, {}, typed);
  }
}

void MousePress(Control& control, Point p, unsigned button) {
  now += 1000;
  MouseEvent(control, p, QEvent::MouseButtonPress, button);
}
void MouseDrag(Control& control, Point p) { MouseEvent(control, p, QEvent::MouseMove, 0); }
void MouseRelease(Control& control, Point p, unsigned button) {
  MouseEvent(control, p, QEvent::MouseButtonRelease, button);
}

void MouseClick(Control& control, Point p, unsigned button) {
  const Handle id = control.Id();
  MousePress(control, p, button);
  if (Find(id)) MouseRelease(control, p, button);
}

void MouseDblClick(Control& control, Point p) {
  const Handle id = control.Id();
  MouseClick(control, p);
  for (const auto type : {QEvent::MouseButtonPress, QEvent::MouseButtonRelease})
    if (Find(id)) MouseEvent(control, p, type, kLeftButton);
}

void MouseClickAgain(Form& window) {
  const Handle id = window.Id();
  MouseEvent(window, window.ToClient(last), QEvent::MouseButtonPress, kLeftButton);
  if (Find(id)) MouseEvent(window, window.ToClient({last.x + 1, last.y}), QEvent::MouseMove, 0);  // as a hand does
  if (Find(id)) MouseEvent(window, window.ToClient(last), QEvent::MouseButtonRelease, kLeftButton);
}

void MouseWheel(Control& control, Point p, int lines, unsigned shift) {
  QWindow* const window = Ready(control);
  if (!window) return;
  const Point screen = control.ToScreen(p);
  const QPointF global(screen.x, screen.y);
  QWindowSystemInterface::handleWheelEvent(window, window->mapFromGlobal(global), global, {}, {0, 120 * lines},
                                           KeysOf(shift));
  Application::ProcessMessages();
}

DesktopScale::DesktopScale(int percent) { const_cast<Font&>(StandardFont()).height = 16 * percent / 100; }
DesktopScale::~DesktopScale() { const_cast<Font&>(StandardFont()).height = 16; }

}  // namespace ui
