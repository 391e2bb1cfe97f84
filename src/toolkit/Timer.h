#pragma once
// A timer that belongs to a component. In tests Clock::Advance drives it.
#include <functional>

#include "foundation/threads/Loop.h"
#include "toolkit/Component.h"

namespace ui {

class Timer : public Component {
 public:
  explicit Timer(Component* owner, int interval = 1000, std::function<void()> event = {});  // runs if it has one
  bool Enabled() const;
  void SetEnabled(bool enabled);
  void SetInterval(int milliseconds);
  std::function<void()> OnTimer;  // never inside itself; other timers run while it pumps

 private:
  Loop::Timer timer_;
};

}  // namespace ui
