#include "foundation/text/TGxANSI.h"

#include <algorithm>

namespace {

template <class Sequence>  // from the position on, at most that many, as far as there are any
Sequence Part(const Sequence& whole, int index, int count) {
  const std::size_t at = std::min(whole.size(), static_cast<std::size_t>(std::max(index, 1) - 1));
  return {whole.data() + at, std::min(whole.size() - at, static_cast<std::size_t>(std::max(count, 0)))};
}

}  // namespace

std::string TGxANSI::CopyText(std::string_view text, int index, int count) {
  return std::string(Part(text, index, count));
}

std::string TGxANSI::CopyFromBytes(std::span<const std::uint8_t> bytes, int index, int count) {
  return FromBig5(Part(bytes, index, count));
}

std::string TGxANSI::LinesToText(const TArraysOfByte& lines) {
  std::string text;
  for (const TArrayOfByte& line : lines) text += FromBig5(line) + "\r\n";
  return text;
}

TArraysOfByte TGxANSI::SplitCRLF(std::string_view text) {
  TArraysOfByte lines;
  while (!text.empty()) {
    const std::size_t end = std::min(text.find("\r\n"), text.size());
    lines.push_back(ToBig5(text.substr(0, end)));
    text.remove_prefix(std::min(end + 2, text.size()));
  }
  return lines;
}

TArrayOfByte TGxANSI::FirstLineBytes(std::string_view text) { return ToBig5(text.substr(0, text.find("\r\n"))); }

int TGxANSI::PosDBCS(std::string_view pattern, std::string_view text, bool) {
  const std::size_t at = pattern.empty() ? text.npos : text.find(pattern);
  return at == text.npos ? -1 : static_cast<int>(at) + 1;
}
