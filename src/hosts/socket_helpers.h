#pragma once
// Addresses and errors of sockets as texts.
#include <string>
#include <string_view>

struct HostPort {
  std::string host;
  int port = 0;  // 0: none, or none that can be
  bool Usable() const { return !host.empty() && port > 0; }
};
HostPort SplitHostPort(std::string_view text, char delimiter = ':');  // blanks separate too

std::string SocketErrorText(int code);  // "[10061] Connection refused 連接被拒絕"
