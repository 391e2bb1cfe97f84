#pragma once
// The messages of the authentication host: 01 FF, bytes of 20h and above, 03.
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "foundation/Series.h"

enum class TeBrkClntAction { Login = 0, Logout = 1, HostInfo = 4 };
enum class TeBrkSrv { RealTime = 1, RealTime2 = 2, Backfill = 3 };  // the host knows 0 to 7

namespace auth {

// Why something failed. The first two the client finds out itself; the host may send any character.
inline constexpr char kNotConnected = '!', kNotLoggedIn = '&', kUnknownAccount = '$', kAlreadyLoggedIn = '%',
                      kWrongUserData = '\'', kNoSuchHost = '(';

Bytes LoginRequest(std::string_view user, std::string_view stamp);  // cut to 12 and 23 columns
Bytes LogoutRequest();
Bytes HostRequest(TeBrkSrv type);  // empty for a type that there is not
Bytes HostReceipt();               // follows every host that was named

// Cuts a stream, in pieces of any size, into whole messages. What is none is dropped.
class Cutter {
 public:
  std::vector<Bytes> Push(std::span<const std::uint8_t> bytes);

 private:
  Bytes begun_;
};

struct Reply {
  enum Kind { Unknown, Done, Refused, Stamp } kind = Unknown;
  TeBrkClntAction action{};
  char reason = 0;
  TeBrkSrv type{};  // of HostInfo. A host without an address or a possible port is Refused
  std::string host;
  int port = 0;
  std::string stamp;
};
Reply ParseReply(std::span<const std::uint8_t> message);

std::int64_t DecodeBase224(std::span<const std::uint8_t> digits);

// A session stamp is "YYYY/MM/DD hh:nn:ss.zzz"; its file holds the days since 1899-12-30 as a double.
std::optional<Bytes> StampToFile(std::string_view stamp);  // none: no such moment
std::optional<std::string> StampOfFile(std::span<const std::uint8_t> file);

}  // namespace auth
