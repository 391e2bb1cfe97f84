#include "screens/tables/news/text_wrap.h"

#include "foundation/text/Text.h"

WrappedText WrapLines(const TArrayOfString& lines, int columns) {
  WrappedText wrapped;
  for (int i = 0; i < std::ssize(lines); ++i) {
    std::string_view rest = lines[i];
    for (int left = Columns(rest); left > columns && columns > 2;) {
      std::string part = CutColumns(rest, columns - 1);
      if (Columns(part) < columns - 1) part = CutColumns(rest, columns);
      rest.remove_prefix(part.size());
      left -= Columns(part);
      wrapped.lines.push_back(std::move(part));
    }
    wrapped.lines.emplace_back(rest);
    wrapped.source.resize(wrapped.lines.size(), i);
  }
  return wrapped;
}
