#pragma once
// Inside the toolkit: the one way from Qt into the program. It catches errors, counts what is running, and lets nothing
// be freed under a caller's feet.
#include <exception>

#include "toolkit/Application.h"
#include "toolkit/Types.h"

class QKeyEvent;
class QWidget;

namespace ui {

class Control;
class Form;

// While one lives, an event is running: released components stay, and a modal form that got its result closes when the
// last one inside it has ended.
struct Gate {
  Gate() { ++depth; }
  ~Gate();
  Gate(const Gate&) = delete;
  Gate& operator=(const Gate&) = delete;

  // A call from Qt. False: it threw, and the error is reported.
  template <class Body>
  static bool Call(Component* sender, Body&& body) {
    const Handle id = sender ? sender->Id() : 0;
    Gate running;
    try {
      body();
      return true;
    } catch (const std::exception& error) {
      Report(Find(id), error);
      return false;
    }
  }

  static void Report(Component* sender, const std::exception& error);
  static void Release(Component* component);
  static void FreeReleased();               // those that nothing uses any more
  static bool InUse(Component* component);  // it holds the component of a Busy

  static bool RouteKey(QWidget* receiver, QKeyEvent& event);  // true: used

  static inline int depth = 0;
  static inline int loop = 0;             // the depth of the message loop that runs: of the program, a dialog or a Busy
  static inline bool forms_wait = false;  // one of them waits for the end of events to close
};

// One of a component's events that Qt brings.
template <class... A>
void Fire(Component& sender, const std::function<void(A...)>& event, A... arguments) {
  if (!event || sender.Freeing()) return;
  const auto call = event;  // the handler may put another in its place
  Gate::Call(&sender, [&] { call(arguments...); });
}

bool Holds(const Component* above, Component* c);  // it is c, or c belongs to it or stands in it
void CloseWaitingForms();
Form* TopForm();                            // in which the user works, also while the program has no focus
Control* ControlOf(const QWidget* widget);  // whose widget this is, or the nearest around it in its window
const Font& StandardFont();                 // 16 high at 96 dots per inch

}  // namespace ui
