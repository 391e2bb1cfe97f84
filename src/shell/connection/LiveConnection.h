#pragma once
// Makes the program a live client: logs in, learns the data hosts, opens both lines, and every ten seconds mends what
// has broken. There is one attempt at a time, and switching off ends it. TfrmDlgConnection shows all this.
#include <optional>

#include "hosts/TfrmDlgConnectSetup.h"
#include "shell/connection/ToSrvBroker.h"
#include "shell/connection/feeds.h"

class LiveConnection : public ui::Component {
 public:
  explicit LiveConnection(ui::Component& owner);
  std::function<void(const std::string& line)> OnMessage;  // also: the state may have changed

  bool IsActive() const { return active_; }
  void SetIsActive(bool active);  // refused outside the daily period
  const ConnectSettings& Settings() const { return settings_; }
  void SetSettings(const ConnectSettings& settings);

  ToSrvBroker Broker{*this};
  ToReceiver Receiver{*this};
  ToResender Resender{*this};
  std::string ActivatedAt;

 private:
  void Tell(const std::string& text, const std::string& host = {});
  void ShowState(bool active);
  void StopConnection();
  void EverySecond();
  void doCheckConnection();

  // The steps of an attempt. Each calls the next, or EndAttempt.
  void BeginAttempt(bool renew_real_time);
  void ConnectBroker();
  void ConnectNextBroker();
  void BrokerFailed(ToSrvBroker::Outcome outcome);  // at a login or a request
  void LoginBroker();
  void FetchRealHost();
  void ConnectResender();
  void EndAttempt();
  bool BackfillHangs() const;

  ConnectSettings settings_;
  ui::Timer tmrTransfer_{this, 50}, tmrSecond_{this};
  std::size_t broker_ = 0, brokers_tried_ = 0;  // the authentication host's entry; how many in this attempt
  bool active_ = false, attempting_ = false, renew_real_time_ = false;
  bool real_time_tried_ = false;            // false: the last attempt to renew that line failed before it came to it
  std::optional<std::int64_t> last_login_;  // ticks, as the next four
  std::int64_t real_time_renewed_ = 0, next_check_ = 0, next_backfill_renewal_ = 0;
  std::int64_t last_pause_ = 0;  // while the backfill host was asked nothing
  int seconds_ = 0;
};
