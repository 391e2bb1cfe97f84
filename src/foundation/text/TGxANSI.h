#pragma once
// Text operations over Text.h. Positions count from 1, in bytes of the text.
#include <string>
#include <string_view>

#include "foundation/text/Text.h"

namespace TGxANSI {

using ::Format;
inline std::string TrimString(std::string_view text) { return Trim(text); }

std::string CopyText(std::string_view text, int index, int count);  // what is there of it
std::string CopyFromBytes(std::span<const std::uint8_t> bytes, int index, int count);
inline std::string BytesToText(std::span<const std::uint8_t> bytes) { return FromBig5(bytes); }

// Lines as bytes, each ended by CR LF in the text. A lone CR or LF belongs to its line.
std::string LinesToText(const TArraysOfByte& lines);
TArraysOfByte SplitCRLF(std::string_view text);
TArrayOfByte FirstLineBytes(std::string_view text);

// The first place of the pattern, -1: none, or an empty pattern. Never inside a character, whatever the flag says.
int PosDBCS(std::string_view pattern, std::string_view text, bool double_byte = true);

}  // namespace TGxANSI
