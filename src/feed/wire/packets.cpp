#include "feed/wire/packets.h"

#include <algorithm>

bool IsKnownPacket(std::uint8_t id) {
  constexpr std::uint8_t kSent[] = {
      kPktStockTicks,  kPktIndexTicks,  kPktOptionTicks, kPktFutureTicks, kPktEmergingTicks, kPktBasics,
      kPktAnnounceTSE, kPktAnnounceOTC, kPktListPart,    kPktStockQuote,  kPktTime,          kPktNews,
      kPktAbroad,      kPktIndexQuote,  kPktOptionQuote, kPktEmerging,    kPktFutureQuote,   kPktTradesTSE,
      kPktOrdersTSE,   kPktTradesOTC,   kPktOrdersOTC};
  return std::ranges::find(kSent, id) != std::end(kSent);
}

bool IsSafeId(std::string_view id) {
  constexpr std::string_view kForbidden = "\\/:*?\"<>|,=";
  return !id.empty() && id.front() != '.' && std::ranges::all_of(id, [&](unsigned char c) {
    return c >= ' ' && c <= '~' && kForbidden.find(static_cast<char>(c)) == std::string_view::npos;
  });
}

// Runs for every quote of a stock, so without the general formatting.
std::string TrStockKey::Id() const {
  std::string id = std::to_string(Number);
  if (id.size() < 4) id.insert(0, 4 - id.size(), '0');
  for (const std::uint8_t c : Suffix.bytes)
    if (c > ' ') id += static_cast<char>(c);
  return id;
}

std::optional<TrStockKey> TrStockKey::Of(std::string_view id) {
  if (id.size() < 4 || !std::ranges::all_of(id.substr(0, 4), [](char c) { return c >= '0' && c <= '9'; })) return {};
  TrStockKey key{};
  key.Number = static_cast<std::uint16_t>(ParseInt(id.substr(0, 4), 0));
  key.Suffix.set(id.substr(4));
  return key;
}

std::string TrOptionKey::Id() const {
  std::string id = Product.str();
  if (MonthLetter > ' ') id += static_cast<char>(MonthLetter);
  return id + std::to_string(Strike);
}
