#include "foundation/text/delimited_text.h"

#include <algorithm>

#include "foundation/text/Text.h"

namespace {
bool Blank(char c) { return static_cast<unsigned char>(c) <= ' '; }
}  // namespace

std::vector<std::string> SplitDelimited(std::string_view text, char separator) {
  std::vector<std::string> fields;
  std::size_t i = 0;
  const auto skip = [&] {
    while (i < text.size() && Blank(text[i])) ++i;
  };
  skip();
  while (i < text.size()) {
    std::string& field = fields.emplace_back();
    if (text[i] == '"') {
      for (++i; i < text.size(); ++i) {
        if (text[i] != '"')
          field += text[i];
        else if (text.substr(i + 1).starts_with('"'))
          field += text[i++];
        else
          break;
      }
      ++i;
    } else {
      while (i < text.size() && !Blank(text[i]) && text[i] != separator) field += text[i++];
    }
    skip();
    if (i < text.size() && text[i] == separator) {
      ++i;
      skip();
      if (i >= text.size()) fields.emplace_back();
    }
  }
  return fields;
}

std::string QuoteField(const std::string& field, char separator) {
  const bool plain = std::ranges::none_of(field, [&](char c) { return Blank(c) || c == separator || c == '"'; });
  return plain ? field : '"' + Replace(field, "\"", "\"\"") + '"';
}

std::string JoinDelimited(const std::vector<std::string>& fields, char separator) {
  std::string text;
  for (const std::string& field : fields) {
    if (&field != fields.data()) text += separator;
    text += QuoteField(field, separator);
  }
  return text;
}
