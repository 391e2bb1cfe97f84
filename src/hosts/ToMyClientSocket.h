#pragma once
// The line to a real-time or backfill host. While enabled it keeps itself connected inside a daily window: after a
// drop at the next second, after a failed attempt 15 seconds later. When the window has ended it disables itself.
#include <functional>
#include <string>
#include <string_view>

#include "toolkit/ClientSocket.h"
#include "toolkit/Timer.h"

class ToMyClientSocket : public ui::Component {
 public:
  ToMyClientSocket(ui::Component* owner, std::string name);

  void PtySet_sHost(std::string host) { socket_.host = std::move(host); }  // both hold from the next attempt on
  void PtySet_iPort(int port) { socket_.port = port; }
  const std::string& GetHost() const { return socket_.host; }
  int GetPort() const { return socket_.port; }

  void SetWindow(std::string_view start, std::string_view end);  // "hh:nn:ss", both included; at first the whole day
  void SetEnabled(bool enabled);
  bool IsEnabled() const { return enabled_; }
  void PtySet_bActive(bool active);  // true is passed over until the next attempt is due
  bool IsActive() const { return socket_.Active(); }
  bool IsConnected() const { return socket_.Connected(); }

  Bytes Read(int at_most) { return socket_.Receive(at_most); }   // what is not read stays, until the line ends
  int Write(const Bytes& bytes) { return socket_.Send(bytes); }  // all of them, or 0 when not connected

  std::function<void()> OnConnect, OnRead, OnDisconnect;
  std::function<void(int code)> OnError;

 private:
  enum class Window { Before, Inside, After };
  Window GetWindowState() const;
  void doOnTimer();

  ui::ClientSocket socket_{this};
  ui::Timer timer_{this, 1000, [this] { doOnTimer(); }};
  bool enabled_ = false;
  int start_ = 0, end_ = 24 * 3600;  // seconds of the day
  std::int64_t next_attempt_;        // ticks
};

int ParseTimeOfDay(std::string_view text);  // seconds; a missing or bad field is 0
