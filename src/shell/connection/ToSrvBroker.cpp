#include "shell/connection/ToSrvBroker.h"

#include "application/ToKOVA.h"
#include "shell/connection/connection_rules.h"

namespace {
std::string TimeText() { return Clock::Format(Clock::Now(), "hh:nn:ss"); }
}  // namespace

ToSrvBroker::ToSrvBroker(ui::Component& owner) : Component(&owner, "SrvBroker") {
  client_.OnConnect = [this] {
    if (awaited_ == Awaited::Connection) Settle(Outcome::Done);
  };
  client_.OnError = [this](int) {
    if (awaited_ != Awaited::Time) Settle(Outcome::Failed);
  };
  client_.OnDisconnect = [this] {
    ConnectedAt = LoggedInAt = {};
    if (awaited_ == Awaited::Login || awaited_ == Awaited::Host) Settle(Outcome::Failed);
  };
  client_.OnSuccess = [this](TeBrkClntAction action) {
    if (action != TeBrkClntAction::Login) return;
    LoggedInAt = TimeText();
    if (awaited_ == Awaited::Login) Settle(Outcome::Done);
  };
  client_.OnGetSrvInfo = [this](TeBrkSrv kind, std::string host, int port) {
    if (!asked_ || (kind == TeBrkSrv::Backfill) != (asked_ == TeBrkSrv::Backfill)) return;  // to an earlier request
    named_ = {std::move(host), port};
    Settle(Outcome::Done);
  };
  client_.OnFailure = [this](TeBrkClntAction action, char reason) {
    OnMessage(FailureMessage(action, reason, asked_), {});
    if (awaited_ == Awaited::Login || awaited_ == Awaited::Host) Settle(Outcome::Failed);
  };
  timer_.OnTimer = [this] {
    const Outcome outcome = outcome_.value_or(Outcome::TimedOut);
    const Then then = std::move(then_);
    Cancel();
    then(outcome);
  };
}

void ToSrvBroker::Await(Awaited what, int milliseconds, Then then) {
  awaited_ = what;
  then_ = std::move(then);
  timer_.SetInterval(milliseconds);
  timer_.SetEnabled(true);
}

void ToSrvBroker::Settle(Outcome outcome) {
  if (awaited_ == Awaited::Nothing || outcome_) return;
  outcome_ = outcome;
  timer_.SetEnabled(false);
  timer_.SetInterval(1);
  timer_.SetEnabled(true);
}

void ToSrvBroker::Cancel() {
  timer_.SetEnabled(false);
  awaited_ = Awaited::Nothing;
  then_ = nullptr;
  outcome_.reset();
  asked_.reset();
}

void ToSrvBroker::Pause(int milliseconds, Then then) { Await(Awaited::Time, milliseconds, std::move(then)); }

void ToSrvBroker::ConnectHost(const HostPort& address, Then then) {
  if (IsConnected()) return then(Outcome::Done);
  if (!address.Usable() || address.port > 0xFFFF) {
    OnMessage("(X)認證主機IP:PORT格式錯誤", {});
    return then(Outcome::Failed);
  }
  client_.SetPty_bActive(false);
  client_.Pty_sIP = address.host;
  client_.Pty_iPort = address.port;
  Await(Awaited::Connection, Timeout, [this, then = std::move(then)](Outcome outcome) {
    if (outcome == Outcome::Done)
      ConnectedAt = TimeText();
    else
      client_.SetPty_bActive(false);
    constexpr const char* kTexts[] = {"(O)連線認證主機:完成", "(X)連線認證主機:錯誤", "(X)連線認證主機:逾時"};
    OnMessage(kTexts[static_cast<int>(outcome)], Host());
    then(outcome);
  });
  client_.SetPty_bActive(true);
}

void ToSrvBroker::Login(const std::string& account, Then then) {
  if (IsLoggedIn()) return then(Outcome::Done);
  Await(Awaited::Login, Timeout, std::move(then));
  client_.Login(account);
}

void ToSrvBroker::RequestHost(TeBrkSrv kind, Then then) {
  named_ = SplitHostPort(KOVA().settings.SwitchValue(kind == TeBrkSrv::Backfill ? "RESENDER" : "RECEIVER"));
  if (!named_.host.empty()) return then(Outcome::Done);
  if (!IsLoggedIn()) {
    OnMessage("(X)用戶並沒有登入認證主機", {});
    return then(Outcome::Failed);
  }
  Await(Awaited::Host, Timeout, std::move(then));
  asked_ = kind;
  client_.RequestSrvInfo(kind);
}

void ToSrvBroker::DisconnectHost() {
  const bool was_connected = IsConnected();
  client_.Logout();
  client_.SetPty_bActive(false);
  ConnectedAt = LoggedInAt = {};
  if (was_connected) OnMessage("(O)與認證主機離線:完成", Host());
}
