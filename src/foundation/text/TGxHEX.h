#pragma once
// Bytes as hexadecimal text, two upper-case digits each, and back.
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "foundation/Series.h"

namespace TGxHEX {

std::string BytesToHex(std::span<const std::uint8_t> bytes);
inline std::string StreamToHex(std::span<const std::uint8_t> stream) { return BytesToHex(stream); }
std::string TextToHex(std::string_view text);  // of its Big5 bytes

int HexToInt(std::string_view text, int otherwise);  // "1F" or "$1F"

// A text that is not made of 0-9 and A-F alone, so also one with lower-case digits, is taken as it stands.
std::string HexToText(std::string_view text);
std::optional<Bytes> HexToStream(std::string_view text);  // the same as bytes; none for less than two characters

Bytes HexToBytes(std::string_view text);  // any digits; an unreadable pair is 0, a last single digit is left out

}  // namespace TGxHEX
