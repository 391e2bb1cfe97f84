#pragma once
// Inside the toolkit: the one way from Qt into the program. It catches errors, counts what is running, and lets nothing
// be freed under a caller's feet.
#include <exception>
#include <functional>

#include "toolkit/Application.h"

namespace ui {

struct Gate {
  // While one lives, an event is running: released components stay, and a modal form that got its result closes
  // when the last one inside it ends.
  Gate();
  ~Gate();
  Gate(const Gate&) = delete;
  Gate& operator=(const Gate&) = delete;

  // A call from Qt: runs `body` for a component that is not being freed. False: it threw.
  template <class Body>
  static bool Call(Component* sender, Body&& body) {
    Gate running;
    try {
      body();
      return true;
    } catch (const std::exception& error) {
      Report(sender, error);
      return false;
    }
  }

  static void Report(Component* sender, const std::exception& error);
  static int Depth();                    // how many are alive
  static void Release(Component* what);  // freed when none is
  static std::function<void()> after;    // runs whenever one has ended
};

}  // namespace ui
