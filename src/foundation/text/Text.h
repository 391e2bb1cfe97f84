#pragma once
// Text is std::string, and text is UTF-8. Big5 (code page 950) exists only as bytes: in files, records and packets.
#include <cstdint>
#include <initializer_list>
#include <optional>
#include <span>
#include <string>
#include <string_view>
#include <type_traits>
#include <vector>

#include "foundation/Series.h"

// The two crossings. Every byte sequence comes back unchanged: a byte or pair without a character of its own is
// the code point U+100000 + its value. A character that Big5 lacks becomes a full-width question mark.
std::string FromBig5(std::span<const std::uint8_t> bytes);
Bytes ToBig5(std::string_view text);
char32_t ShownCharacter(char32_t c);  // what to draw for such a code point; any other character is itself

// The character at byte i, and i moved behind it. A byte that is no UTF-8 counts as a character of its own.
char32_t NextCharacter(std::string_view text, std::size_t& i);
void AppendCharacter(std::string& text, char32_t c);

// Columns: 2 for a Chinese character, 1 for a letter, as in Big5 bytes. Widths of fields and of the screen.
int Columns(std::string_view text);
std::string CutColumns(std::string_view text, int columns);  // never splits a character
std::string PadColumns(std::string_view text, int columns);  // blanks behind it; negative: before it

// The order of sorted lists and files: by Big5 bytes (strokes), ASCII letters without regard to case.
int CompareText(std::string_view a, std::string_view b);
inline bool SameText(std::string_view a, std::string_view b) { return CompareText(a, b) == 0; }

std::string Trim(std::string_view text);       // without characters of code 32 and below at both ends
std::string UpperCase(std::string_view text);  // ASCII letters only, as below
std::string LowerCase(std::string_view text);
std::vector<std::string> Split(std::string_view text, std::string_view separator);  // "" gives one empty part
std::string Join(std::span<const std::string> parts, std::string_view separator);
std::string Replace(std::string_view text, std::string_view from, std::string_view to);  // every one

// The whole text, blanks around it apart, as a number; "$1F" is hexadecimal.
std::optional<std::int32_t> ParseInt(std::string_view text);
std::optional<double> ParseFloat(std::string_view text);
inline int ParseInt(std::string_view text, int otherwise) { return ParseInt(text).value_or(otherwise); }

// A number with that many decimals, rounded as people do it by hand (0.285 -> 0.29), the same in every locale.
std::string FixedDecimals(double value, int decimals);

class FormatArgument {
 public:
  template <class T>
  requires(std::is_integral_v<T> || std::is_enum_v<T>) FormatArgument(T v)
      : kind_(Integer), integer_(static_cast<std::int64_t>(v)), wide_(sizeof(T) > 4) {}
  template <class T>
  requires std::is_floating_point_v<T> FormatArgument(T v) : kind_(Float), float_(v) {}
  FormatArgument(std::string_view v) : kind_(String), text_(v) {}
  FormatArgument(const std::string& v) : kind_(String), text_(v) {}
  FormatArgument(const char* v) : kind_(String), text_(v) {}

 private:
  friend std::string FormatList(std::string_view, std::initializer_list<FormatArgument>);
  enum { Integer, Float, String } kind_;
  std::int64_t integer_ = 0;
  bool wide_ = false;
  double float_ = 0;
  std::string_view text_;
};
std::string FormatList(std::string_view format, std::initializer_list<FormatArgument> arguments);

// %d %u %s %f %x %X %% with "-", width and precision ("%-7s", "%4.4X", "%2.2d", "%.2f"). Widths are columns; a
// precision cuts a %s and pads a number with zeros; %f alone has two decimals; %X of a negative int has 8 digits.
template <class... A>
std::string Format(std::string_view format, const A&... arguments) {
  return FormatList(format, {FormatArgument(arguments)...});
}
