#pragma once
// The two lines to the data hosts. What comes in waits in a ring until Transfer hands it to the kernel; while the ring
// is full it waits in the socket, so nothing is lost. All of it runs on the graphical thread.
#include <algorithm>
#include <functional>
#include <optional>

#include "feed/wire/ToCircleBuff.h"
#include "hosts/ToMyClientSocket.h"
#include "hosts/socket_helpers.h"
#include "shell/connection/resend_queue.h"

class DataFeed : public ui::Component {
 public:
  std::function<void(const std::string& text, const std::string& host)> OnMessage;
  ToMyClientSocket Socket;  // keeps itself connected from Connect to Disconnect, inside its daily window

  void Connect(const HostPort& address);
  virtual void Disconnect();
  void Transfer();

  std::string ConnectedAt;  // for the status grid, as the next
  struct Traffic {
    std::int64_t total = 0, total_at_mark = 0;  // bytes
    std::int64_t mark = 0, last_receipt = 0;    // ticks
    int silences = 0;                           // for which it was renewed since it has brought more than a greeting
  } Counts;
  void ResetCounts();
  std::int64_t SilentSince() const { return std::max(Counts.last_receipt, connected_); }  // ticks

 protected:
  DataFeed(ui::Component& owner, int connection, std::string name, std::string title);
  virtual void Connected() {}
  void SetShareFlag(bool up) const;

 private:
  void inTCPRead();
  const int connection_;
  std::int64_t connected_ = 0;  // ticks
  ToCircleBuff ring_;
};

class ToReceiver : public DataFeed {
 public:
  explicit ToReceiver(ui::Component& owner) : DataFeed(owner, 0, "ReceiverTCP", "即時主機") {}
};

class ToResender : public DataFeed {
 public:
  explicit ToResender(ui::Component& owner) : DataFeed(owner, 1, "ResenderTCP", "回補主機") {}
  void Disconnect() override;
  void DO_RESEND_COMMAND();  // a second's worth of the kernel's requests
  int QueueLength() const { return queue_.Count(); }
  // Since when the host has left a command unanswered while it sent nothing else either; none: it has not.
  std::optional<std::int64_t> UnansweredSince() const;

 private:
  void Connected() override;
  ResendQueue queue_;
  std::int64_t asked_ = 0;  // ticks of the first command since the last receipt
};
