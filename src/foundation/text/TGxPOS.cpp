#include "foundation/text/TGxPOS.h"

#include <algorithm>

// UTF-8 lets all of this go byte by byte: no character holds the first byte of another.

bool TGxPOS::MatchAt(std::string_view text, int position, std::string_view pattern) {
  const auto at = static_cast<std::size_t>(position) - 1;
  return position > 0 && at < text.size() && !pattern.empty() && text.substr(at).starts_with(pattern);
}

std::optional<int> TGxPOS::FindMatchingClose(std::string_view text, std::string_view open, std::string_view close,
                                             int start) {
  int depth = 1;
  for (int i = std::max(start, 1) + static_cast<int>(open.size()); i <= std::ssize(text); ++i) {
    if (MatchAt(text, i, open)) {
      ++depth;
    } else if (MatchAt(text, i, close) && --depth == 0) {
      return i + static_cast<int>(close.size());
    }
  }
  return {};
}

std::optional<TGxPOS::Parts> TGxPOS::SplitAtToken(std::string_view text, std::string_view token, int start) {
  const auto from = static_cast<std::size_t>(std::max(start, 1) - 1);
  const std::size_t at = token.empty() ? text.npos : text.find(token, from);
  if (at == text.npos) return {};
  return Parts{std::string(text.substr(from, at - from)), std::string(text.substr(at + token.size())),
               static_cast<int>(at) + 1};
}

TArrayOfString TGxPOS::SplitOutsideBrackets(std::string_view text, char delimiter, bool drop_unclosed) {
  // Seen from the end, a "[" closes when a "]" is left for it. Looking for each one's end would take forever on a text
  // of nothing but "[".
  std::vector<bool> closes(text.size());
  int ends = 0;
  for (std::size_t i = text.size(); i-- > 0;) {
    if (text[i] == ']') ++ends;
    if (text[i] == '[' && ends > 0) --ends, closes[i] = true;
  }
  TArrayOfString parts(1);
  int depth = 0;
  for (std::size_t i = 0; i < text.size(); ++i) {
    if (text[i] == '[' && closes[i]) ++depth;
    if (text[i] == ']' && depth > 0) --depth;
    if (text[i] == delimiter && depth == 0)
      parts.emplace_back();
    else if (text[i] != '[' || closes[i] || !drop_unclosed)
      parts.back() += text[i];
  }
  return parts;
}
