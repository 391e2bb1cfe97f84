#include "foundation/threads/ToMyThread.h"

#include <atomic>
#include <chrono>
#include <future>
#include <thread>
#include <utility>

#include "foundation/Guard.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"

void WaitWithMessages(int milliseconds) { Loop::Wait(milliseconds); }

struct ToMyThread::Signals::State {
  std::atomic<bool> stop{false};
  std::atomic<std::int64_t> beat{Clock::Ticks()};
  std::promise<void> end;
  std::shared_future<void> ended{end.get_future()};
};

bool ToMyThread::Signals::Stopping() const { return state_->stop; }
void ToMyThread::Signals::Beat() { state_->beat = Clock::Ticks(); }

ToMyThread::ToMyThread(Execute execute) : execute_(std::move(execute)) {
  signals_.state_ = std::make_shared<Signals::State>();
}

ToMyThread::~ToMyThread() { WaitForEnd(); }

void ToMyThread::Start() {
  if (!execute_) return;
  std::thread([execute = std::exchange(execute_, {}), signals = signals_]() mutable {
    Guard("ToMyThread.Execute", [&] { execute(signals); });
    execute = {};  // what the work holds is gone before anyone hears of its end
    signals.state_->end.set_value();
  }).detach();
}

bool ToMyThread::WaitForEnd() {
  // Counted from the first time it was asked. A thread needs real time, also where a test holds the clock.
  const auto now = std::chrono::steady_clock::now();
  if (!signals_.state_->stop.exchange(true)) limit_ = now + std::chrono::seconds(3);
  if (execute_) return true;  // never started
  while (!Ended() && std::chrono::steady_clock::now() < limit_) {
    Loop::Pump();
    signals_.state_->ended.wait_for(std::chrono::milliseconds(1));
  }
  return Ended();
}

bool ToMyThread::Ended() const {
  return signals_.state_->ended.wait_for(std::chrono::seconds(0)) == std::future_status::ready;
}

std::int64_t ToMyThread::SinceBeat() const { return Clock::Ticks() - signals_.state_->beat; }
