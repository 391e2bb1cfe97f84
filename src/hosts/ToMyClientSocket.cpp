#include "hosts/ToMyClientSocket.h"

#include <algorithm>

#include "foundation/Guard.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"

namespace {

constexpr int kAttemptSpacing = 15'000;

// Through a copy: the handler may free the socket, and the event with it.
template <class... A>
void Tell(std::function<void(A...)> event, A... arguments) {
  if (event) event(arguments...);
}

}  // namespace

int ParseTimeOfDay(std::string_view text) {
  TArrayOfString fields = Split(text, ":");
  fields.resize(3);
  return RoundToInteger(ParseInt(fields[0], 0) * 3600.0 + ParseInt(fields[1], 0) * 60.0 +
                        ParseFloat(fields[2]).value_or(0));
}

ToMyClientSocket::ToMyClientSocket(ui::Component* owner, std::string name)
    : Component(owner, std::move(name)), next_attempt_(Clock::Ticks()) {
  socket_.OnConnect = [this] {
    next_attempt_ = Clock::Ticks() + kAttemptSpacing;
    Tell(OnConnect);
  };
  socket_.OnRead = [this] { Tell(OnRead); };
  socket_.OnDisconnect = [this] {
    next_attempt_ = Clock::Ticks();
    Tell(OnDisconnect);
  };
  socket_.OnError = [this](int code) {
    Guard(Format("ToMyClientSocket.doOnError: iErrorCode=%d, %s:%d", code, GetHost(), GetPort()),
          [&] { Tell(OnError, code); });
  };
}

void ToMyClientSocket::SetWindow(std::string_view start, std::string_view end) {
  start_ = ParseTimeOfDay(start), end_ = ParseTimeOfDay(end);
}

ToMyClientSocket::Window ToMyClientSocket::GetWindowState() const {
  const Civil now = Clock::Split(Clock::Now());
  const int second = TGxDTU::SecondsOf(now.hour, now.minute, now.second, 0);
  return !enabled_ || second < start_ ? Window::Before : second <= end_ ? Window::Inside : Window::After;
}

void ToMyClientSocket::SetEnabled(bool enabled) {
  if (enabled == enabled_) return;
  enabled_ = enabled;
  PtySet_bActive(GetWindowState() == Window::Inside);
}

void ToMyClientSocket::PtySet_bActive(bool active) {
  if (active == IsActive()) return;
  if (active) {
    if (GetHost().empty() || GetPort() < 1 || GetPort() > 65535 || Clock::Ticks() < next_attempt_) return;
    next_attempt_ = Clock::Ticks() + kAttemptSpacing;
  }
  socket_.SetActive(active);
}

void ToMyClientSocket::doOnTimer() {
  const Window window = GetWindowState();
  if (window == Window::After)
    SetEnabled(false);
  else if (window == Window::Inside)
    PtySet_bActive(true);
}
