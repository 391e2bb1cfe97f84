#pragma once
// Inside the toolkit: the one way from Qt into the program, and the one owner of closing and freeing. It knows whose
// events and whose loops are running, catches their errors, and lets nothing go under a caller's feet.
#include <exception>

#include "toolkit/Application.h"
#include "toolkit/Types.h"

class QEvent;
class QKeyEvent;
class QWidget;

namespace ui {

class Control;
class Form;

struct Gate {
  // A call from Qt. False: it threw, and the error is reported.
  template <class Body>
  static bool Call(Component* sender, Body&& body) {
    const Handle id = sender ? sender->Id() : 0;
    const Handling running(sender);
    try {
      body();
      return true;
    } catch (const std::exception& error) {
      Report(Find(id), error);
      return false;
    }
  }
  static void Report(Component* sender, const std::exception& error);
  static bool RouteKey(QWidget* receiver, QKeyEvent& event);  // true: used
  static bool HoldsBack(QEvent& event);  // of a window. True: it is meant for a dialog that is about to be shown
  static bool IsStray(const QEvent& event);  // of a window. True: nobody means it for what it would reach
  static void SceneChanged();                // something else may lie under the mouse

  static bool Running(const Component& component);  // an event or a loop of it, or of something in it
  static void Release(Component& component);
  static void FreeReleased();  // those that nothing uses any more; none while an event runs

  // A form is asked once, and closes when nothing in it works or waits any more. Dialogs above it end as cancelled.
  static void CloseSoon(Form& form);  // asked when the running event has returned, if it still has a result
  static void CloseNow(Form& form);
  static bool MustClose(const Form& form);  // it has agreed, or was cancelled
  static bool Goes(Form& form);             // it, or a form that it stands in, must close or is being freed
  static void StayOpen(const Form& form);
  static void RunModal(Form& form, Form* below);  // shows it, and returns when it has closed
  static bool IsModal(const Form& form);
  static Form* TopModal();
  static void Settle();  // takes the steps of closing whose time has come
};

// One of a component's events that Qt brings.
template <class... A>
void Fire(Component& sender, const std::function<void(A...)>& event, A... arguments) {
  if (!event || sender.Freeing()) return;
  const auto call = event;  // the handler may put another in its place
  Gate::Call(&sender, [&] { call(arguments...); });
}

bool IsRepeat(const QKeyEvent& event);       // of a key that is held
bool IsStrayRepeat(const QKeyEvent& event);  // it would give a command again

// For a caller who waits for a window and must find all as he left it: keys, sockets, timers and posted work wait.
void HearWindowSystem();
void FreeReleasedSoon();                    // from the message loop
Form* TopForm();                            // in which the user works, also while the program has no focus
Control* ControlOf(const QWidget* widget);  // whose widget this is, or the nearest around it in its window
const Font& StandardFont();                 // 16 high at 96 dots per inch

}  // namespace ui
