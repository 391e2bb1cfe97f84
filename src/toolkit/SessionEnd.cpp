#include "toolkit/SessionEnd.h"

#include <QGuiApplication>
#include <QSocketNotifier>

#include "toolkit/inner/Gate.h"
#ifndef _WIN32
#include <fcntl.h>
#include <unistd.h>

#include <cerrno>
#include <csignal>
#include <stdexcept>
#endif

namespace ui {
namespace {

#ifndef _WIN32
int signal_pipe[2];  // read by the message loop: a signal comes in the middle of anything

void TellOfSignal(int) {
  const int error = errno;
  [[maybe_unused]] const auto written = write(signal_pipe[1], "", 1);  // when it is full, the loop will wake up anyway
  errno = error;
}

void HearSignals(const std::function<void()>& end) {
  if (pipe2(signal_pipe, O_CLOEXEC | O_NONBLOCK) != 0) throw std::runtime_error("no pipe for signals");
  auto* const notifier = new QSocketNotifier(signal_pipe[0], QSocketNotifier::Read, qApp);
  QObject::connect(notifier, &QSocketNotifier::activated, qApp, [end] {
    for (char byte; read(signal_pipe[0], &byte, 1) == 1;) {
    }
    Gate::Call(nullptr, end);
  });
  struct sigaction action {};
  action.sa_handler = TellOfSignal;
  action.sa_flags = SA_RESTART;
  for (const int number : {SIGINT, SIGTERM, SIGHUP}) {
    struct sigaction before {};
    sigaction(number, nullptr, &before);
    if (before.sa_handler != SIG_IGN) sigaction(number, &action, nullptr);  // else it was started to outlast them
  }
}
#else
void HearSignals(const std::function<void()>&) {}
#endif

}  // namespace

void HearEnd(std::function<void()> end) {
  HearSignals(end);
  QObject::connect(qApp, &QGuiApplication::commitDataRequest, qApp, [end] { Gate::Call(nullptr, end); });
}

}  // namespace ui
