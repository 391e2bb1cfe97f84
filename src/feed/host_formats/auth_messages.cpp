#include "feed/host_formats/auth_messages.h"

#include <algorithm>
#include <tuple>
#include <utility>

#include "foundation/time/Clock.h"
#include "foundation/values/TGxVAR.h"

namespace auth {
namespace {

constexpr std::uint8_t kStart = 0x01, kEnd = 0x03, kRequest = 0xFE, kStatus = 0xFF;
constexpr std::size_t kLongest = 41;
constexpr int kUserWidth = 12, kStampWidth = 23;
constexpr std::string_view kStampPattern = "YYYY/MM/DD hh:nn:ss.zzz";

Bytes Request(std::uint8_t command) { return {kStart, 0xFF, kRequest, command, kEnd}; }

// A blank, or another character with the reason behind it.
Reply Outcome(TeBrkClntAction action, std::span<const std::uint8_t> status) {
  Reply reply;
  if (status.empty()) return reply;
  reply.action = action;
  reply.kind = status[0] == ' ' ? Reply::Done : Reply::Refused;
  if (reply.kind == Reply::Refused && status.size() > 1) reply.reason = static_cast<char>(status[1]);
  return reply;
}

Reply HostReply(std::span<const std::uint8_t> body) {  // status, a blank, type, 15 of address, 5 of port
  Reply reply = Outcome(TeBrkClntAction::HostInfo, body);
  if (reply.kind != Reply::Done) return reply;
  const std::int64_t port = body.size() < 23 ? 0 : DecodeBase224(body.subspan(18, 5));
  if (port >= 1 && port <= 65535) {
    reply.type = static_cast<TeBrkSrv>(body[2] - ' ');
    reply.host = Trim(FromBig5(body.subspan(3, 15)));
    reply.port = static_cast<int>(port);
  }
  if (reply.host.empty()) reply.kind = Reply::Refused, reply.reason = kNoSuchHost;
  return reply;
}

}  // namespace

Bytes LoginRequest(std::string_view user, std::string_view stamp) {
  Bytes request = {kStart, 0xFF, '0'};
  for (const auto& [text, width] : {std::pair(user, kUserWidth), std::pair(stamp, kStampWidth)})
    for (const std::uint8_t byte : ToBig5(PadColumns(CutColumns(text, width), width)))
      request.push_back(std::max<std::uint8_t>(byte, ' '));
  request.push_back(kEnd);
  return request;
}

Bytes LogoutRequest() { return Request('1'); }
Bytes HostReceipt() { return Request('8'); }

Bytes HostRequest(TeBrkSrv type) {
  constexpr std::string_view kCommands = "36593@AB";
  const auto i = static_cast<std::size_t>(type);
  return i < kCommands.size() ? Request(static_cast<std::uint8_t>(kCommands[i])) : Bytes();
}

std::vector<Bytes> Cutter::Push(std::span<const std::uint8_t> bytes) {
  std::vector<Bytes> messages;
  for (const std::uint8_t byte : bytes) {
    if (byte == kStart || begun_.size() == kLongest) begun_.clear();
    if (begun_.empty() && byte != kStart) continue;
    begun_.push_back(byte);
    if (byte != kEnd) continue;
    if (begun_[1] == 0xFF) messages.push_back(begun_);
    begun_.clear();
  }
  return messages;
}

Reply ParseReply(std::span<const std::uint8_t> message) {
  if (message.size() < 5) return {};
  const auto body = message.subspan(3, message.size() - 4);
  if (message[2] == kStatus && body[0] == '0') return Outcome(TeBrkClntAction::Login, body.subspan(1));
  if (message[2] == kStatus && body[0] == '1') return Outcome(TeBrkClntAction::Logout, body.subspan(1));
  if (message[2] == '3') return HostReply(body);
  Reply reply;
  if (message[2] == '4' && body.size() >= kUserWidth + kStampWidth) {
    reply.kind = Reply::Stamp;
    reply.stamp = FromBig5(body.subspan(kUserWidth, kStampWidth));
  }
  return reply;
}

std::int64_t DecodeBase224(std::span<const std::uint8_t> digits) {
  std::int64_t value = 0;
  for (const std::uint8_t digit : digits) value = value * 224 + (digit - ' ');
  return value;
}

std::optional<Bytes> StampToFile(std::string_view stamp) {
  if (stamp.size() != kStampWidth) return {};
  const auto number = [&](std::size_t at, std::size_t digits = 2) { return ParseInt(stamp.substr(at, digits), 0); };
  const Civil parts{number(0, 4), number(5), number(8), number(11), number(14), number(17), number(20, 3)};
  const auto fields = [](const Civil& c) {
    return std::tie(c.year, c.month, c.day, c.hour, c.minute, c.second, c.millisecond);
  };
  if (parts.year < 1900 || parts.month < 1 || parts.day < 1) return {};
  const DateTime moment = Clock::Join(parts);
  if (fields(Clock::Split(moment)) != fields(parts)) return {};  // something ran over
  return TGxVAR::ToVariant(std::vector{Clock::DayNumber(moment)});
}

std::optional<std::string> StampOfFile(std::span<const std::uint8_t> file) {
  constexpr double kYear10000 = 2'958'466;
  double days = 0;
  if (file.size() >= sizeof days) std::memcpy(&days, file.data(), sizeof days);
  if (!(days > 0 && days < kYear10000)) return {};
  return Clock::Format(Clock::FromDayNumber(days), kStampPattern);
}

}  // namespace auth
