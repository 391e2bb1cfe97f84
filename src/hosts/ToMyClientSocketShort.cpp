#include "hosts/ToMyClientSocketShort.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "toolkit/ClientSocket.h"

OneShotReply ToMyClientSocketShort::doRequest(OneShotReply::Expect expect, std::string request, int milliseconds) {
  constexpr int kShortestTimeOut = 5000, kLongestConnecting = 3000;
  const int time_out = std::max(kShortestTimeOut, milliseconds);
  if (!request.ends_with('\r')) request += '\r';
  OneShotReply reply(expect);
  std::int64_t deadline = Clock::Ticks() + kLongestConnecting;
  error_ = 0;

  ui::ClientSocket socket;
  socket.host = address_.host, socket.port = address_.port;
  socket.OnConnect = [&] {
    deadline = Clock::Ticks() + time_out;
    socket.Send(ToBig5(request));
  };
  socket.OnRead = [&] {
    deadline = Clock::Ticks() + time_out;
    for (Bytes bytes; !(bytes = socket.Receive()).empty();) reply.Push(bytes);
  };
  socket.OnError = [&](int code) { error_ = code; };
  socket.SetActive(true);
  while (reply.Now() == OneShotReply::State::Waiting && !error_) {
    if (!socket.Active())
      error_ = kNoConnection;
    else if (Clock::Ticks() >= deadline)
      error_ = socket.Connected() ? kTimedOut : kNoConnection;
    else
      Loop::Wait(1);
  }
  if (reply.Now() != OneShotReply::State::Waiting)
    error_ = reply.Now() == OneShotReply::State::Malformed ? kTimedOut : 0;
  return reply;
}

TGxDATAREQ::TextReply TGxDATAREQ::DO_ReqS_string(const HostPort& address, int seconds, const std::string& request) {
  if (request.empty()) return {};
  ToMyClientSocketShort socket(address);
  const std::string text = socket.doRequest(OneShotReply::Expect::Text, request, seconds * 1000).Text();
  return {text.empty() ? "\r" : text, socket.ErrorCode() == ToMyClientSocketShort::kTimedOut};
}

TGxDATAREQ::FileReply TGxDATAREQ::DO_ReqS_file(const HostPort& address, int seconds, const std::string& request) {
  if (request.empty()) return {};
  const OneShotReply reply =
      ToMyClientSocketShort(address).doRequest(OneShotReply::Expect::BlockOrText, request, seconds * 1000);
  return {!reply.Empty(), reply.Block()};
}
