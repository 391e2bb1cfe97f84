#include "toolkit/Timer.h"

#include "toolkit/inner/Gate.h"

namespace ui {

Timer::Timer(Component* owner, int interval, std::function<void()> event)
    : Component(owner), OnTimer(std::move(event)), timer_(interval, [this] { Fire(*this, OnTimer); }) {
  timer_.SetEnabled(static_cast<bool>(OnTimer));
}

bool Timer::Enabled() const { return timer_.Enabled(); }
void Timer::SetEnabled(bool enabled) { timer_.SetEnabled(enabled); }
void Timer::SetInterval(int milliseconds) { timer_.SetInterval(milliseconds); }

}  // namespace ui
