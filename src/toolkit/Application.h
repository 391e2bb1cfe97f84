#pragma once
// The program's start and its message loop. The constructor makes ProcessMessages the pump behind Loop::Wait; threads
// never pump, they Post.
#include <exception>
#include <functional>
#include <string>

#include "toolkit/Component.h"

namespace ui {

class Application {  // one object in main(), before any component
 public:
  Application(int& argc, char** argv, const std::string& title);
  ~Application();
  Application(const Application&) = delete;
  Application& operator=(const Application&) = delete;
  static int Run();
  static void Terminate();
  static void ProcessMessages();  // all that waits: events, messages, timers, sockets
  // Errors that reach the message loop. Without one they go to the standard error stream.
  static std::function<void(Component* sender, const std::exception&)> OnException;
};

// Around every loop that pumps. While it lives, the forms above its component stay: closing asks OnCloseQuery as
// always; when that allows it, open dialogs end as cancelled, and the form closes once the loop has returned.
class Busy {
 public:
  explicit Busy(Component& component);
  ~Busy();
  Busy(const Busy&) = delete;
  Busy& operator=(const Busy&) = delete;
};

}  // namespace ui
