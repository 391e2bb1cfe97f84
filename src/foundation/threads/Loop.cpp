#include "foundation/threads/Loop.h"

#include <algorithm>
#include <deque>
#include <mutex>
#include <thread>
#include <vector>

#include "foundation/time/Clock.h"

struct Loop::Timer::State {
  int interval = 0;
  Work work;
  std::int64_t due = 0;
  bool enabled = false, running = false;
};

namespace {
const std::thread::id main_thread = std::this_thread::get_id();

std::mutex mutex;  // guards posted and host
std::deque<Loop::Work> posted;
Loop::Host host;

std::vector<std::weak_ptr<Loop::Timer::State>> timers;  // graphical thread only

void Wake(int milliseconds) {
  std::function<void(int)> wake;
  {
    const std::lock_guard lock(mutex);
    wake = host.wake;
  }
  if (wake) wake(milliseconds);
}

int UntilNext() {  // milliseconds until something is due; -1: nothing waits
  {
    const std::lock_guard lock(mutex);
    if (!posted.empty()) return 0;
  }
  std::int64_t next = -1;
  for (const auto& timer : timers)
    if (const auto t = timer.lock(); t && t->enabled && !t->running) next = next < 0 ? t->due : std::min(next, t->due);
  return next < 0 ? -1 : static_cast<int>(std::max<std::int64_t>(0, next - Clock::Ticks()));
}

// Work may run a message loop of its own, a dialog for one: what else waits must not wait for its end.
void WakeForRest() {
  if (const int next = UntilNext(); next >= 0) Wake(next);
}

void PumpHost() {
  Loop::Work pump;
  {
    const std::lock_guard lock(mutex);
    pump = host.pump;
  }
  if (pump) pump();
}
}  // namespace

bool Loop::OnMainThread() { return std::this_thread::get_id() == main_thread; }

void Loop::Post(Work work) {
  {
    const std::lock_guard lock(mutex);
    posted.push_back(std::move(work));
  }
  Wake(0);
}

void Loop::Pump() {
  if (!OnMainThread()) return;
  PumpHost();
  RunDue();
}

void Loop::Wait(int milliseconds) {
  if (!OnMainThread()) return std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds));
  if (Clock::IsSet()) {
    Pump();
    return Clock::Advance(milliseconds);
  }
  for (const std::int64_t end = Clock::Ticks() + milliseconds; Clock::Ticks() < end;) {
    PumpHost();
    RunDue(20);  // there may be more than can be done while the user waits
    std::this_thread::sleep_for(std::chrono::milliseconds(1));
  }
}

Loop::Timer::Timer(int milliseconds, Work work) : state_(std::make_shared<State>()) {
  state_->interval = std::max(1, milliseconds);
  state_->work = std::move(work);
  timers.push_back(state_);
  SetEnabled(true);
}

Loop::Timer::~Timer() { state_->enabled = false; }

bool Loop::Timer::Enabled() const { return state_->enabled; }

void Loop::Timer::SetEnabled(bool enabled) {
  if (enabled == state_->enabled) return;
  state_->enabled = enabled;
  state_->due = Clock::Ticks() + state_->interval;
  if (enabled) Wake(state_->interval);
}

void Loop::Timer::SetInterval(int milliseconds) {
  state_->interval = std::max(1, milliseconds);
  state_->due = Clock::Ticks() + state_->interval;
  if (state_->enabled) Wake(state_->interval);
}

void Loop::SetHost(Host new_host) {
  {
    const std::lock_guard lock(mutex);
    host = std::move(new_host);
  }
  Wake(0);
}

int Loop::RunDue(int longest) {
  const std::int64_t end = Clock::Ticks() + longest;
  std::size_t waiting = 0;  // what is posted on the way has its turn in the next round
  {
    const std::lock_guard lock(mutex);
    waiting = posted.size();
  }
  for (; waiting > 0; --waiting) {
    Work work;
    {
      const std::lock_guard lock(mutex);
      if (posted.empty()) break;
      work = std::move(posted.front());
      posted.pop_front();
    }
    WakeForRest();
    work();
    if (Clock::Ticks() > end) break;
  }
  // One round: the timers that are due now, the earliest first. A timer that is late is called once.
  std::vector<std::shared_ptr<Timer::State>> due;
  for (const auto& timer : timers)
    if (auto t = timer.lock(); t && t->enabled && !t->running && t->due <= Clock::Ticks()) due.push_back(std::move(t));
  std::ranges::stable_sort(due, {}, &Timer::State::due);
  for (const auto& t : due) {
    if (!t->enabled || t->running || t->due > Clock::Ticks()) continue;  // changed by one before it
    struct Running {
      Timer::State& t;
      explicit Running(Timer::State& t) : t(t) {
        t.running = true;
        t.due += t.interval;  // now, since its work may set another time
      }
      ~Running() {
        t.running = false;
        if (t.due <= Clock::Ticks()) t.due = Clock::Ticks() + t.interval;
      }
    } running(*t);
    WakeForRest();
    t->work();
  }
  std::erase_if(timers, [](const auto& timer) { return timer.expired(); });
  return UntilNext();
}
