#pragma once
// The authentication host's side of one connection. It lets every user in, with any stamp.
#include "feed/host_formats/auth_messages.h"
#include "foundation/time/TGxUnionDate.h"

namespace sample {

struct AuthSettings {
  TrDateW today = 0;
  int real_time_port = 0, backfill_port = 0;  // on 127.0.0.1; 0: there is no such host
  char refuse_login = 0;                      // the reason
};

class AuthSession {
 public:
  Bytes Answer(std::span<const std::uint8_t> received, const AuthSettings& settings);  // in pieces of any size

 private:
  auth::Cutter cutter_;
  bool logged_in_ = false;
};

}  // namespace sample
