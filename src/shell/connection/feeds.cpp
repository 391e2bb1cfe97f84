#include "shell/connection/feeds.h"

#include <algorithm>

#include "application/ToKOVA.h"
#include "foundation/files/TGxDEBUG.h"
#include "records/service/operations.h"

namespace {
constexpr int kRingKilobytes = 2048, kLargestRead = 1 << 20;
constexpr int kGreeting = 5000;  // milliseconds
}  // namespace

DataFeed::DataFeed(ui::Component& owner, int connection, std::string name, std::string title)
    : Component(&owner),
      Socket(this, std::move(name)),
      connection_(connection),
      ring_(kRingKilobytes, true, connection == 0 ? "REALBUFFER" : "RSNDBUFFER") {
  Socket.OnRead = [this] { inTCPRead(); };
  Socket.OnConnect = [this, title] {
    ConnectedAt = Clock::Format(Clock::Now(), "hh:nn:ss");
    connected_ = Clock::Ticks();
    SetShareFlag(true);
    Connected();
    OnMessage("(O)連線" + title + ":完成", Socket.GetHost());
  };
  Socket.OnDisconnect = [this, title] {
    SetShareFlag(false);  // also when the host has closed the line, and the socket tries again
    OnMessage("(O)與" + title + "離線:完成", {});
  };
  Socket.OnError = [this, title](int code) { OnMessage(Format("(X)%s錯誤:%d", title, code), {}); };
  ResetCounts();
}

void DataFeed::ResetCounts() { Counts = {0, 0, Clock::Ticks(), Clock::Ticks()}; }

void DataFeed::SetShareFlag(bool up) const {
  if (IFiles* const service = KOVA().Service()) razo::SetConnectionFlag(*service, connection_, up);
}

void DataFeed::Connect(const HostPort& address) {
  if (!address.Usable() || Socket.IsActive()) return;
  ConnectedAt = Clock::Format(Clock::Now(), "hh:nn:ss");
  Socket.PtySet_sHost(address.host);
  Socket.PtySet_iPort(address.port);
  Socket.SetEnabled(true);
}

void DataFeed::Disconnect() {
  SetShareFlag(false);
  ConnectedAt.clear();
  Socket.SetEnabled(false);
}

void DataFeed::inTCPRead() {
  for (int room; (room = kRingKilobytes * 1024 - 1 - ring_.Count()) > 0;) {
    const Bytes bytes = Socket.Read(std::min(room, kLargestRead));
    if (bytes.empty()) return;
    ring_.Push(bytes);
    Counts.total += std::ssize(bytes);
    Counts.last_receipt = Clock::Ticks();
    if (Counts.last_receipt - connected_ > kGreeting) Counts.silences = 0;
    KOVA().link.new_data = true;
  }
}

void DataFeed::Transfer() {
  IFiles* const service = KOVA().Service();
  const Bytes bytes = ring_.Pop();
  if (bytes.empty() || !service) return;
  const auto taken = razo::DeliverBytes(*service, connection_, bytes);
  if (taken && *taken < 0)
    ring_.SetPushback(bytes);
  else if (taken && *taken != std::ssize(bytes))
    TGxDEBUG::LogExcept(
        Format("TfrmDlgConnection: I=%d, iDataLen=%d, PInteger(@abyData[0])^=%d", connection_, bytes.size(), *taken));
  inTCPRead();  // what the ring had no room for
}

void ToResender::Connected() {
  if (IFiles* const service = KOVA().Service()) razo::RequestStockLists(*service);
}

void ToResender::Disconnect() {
  queue_.Clear();
  DataFeed::Disconnect();
}

void ToResender::DO_RESEND_COMMAND() {
  constexpr int kBytesTaken = 16384, kCommandsSent = 71;
  IFiles* const service = KOVA().Service();
  if (!service || !Socket.IsConnected()) return;
  queue_.Collect(razo::TakeResendCommands(*service, kBytesTaken));
  for (int sent = 0; sent < kCommandsSent && queue_.Count() > 0 && Socket.Write(queue_.Front()) > 0; ++sent) {
    if (!UnansweredSince()) asked_ = Clock::Ticks();
    queue_.PopFront();
  }
}

std::optional<std::int64_t> ToResender::UnansweredSince() const {
  return asked_ > SilentSince() ? std::optional(asked_) : std::nullopt;
}
