#include "shell/connection/connection_rules.h"

#include "foundation/files/ToParam.h"
#include "foundation/text/Text.h"

ConnectSettings LoadConnectSettings(ToParam& user) {
  ConnectSettings s;
  for (int i = 0; std::string & broker : s.brokers)
    broker = user.GetString(Format("BROKER_%d", i++), "auth.kova.invalid");
  s.auto_connect = user.GetString("AutoConnectTime", s.auto_connect);
  s.real_disconnect = user.GetString("RealDisconnectTime", s.real_disconnect);
  s.rsnd_disconnect = user.GetString("RsndDisconnectTime", s.rsnd_disconnect);
  s.time_out = user.GetInt("ConnectTimeout", s.time_out);
  return s;
}

void SaveConnectSettings(const ConnectSettings& s, ToParam& user) {
  for (int i = 0; const std::string& broker : s.brokers) user.SetString(Format("BROKER_%d", i++), broker);
  user.SetString("AutoConnectTime", s.auto_connect);
  user.SetString("RealDisconnectTime", s.real_disconnect);
  user.SetString("RsndDisconnectTime", s.rsnd_disconnect);
  user.SetInt("ConnectTimeout", s.time_out);
}

HostPort BrokerAddress(std::string_view entry) {
  constexpr int kDefaultPort = 7;
  const TArrayOfString parts = Split(entry, ":");
  return {Trim(parts[0]), parts.size() > 1 ? ParseInt(parts[1], kDefaultPort) : kDefaultPort};
}

bool InRealTimeWindow(const ConnectSettings& s, std::string_view now) {
  return now >= s.auto_connect && now <= s.real_disconnect;
}
bool InBackfillWindow(const ConnectSettings& s, std::string_view now) {
  return now >= s.auto_connect && now <= s.rsnd_disconnect;
}

int SilenceLimit(bool trading_day, std::string_view now) {
  return trading_day && now > "08:50:00" && now < "13:50:00" ? 30'000 : 120'000;
}

bool IsSendingPaused(std::string_view now) { return now >= "08:59:00" && now < "09:03:00"; }

std::string HostSuffix(std::string_view host) {
  const TArrayOfString parts = Split(host, ".");
  if (parts.size() < 4) return {};
  return (parts.size() > 4 ? parts.front() : std::string()) + "[" + parts.back() + "]";
}

std::string FailureMessage(TeBrkClntAction action, char reason, std::optional<TeBrkSrv> asked) {
  if (reason == auth::kNotConnected) return "(X)與認證主機尚未連線.";
  if (action == TeBrkClntAction::Logout)
    return reason == auth::kNotLoggedIn ? "(!)用戶資訊沒有登入" : "(!)發生無法測知的狀況";
  switch (reason) {
    case auth::kUnknownAccount:
      return "(X)找不到帳號相關資訊";
    case auth::kAlreadyLoggedIn:
      return "(X)用戶已經登入使用中";
    case auth::kNotLoggedIn:
      return "(X)用戶端尚未登入";
    case auth::kWrongUserData:
      return "(X)不一致的用戶資料";
    case auth::kNoSuchHost:
      return !asked                        ? "(X)找不到相關主機資訊"
             : asked == TeBrkSrv::Backfill ? "(X)找不到'回補主機'資訊"
                                           : "(X)找不到'即時主機'資訊";
    default:
      return "(X)發生無法測知的狀況";
  }
}
