#pragma once
// One request to a cloud host on a connection of its own. It waits for the reply in place and pumps meanwhile: the
// caller is ui::Busy.
#include <optional>
#include <string>

#include "feed/host_formats/one_shot_reply.h"
#include "hosts/socket_helpers.h"

class ToMyClientSocketShort {
 public:
  static constexpr int kTimedOut = -1;  // or a malformed reply
  static constexpr int kNoConnection = 10054;

  explicit ToMyClientSocketShort(HostPort address) : address_(std::move(address)) {}

  // The time-out is at least 5 seconds and starts again with every piece of the reply; connecting may take 3.
  OneShotReply doRequest(OneShotReply::Expect expect, std::string request, int milliseconds);
  int ErrorCode() const { return error_; }  // of the last request: 0, one of the above, or the socket's

 private:
  HostPort address_;
  int error_ = 0;
};

namespace TGxDATAREQ {

struct TextReply {
  std::string text;  // with its CR; a bare CR also when there was no reply
  bool timed_out = true;
};
TextReply DO_ReqS_string(const HostPort& address, int seconds, const std::string& request);

struct FileReply {
  bool answered = false;      // something came, be it an error line or a damaged block
  std::optional<Bytes> file;  // a sound block
};
FileReply DO_ReqS_file(const HostPort& address, int seconds, const std::string& request);

}  // namespace TGxDATAREQ
