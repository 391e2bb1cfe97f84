#pragma once
// Worker threads that the graphical thread watches, and waits that keep the windows alive. Timers and events may run
// inside such a wait.
#include <chrono>
#include <cstdint>
#include <functional>
#include <memory>

void WaitWithMessages(int milliseconds);

// A worker that does not end within 3 s of being asked is left behind. So its work holds all that it uses by value or
// shared pointer, and touches nothing shared once it is told to stop.
class ToMyThread {
 public:
  class Signals {  // between the worker and its watcher; lives as long as either
   public:
    bool Stopping() const;  // asked on every pass; answering true ends the work
    void Beat();            // on every pass

   private:
    friend class ToMyThread;
    struct State;
    std::shared_ptr<State> state_;
  };
  using Execute = std::function<void(Signals&)>;

  explicit ToMyThread(Execute execute);  // runs from Start on
  ~ToMyThread();                         // WaitForEnd
  ToMyThread(const ToMyThread&) = delete;
  ToMyThread& operator=(const ToMyThread&) = delete;

  void Start();
  bool WaitForEnd();  // asks it to stop and waits, handling messages; false: it did not end and is left behind
  bool Ended() const;
  std::int64_t SinceBeat() const;  // milliseconds since its last pass, at first since it was made

 private:
  Execute execute_;
  Signals signals_;
  std::chrono::steady_clock::time_point limit_;  // of the patience with it, once it was asked to stop
};
