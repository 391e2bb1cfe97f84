#pragma once
// How code without windows waits, runs timers and reaches the graphical thread: the one that called main().
// The toolkit drives it from its message loop; tests drive it with Clock::Advance.
#include <cstdint>
#include <functional>
#include <limits>
#include <memory>

namespace Loop {

using Work = std::function<void()>;

bool OnMainThread();
void Post(Work work);         // from any thread: runs soon on the graphical thread, in order
void Pump();                  // on the graphical thread: everything that waits; elsewhere nothing
void Wait(int milliseconds);  // the same, for as long as that; elsewhere a plain sleep

// Calls its work again and again on the graphical thread, which also makes and frees it. Never inside itself;
// other timers go on while its work pumps.
class Timer {
 public:
  Timer(int milliseconds, Work work);
  ~Timer();
  Timer(const Timer&) = delete;
  Timer& operator=(const Timer&) = delete;
  bool Enabled() const;
  void SetEnabled(bool enabled);  // from false to true: a whole interval from now
  void SetInterval(int milliseconds);

  struct State;

 private:
  std::shared_ptr<State> state_;
};

// For whoever has the message loop. `pump` handles all its waiting events, and `wake`, which any thread may call,
// makes it call RunDue after that many milliseconds.
struct Host {
  Work pump;
  std::function<void(int milliseconds)> wake;
};
void SetHost(Host host);
// Posted work and due timers, once; answers the milliseconds until the next, -1: there is none. After `longest`
// milliseconds no more of the posted work is begun, so that the host can let the user in between.
int RunDue(int longest = std::numeric_limits<int>::max());

}  // namespace Loop
