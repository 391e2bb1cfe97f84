#include "foundation/text/Text.h"

#include <algorithm>
#include <charconv>
#include <cmath>
#include <numeric>
#include <stdexcept>
#include <utility>

namespace {

constexpr char32_t kRaw = 0x100000;         // + a byte or pair that has no character of its own
constexpr std::uint16_t kUnknown = 0xA148;  // the full-width question mark

bool IsLead(int byte) { return byte >= 0x81 && byte <= 0xFE; }
bool IsTrail(int byte) { return byte >= 0x40 && byte <= 0xFE && byte != 0x7F; }

// Its characters, a line for each lead byte from A1 on. "." has none there.
constexpr std::string_view kCharacters =
#include "foundation/text/big5.inc"
    ;

// The pairs that are left to users and makers of fonts. Unicode's private area has them in this order.
constexpr std::pair<int, int> kPrivate[] = {{0xFA40, 0xFEFE}, {0x8E40, 0xA0FE}, {0x8140, 0x8DFE}, {0xC6A1, 0xC8FE}};

// They look like another pair, which is the one that their character becomes.
constexpr int kDoubles[] = {0xA2A4, 0xA2A5, 0xA2A6, 0xA2A7, 0xA2CC, 0xA2CE, 0xF9FA, 0xF9FB, 0xF9FC, 0xF9FD};

struct Tables {
  std::vector<char32_t> character = std::vector<char32_t>(0x10000);  // by pair
  std::vector<char32_t> shown;                                       // the same, also for pairs that do not come back
  std::vector<std::uint16_t> big5 = std::vector<std::uint16_t>(0x10000);  // by character; 0: none

  Tables() {
    std::iota(character.begin(), character.end(), kRaw);
    const auto next = [](int& pair) {
      while (!IsTrail(++pair & 0xFF) || ((pair & 0xFF) >= 0x80 && (pair & 0xFF) <= 0xA0)) continue;
    };
    int pair = 0xA13F;
    for (std::size_t i = 0; i < kCharacters.size();) {
      const char32_t c = NextCharacter(kCharacters, i);
      if (c == '\n') continue;
      next(pair);
      if (c != '.') character[pair] = c;
    }
    char32_t c = 0xE000;
    for (const auto& [first, last] : kPrivate)
      for (pair = first; pair <= last; next(pair)) character[pair] = c++;
    shown = character;
    for (const int twin : kDoubles) character[twin] = kRaw + twin;
    for (pair = 0x8140; pair <= 0xFEFE; ++pair)
      if (character[pair] < kRaw) big5[character[pair]] = static_cast<std::uint16_t>(pair);
  }
};
const Tables& Big5() {
  static const Tables& tables = *new Tables;  // not freed: global objects save their texts at the very end
  return tables;
}

// The Big5 value of a character: one byte below 0x100, else a pair.
int Big5Of(char32_t c) {
  if (c < 0x80) return static_cast<int>(c);
  if (c >= kRaw) {
    const int value = static_cast<int>(c - kRaw);
    const bool ours = value > 0xFF ? IsLead(value >> 8) && IsTrail(value & 0xFF) : value >= 0x80;
    return ours ? value : kUnknown;
  }
  const int pair = c < 0x10000 ? Big5().big5[c] : 0;
  return pair ? pair : kUnknown;
}

char Upper(char c) { return c >= 'a' && c <= 'z' ? static_cast<char>(c - 32) : c; }
char Lower(char c) { return c >= 'A' && c <= 'Z' ? static_cast<char>(c + 32) : c; }

}  // namespace

char32_t NextCharacter(std::string_view text, std::size_t& i) {
  const auto byte = [&](std::size_t k) { return static_cast<std::uint8_t>(text[k]); };
  const std::uint8_t first = byte(i++);
  if (first < 0x80) return first;
  const int more = first >= 0xF0 ? 3 : first >= 0xE0 ? 2 : 1;
  char32_t c = first & (0x3F >> more);
  if (first < 0xC2 || first > 0xF4 || i + more > text.size()) return kRaw + first;
  for (int k = 0; k < more; ++k) {
    if ((byte(i + k) & 0xC0) != 0x80) return kRaw + first;
    c = c << 6 | (byte(i + k) & 0x3F);
  }
  const char32_t least = more == 1 ? 0x80 : more == 2 ? 0x800 : 0x10000;  // a longer form could hide a separator
  if (c < least || c > 0x10FFFF || (c >= 0xD800 && c < 0xE000)) return kRaw + first;
  i += more;
  return c;
}

void AppendCharacter(std::string& text, char32_t c) {
  if (c < 0x80) {
    text += static_cast<char>(c);
    return;
  }
  const int more = c < 0x800 ? 1 : c < 0x10000 ? 2 : 3;
  text += static_cast<char>((0xFF00 >> (more + 1) & 0xFF) | c >> 6 * more);
  for (int k = more - 1; k >= 0; --k) text += static_cast<char>(0x80 | (c >> 6 * k & 0x3F));
}

std::string FromBig5(std::span<const std::uint8_t> bytes) {
  std::string text;
  text.reserve(bytes.size() * 3 / 2);
  for (std::size_t i = 0; i < bytes.size(); ++i) {
    if (bytes[i] < 0x80) {
      text += static_cast<char>(bytes[i]);
    } else if (IsLead(bytes[i]) && i + 1 < bytes.size() && IsTrail(bytes[i + 1])) {
      AppendCharacter(text, Big5().character[bytes[i] << 8 | bytes[i + 1]]);
      ++i;
    } else {
      AppendCharacter(text, kRaw + bytes[i]);
    }
  }
  return text;
}

Bytes ToBig5(std::string_view text) {
  Bytes bytes;
  bytes.reserve(text.size());
  for (std::size_t i = 0; i < text.size();) {
    const int value = Big5Of(NextCharacter(text, i));
    if (value > 0xFF) bytes.push_back(static_cast<std::uint8_t>(value >> 8));
    bytes.push_back(static_cast<std::uint8_t>(value));
  }
  return bytes;
}

char32_t ShownCharacter(char32_t c) {
  return c >= kRaw && c - kRaw < 0x10000 && IsLead((c - kRaw) >> 8) ? Big5().shown[c - kRaw] : c;
}

int Columns(std::string_view text) {
  int columns = 0;
  for (std::size_t i = 0; i < text.size();) columns += Big5Of(NextCharacter(text, i)) > 0xFF ? 2 : 1;
  return columns;
}

std::string CutColumns(std::string_view text, int columns) {
  std::size_t i = 0;
  while (i < text.size()) {
    std::size_t next = i;
    columns -= Big5Of(NextCharacter(text, next)) > 0xFF ? 2 : 1;
    if (columns < 0) break;
    i = next;
  }
  return std::string(text.substr(0, i));
}

std::string PadColumns(std::string_view text, int columns) {
  const std::string blanks(static_cast<std::size_t>(std::max(0, std::abs(columns) - Columns(text))), ' ');
  return columns < 0 ? blanks + std::string(text) : std::string(text) + blanks;
}

int CompareText(std::string_view a, std::string_view b) {
  const auto order = [](std::string_view text, std::size_t& at) {
    if (static_cast<std::uint8_t>(text[at]) < 0x80) return Upper(text[at++]) << 8;
    const char32_t c = NextCharacter(text, at);
    const int value = Big5Of(c);
    if (value == kUnknown && c != U'？') return 0x10000 + static_cast<int>(c);  // behind all that Big5 has
    return value > 0xFF ? value : value << 8;
  };
  std::size_t i = 0, j = 0;
  while (i < a.size() && j < b.size()) {
    const int x = order(a, i), y = order(b, j);
    if (x != y) return x < y ? -1 : 1;
  }
  return static_cast<int>(i < a.size()) - static_cast<int>(j < b.size());
}

std::string Trim(std::string_view text) {
  const auto blank = [](char c) { return static_cast<std::uint8_t>(c) <= 32; };
  while (!text.empty() && blank(text.front())) text.remove_prefix(1);
  while (!text.empty() && blank(text.back())) text.remove_suffix(1);
  return std::string(text);
}

std::string UpperCase(std::string_view text) {
  std::string result(text);
  std::ranges::transform(result, result.begin(), Upper);
  return result;
}

std::string LowerCase(std::string_view text) {
  std::string result(text);
  std::ranges::transform(result, result.begin(), Lower);
  return result;
}

std::vector<std::string> Split(std::string_view text, std::string_view separator) {
  std::vector<std::string> parts;
  for (std::size_t end; !separator.empty() && (end = text.find(separator)) != text.npos;) {
    parts.emplace_back(text.substr(0, end));
    text.remove_prefix(end + separator.size());
  }
  parts.emplace_back(text);
  return parts;
}

std::string Join(std::span<const std::string> parts, std::string_view separator) {
  std::string text;
  for (const std::string& part : parts) {
    if (&part != parts.data()) text += separator;
    text += part;
  }
  return text;
}

std::string Replace(std::string_view text, std::string_view from, std::string_view to) {
  return Join(Split(text, from), to);
}

std::optional<std::int32_t> ParseInt(std::string_view given) {
  const std::string trimmed = Trim(given);
  std::string_view text = trimmed;
  const bool negative = text.starts_with('-');
  if (negative || text.starts_with('+')) text.remove_prefix(1);
  const bool hex = text.starts_with('$');
  if (hex) text.remove_prefix(1);
  std::uint32_t value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value, hex ? 16 : 10);
  if (text.empty() || error != std::errc() || end != text.data() + text.size()) return {};
  if (!hex && value > 0x7FFFFFFFu + negative) return {};
  return static_cast<std::int32_t>(negative ? 0 - value : value);
}

std::optional<double> ParseFloat(std::string_view given) {
  const std::string trimmed = Trim(given);
  std::string_view text = trimmed;
  if (text.starts_with('+')) text.remove_prefix(1);
  double value = 0;
  const auto [end, error] = std::from_chars(text.data(), text.data() + text.size(), value);
  if (text.empty() || error != std::errc() || end != text.data() + text.size() || !std::isfinite(value)) return {};
  return value;
}

std::string FixedDecimals(double value, int decimals) {
  if (!std::isfinite(value)) return std::isnan(value) ? "NAN" : value < 0 ? "-INF" : "INF";
  // 15 significant digits are what a double tells for sure; from them on the rounding is decimal.
  char digits[32];
  const auto end =
      std::to_chars(digits, digits + sizeof digits, std::fabs(value), std::chars_format::scientific, 14).ptr;
  const char* e = std::find(digits, end, 'e') + 1;
  int exponent = 0;
  std::from_chars(*e == '+' ? e + 1 : e, end, exponent);
  std::string number = digits[0] + std::string(digits + 2, 14);  // 0.d1d2d3... times 10 to the (exponent + 1)
  int before = exponent + 1;                                     // digits before the point
  if (before < 0) number.insert(0, static_cast<std::size_t>(-before), '0'), before = 0;
  decimals = std::clamp(decimals, 0, 60);
  const std::size_t keep = static_cast<std::size_t>(before + decimals);
  if (keep < number.size()) {
    const bool up = number[keep] >= '5';
    number.resize(keep);
    std::size_t i = keep;
    while (up && i > 0 && number[i - 1] == '9') number[--i] = '0';
    if (up && i > 0) ++number[i - 1];
    if (up && i == 0) number.insert(0, 1, '1'), ++before;
  }
  number.resize(static_cast<std::size_t>(before + decimals), '0');
  if (before == 0) number.insert(0, 1, '0'), before = 1;
  const bool negative = value < 0 && number.find_first_not_of('0') != number.npos;
  if (decimals > 0) number.insert(static_cast<std::size_t>(before), 1, '.');
  return negative ? '-' + number : number;
}

std::string FormatList(std::string_view format, std::initializer_list<FormatArgument> arguments) {
  std::string result;
  auto next = arguments.begin();
  for (std::size_t i = 0; i < format.size(); ++i) {
    if (format[i] != '%') {
      result += format[i];
      continue;
    }
    std::size_t at = i + 1;
    const bool left = at < format.size() && format[at] == '-';
    if (left) ++at;
    const auto number = [&](int otherwise) {
      const std::size_t start = at;
      int value = 0;
      while (at < format.size() && format[at] >= '0' && format[at] <= '9' && value < 10000)
        value = value * 10 + (format[at++] - '0');
      return at == start ? otherwise : value;
    };
    const int width = number(0);
    int precision = -1;
    if (at < format.size() && format[at] == '.') ++at, precision = number(0);
    const char kind = at < format.size() ? format[at] : '\0';
    if (kind == '%') {
      result += '%';
      i = at;
      continue;
    }
    if (std::string_view("dusfxX").find(kind) == std::string_view::npos || kind == '\0' || next == arguments.end()) {
      result += '%';  // not ours: it stays as it stands
      continue;
    }
    const FormatArgument& a = *next++;
    std::string field;
    if (kind == 's') {
      field = a.kind_ == a.String    ? std::string(a.text_)
              : a.kind_ == a.Integer ? std::to_string(a.integer_)
                                     : FixedDecimals(a.float_, 2);
      if (precision >= 0) field = CutColumns(field, precision);
    } else if (a.kind_ == a.String) {
      throw std::invalid_argument("a text for %" + std::string(1, kind) + " in: " + std::string(format));
    } else if (kind == 'f') {
      field =
          FixedDecimals(a.kind_ == a.Float ? a.float_ : static_cast<double>(a.integer_), precision < 0 ? 2 : precision);
    } else {
      const std::int64_t v = a.kind_ == a.Integer ? a.integer_ : RoundToInteger<std::int64_t>(a.float_);
      const bool hex = kind != 'd' && kind != 'u';
      const std::uint64_t magnitude = !hex && v < 0                                  ? 0 - static_cast<std::uint64_t>(v)
                                      : a.wide_ && v != static_cast<std::int32_t>(v) ? static_cast<std::uint64_t>(v)
                                      : hex                                          ? static_cast<std::uint32_t>(v)
                                                                                     : static_cast<std::uint64_t>(v);
      char digits[24];
      field.assign(digits, std::to_chars(digits, digits + sizeof digits, magnitude, hex ? 16 : 10).ptr);
      if (kind == 'X') field = UpperCase(field);
      if (static_cast<int>(field.size()) < precision)
        field.insert(0, static_cast<std::size_t>(precision) - field.size(), '0');
      if (!hex && v < 0) field.insert(0, 1, '-');
    }
    result += PadColumns(field, left ? width : -width);
    i = at;
  }
  return result;
}
