#include "sample/hosts/AuthSession.h"

#include "foundation/text/Text.h"

namespace sample {
namespace {

std::string Message(const std::string& body) { return "\x01\xFF" + body + "\x03"; }
std::string Status(char reason) { return reason ? std::string{'!', reason} : " "; }

std::string HostMessage(TeBrkSrv type, int port) {
  if (port == 0) return Message("3" + Status(auth::kNoSuchHost));
  std::string digits(5, ' ');
  for (auto digit = digits.rbegin(); port > 0; ++digit, port /= 224) *digit = static_cast<char>(' ' + port % 224);
  return Message("3  " + std::string(1, static_cast<char>(' ' + static_cast<int>(type))) + PadColumns("127.0.0.1", 15) +
                 digits);
}

}  // namespace

Bytes AuthSession::Answer(std::span<const std::uint8_t> received, const AuthSettings& settings) {
  std::string answer;
  for (const Bytes& request : cutter_.Push(received)) {
    if (request.size() == auth::LoginRequest({}, {}).size()) {
      logged_in_ = !settings.refuse_login;
      answer += Message(
          "\xFF"
          "0" +
          Status(settings.refuse_login));
      const std::string user(request.begin() + 3, request.begin() + 15);
      if (logged_in_) answer += Message("4" + user + TGxUnionDate::FormatDate(settings.today, 11) + " 08:00:00.000");
    } else if (request == auth::LogoutRequest()) {
      answer += Message(
          "\xFF"
          "1" +
          Status(logged_in_ ? 0 : auth::kNotLoggedIn));
      logged_in_ = false;
    } else if (request == auth::HostReceipt()) {
      continue;
    } else if (!logged_in_) {
      answer += Message("3" + Status(auth::kNotLoggedIn));
    } else if (request == auth::HostRequest(TeBrkSrv::Backfill)) {
      answer += HostMessage(TeBrkSrv::Backfill, settings.backfill_port);
    } else {
      answer += HostMessage(TeBrkSrv::RealTime,
                            request == auth::HostRequest(TeBrkSrv::RealTime) ? settings.real_time_port : 0);
    }
  }
  return {answer.begin(), answer.end()};
}

}  // namespace sample
