#pragma once
// The comma lists in which queries get their arguments.
#include "foundation/text/Text.h"

class Arguments {
 public:
  explicit Arguments(std::string_view text) : items_(Split(text, ",")) {}  // at least one, if empty

  int Count() const { return static_cast<int>(items_.size()); }
  std::string Text(int i) const { return i < Count() ? Trim(items_[i]) : std::string(); }
  int Number(int i, int otherwise) const { return ParseInt(Text(i), otherwise); }

 private:
  TArrayOfString items_;
};

inline std::string AsLines(const TArrayOfString& lines) { return lines.empty() ? "" : Join(lines, "\r\n") + "\r\n"; }
