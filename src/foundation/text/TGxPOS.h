#pragma once
// Tokens and matching brackets in a text. Positions count from 1, in bytes of the text.
#include <optional>
#include <string>
#include <string_view>

#include "foundation/Series.h"

namespace TGxPOS {

bool MatchAt(std::string_view text, int position, std::string_view pattern);

// An `open` token stands at `start`: the position behind the `close` token that ends it. Inner pairs are skipped.
std::optional<int> FindMatchingClose(std::string_view text, std::string_view open, std::string_view close, int start);

struct Parts {
  std::string before, after;  // what stands from the start to the token, and behind it
  int position;               // of the token
};
std::optional<Parts> SplitAtToken(std::string_view text, std::string_view token, int start);

// The parts between the delimiters outside square brackets; "" gives one empty part. A "[" that never closes is a
// character like others, or dropped.
TArrayOfString SplitOutsideBrackets(std::string_view text, char delimiter, bool drop_unclosed = false);

}  // namespace TGxPOS
