#pragma once
// When the program connects, when it takes a line for dead, and what it says. Times of day are "hh:nn:ss".
#include <optional>
#include <string>
#include <string_view>

#include "feed/host_formats/auth_messages.h"
#include "hosts/TfrmDlgConnectSetup.h"
#include "hosts/socket_helpers.h"

class ToParam;

ConnectSettings LoadConnectSettings(ToParam& user);
void SaveConnectSettings(const ConnectSettings& settings, ToParam& user);

HostPort BrokerAddress(std::string_view entry);  // port 7 when it names none

bool InRealTimeWindow(const ConnectSettings& settings, std::string_view now);
bool InBackfillWindow(const ConnectSettings& settings, std::string_view now);
inline bool IsInConnectPeriod(const ConnectSettings& settings, std::string_view now) {
  return InRealTimeWindow(settings, now) || InBackfillWindow(settings, now);
}
int SilenceLimit(bool trading_day, std::string_view now);  // milliseconds without data after which the line is renewed
bool IsSendingPaused(std::string_view now);                // the hosts are busy around the opening

std::string HostSuffix(std::string_view host);  // enough to tell the provider's hosts apart
// `asked` is the host for which a request is running.
std::string FailureMessage(TeBrkClntAction action, char reason, std::optional<TeBrkSrv> asked);
