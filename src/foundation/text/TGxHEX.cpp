#include "foundation/text/TGxHEX.h"

#include <algorithm>

#include "foundation/text/Text.h"

namespace {

int Digit(char c) {
  if (c >= '0' && c <= '9') return c - '0';
  return c >= 'A' && c <= 'F' ? c - 'A' + 10 : -1;
}

Bytes Decoded(std::string_view text) {
  if (!std::ranges::all_of(text, [](char c) { return Digit(c) >= 0; })) return ToBig5(text);
  Bytes bytes;
  for (std::size_t i = 0; i < text.size(); i += 2)
    bytes.push_back(
        static_cast<std::uint8_t>(i + 1 < text.size() ? Digit(text[i]) << 4 | Digit(text[i + 1]) : Digit(text[i])));
  return bytes;
}

}  // namespace

std::string TGxHEX::BytesToHex(std::span<const std::uint8_t> bytes) {
  constexpr char kDigits[] = "0123456789ABCDEF";
  std::string text;
  text.reserve(bytes.size() * 2);
  for (const std::uint8_t byte : bytes) text += kDigits[byte >> 4], text += kDigits[byte & 15];
  return text;
}

std::string TGxHEX::TextToHex(std::string_view text) { return BytesToHex(ToBig5(text)); }

int TGxHEX::HexToInt(std::string_view text, int otherwise) {
  return ParseInt(text.starts_with('$') ? std::string(text) : "$" + std::string(text), otherwise);
}

std::string TGxHEX::HexToText(std::string_view text) { return FromBig5(Decoded(text)); }

std::optional<Bytes> TGxHEX::HexToStream(std::string_view text) {
  if (text.size() < 2) return {};
  return Decoded(text);
}

Bytes TGxHEX::HexToBytes(std::string_view text) {
  Bytes bytes(text.size() / 2);
  for (std::size_t i = 0; i < bytes.size(); ++i)
    bytes[i] = static_cast<std::uint8_t>(HexToInt(text.substr(i * 2, 2), 0));
  return bytes;
}
