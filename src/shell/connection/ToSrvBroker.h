#pragma once
// The talk with the authentication host, one request at a time. Nothing waits: each request calls its continuation
// once, when the host has answered, has failed or has been silent for too long; at once when there is nothing to ask.
#include <functional>
#include <optional>

#include "hosts/ToBrkClntSckt.h"
#include "hosts/socket_helpers.h"
#include "toolkit/Timer.h"

class ToSrvBroker : public ui::Component {
 public:
  enum class Outcome { Done, Failed, TimedOut };
  using Then = std::function<void(Outcome)>;

  explicit ToSrvBroker(ui::Component& owner);
  std::function<void(const std::string& text, const std::string& host)> OnMessage;
  int Timeout = 10'000;  // milliseconds

  void ConnectHost(const HostPort& address, Then then);
  void Login(const std::string& account, Then then);
  void RequestHost(TeBrkSrv kind, Then then);  // a switch on the command line answers in the host's place
  bool IsAskedFor(TeBrkSrv kind) const { return asked_ == kind; }
  const HostPort& NamedHost() const { return named_; }
  void Pause(int milliseconds, Then then);
  void Cancel();  // the running request never continues
  void DisconnectHost();

  bool IsConnected() const { return client_.IsConnected(); }
  bool IsLoggedIn() const { return client_.IsLoggedIn(); }
  const std::string& Host() const { return client_.Pty_sIP; }
  std::string ConnectedAt, LoggedInAt;  // for the status grid

 private:
  enum class Awaited { Nothing, Connection, Login, Host, Time };
  void Await(Awaited what, int milliseconds, Then then);
  void Settle(Outcome outcome);

  ToBrkClntSckt client_{this};
  ui::Timer timer_{this};
  Awaited awaited_ = Awaited::Nothing;
  Then then_;
  std::optional<Outcome> outcome_;  // has come; the continuation runs outside the socket's event
  std::optional<TeBrkSrv> asked_;
  HostPort named_;
};
