#include "foundation/text/utility_text.h"

#include <algorithm>
#include <utility>

#include "foundation/text/TGxANSI.h"
#include "foundation/text/TGxPOS.h"
#include "foundation/text/TGxSLU.h"
#include "foundation/text/Text.h"

namespace {

std::string Unquoted(std::string field) {
  const bool quoted = field.size() >= 2 && field.front() == '"' && field.back() == '"';
  return quoted ? field.substr(1, field.size() - 2) : field;
}

TArrayOfString Lines(const StringList& list) {
  TArrayOfString lines;
  for (const auto& line : list) lines.push_back(line.text);
  return lines;
}

// Which fields of a chart type's style name criteria groups.
std::vector<std::size_t> ItemPositions(int parameter) {
  if (parameter >= 34 && parameter <= 43) return {6, 8, 10, 12};
  if (parameter >= 45 && parameter <= 54) return {2, 4, 6};
  if ((parameter >= 56 && parameter <= 65) || (parameter >= 67 && parameter <= 76)) return {4, 6};
  return {};
}

}  // namespace

bool TGxU::SplitFields(std::string_view given, char delimiter, TArrayOfString& fields) {
  fields = TGxPOS::SplitOutsideBrackets(Trim(given), delimiter);
  if (fields.back().empty()) fields.pop_back();
  for (std::string& field : fields) field = Unquoted(std::move(field));
  return !fields.empty();
}
TArrayOfString TGxU::SplitFields(std::string_view text, char delimiter) {
  TArrayOfString fields;
  SplitFields(text, delimiter, fields);
  return fields;
}

std::string TGxU::SplitToLines(std::string_view text, char delimiter) {
  std::string lines;
  for (const std::string& field : SplitFields(text, delimiter)) lines += field + "\r\n";
  return lines;
}
StringList TGxU::SplitToStringList(std::string_view text, std::string_view separator) {
  return ToSplitList(text, separator);
}
StringList TGxU::NewSplitList(std::string_view text, std::string_view separator, bool sorted) {
  return ToSplitList(text, separator, sorted);
}

bool TGxU::SplitFirstField(std::string_view text, std::string& head, std::string& rest) {
  const std::size_t end = text.find('|');
  const bool found = end != text.npos;
  const std::string_view whole = text;  // `text` may lie in one of the two
  std::string before(found ? whole.substr(0, end) : ""), after(found ? whole.substr(end + 1) : whole);
  head = std::move(before);
  rest = std::move(after);
  return !head.empty();
}

bool TGxU::SplitKeyAndIds(std::string_view text, std::string& key, std::string& ids) {
  const std::size_t end = text.find(' ');
  if (end == text.npos) {
    key.clear();
    ids.clear();
    return false;
  }
  TArrayOfString items = SplitFields(text.substr(end), ',');
  for (std::string& item : items)
    if (const std::string id = Trim(item); Columns(id) > 4) item = CutColumns(id, 4);
  key = text.substr(0, end);
  ids = JoinArray(items, ",");
  return !key.empty();
}

std::string TGxU::GetDelimitedText(const StringList& lines, char delimiter) {
  return JoinArray(Lines(lines), std::string(1, delimiter));
}
std::string TGxU::JoinArray(const TArrayOfString& items, std::string_view delimiter) { return Join(items, delimiter); }
std::string TGxU::ConcatArray(const TArrayOfString& items) { return Join(items, ""); }

std::string TGxU::MergeDelimited(std::string_view text1, std::string_view text2, char delimiter) {
  StringList merged(true, StringList::Duplicates::Accept);
  for (std::string& field : SplitFields(text1, delimiter)) merged.Add(std::move(field));
  for (std::string& field : SplitFields(text2, delimiter))
    if (merged.IndexOf(field) < 0) merged.Add(std::move(field));
  return GetDelimitedText(merged, delimiter);
}

std::string TGxU::CollectParamValues(std::string_view text, char delimiter) {
  StringList parameters, found(true);
  for (std::string& item : Split(text, std::string(1, delimiter))) parameters.Add(std::move(item));
  for (int i = 0; i < parameters.Count(); ++i) {
    const TArrayOfString values = SplitFields(parameters.Value(i), ',');
    for (const std::size_t position : ItemPositions(LeadingNumberToInt(parameters.Name(i), -1)))
      if (position < values.size()) found.Add(values[position]);
  }
  return GetDelimitedText(found, delimiter);
}

TArrayOfSingle TGxU::ItemWidths(std::string_view text) {
  TArrayOfSingle widths;
  for (const auto& item : ToSplitList(text, ",")) widths.push_back(static_cast<float>(Columns(item.text)) / 2);
  return widths;
}

int TGxU::FindString(const StringList& lines, std::string_view text, int start) {
  for (int i = std::max(0, start); i < lines.Count(); ++i)
    if (lines[i] == text) return i;
  return -1;
}
bool TGxU::ContainsTextCI(std::string_view text, std::string_view part) {
  return !part.empty() && UpperCase(text).find(UpperCase(part)) != std::string::npos;
}
bool TGxU::AnyIsMinusOne(std::initializer_list<int> values) {
  return values.size() == 0 || std::ranges::find(values, -1) != values.end();
}
bool TGxU::IsAllZero(std::span<const std::uint8_t> bytes) {
  return std::ranges::all_of(bytes, [](std::uint8_t byte) { return byte == 0; });
}
bool TGxU::IsAllZeroId(std::string_view id) { return id == "0000" || id == "00000"; }
bool TGxU::IsPlainText(std::string_view text) {
  const auto end = std::ranges::find_if(text, [](char c) { return static_cast<std::uint8_t>(c) < 0x20; });
  return std::all_of(text.begin(), end, [](char c) { return static_cast<std::uint8_t>(c) < 0x80; });
}
int TGxU::MapKeyToValue(int key, std::initializer_list<int> keys, std::initializer_list<int> values, int otherwise) {
  const std::size_t i = static_cast<std::size_t>(std::ranges::find(keys, key) - keys.begin());
  return i < std::min(keys.size(), values.size()) ? values.begin()[i] : otherwise;
}

std::string TGxU::CopyText(std::string_view text, int start, int count) {
  return TGxANSI::CopyText(text, start, count);
}
std::string TGxU::TextBeforeParen(std::string_view text) { return std::string(text.substr(0, text.find('('))); }
std::string TGxU::StripSpaces(std::string_view text) { return Replace(Replace(text, " ", ""), "　", ""); }
std::string TGxU::UpperCaseBig5(std::string_view text) { return UpperCase(text); }

std::string TGxU::ReplaceSetChars(std::string_view text, std::string_view set) {
  std::string result(text);
  for (char& c : result)
    if (static_cast<std::uint8_t>(c) < 0x80 && set.find(c) != set.npos) c = '_';
  return result;
}

std::string TGxU::SpaceOutCode(std::string_view given) {
  const std::string text = StripSpaces(given);
  const std::string first = CutColumns(text, 2), rest = text.substr(first.size());
  if (Columns(text) == 4) return first + "　　" + rest;
  if (Columns(text) != 6) return text;
  const std::string second = CutColumns(rest, 2);
  return first + ' ' + second + ' ' + rest.substr(second.size());
}

std::string TGxU::PadShortName(std::string_view given) {
  std::string text = Trim(given);
  if (text.find(' ') != text.npos) text = StripSpaces(text);
  const std::string first = CutColumns(text, 2);
  const bool two_characters = Columns(text) == 4 && static_cast<std::uint8_t>(text[0]) >= 0x80;
  return two_characters ? first + "　" + text.substr(first.size()) : text;
}

std::string TGxU::TrimTrailingZeros(std::string_view text) {
  const std::size_t last = text.find_last_not_of('0');
  if (text.find('.') == text.npos || last == text.npos || last == 0) return std::string(text);
  return std::string(text.substr(0, text[last] == '.' ? last : last + 1));
}

float TGxU::TextToFloat(std::string_view text, float otherwise) {
  if (text.empty()) return 0;
  if (SameText(Trim(text), "NAN")) return kNoValue;
  const std::optional<double> value = ParseFloat(text);
  return value ? static_cast<float>(*value) : otherwise;
}

int TGxU::LeadingNumberToInt(std::string_view text, int otherwise) {
  return ParseInt(text.substr(0, text.find_first_not_of("$+-0123456789ABCDEFabcdef")), otherwise);
}

std::string TGxU::FloatToText(int decimals, bool show_zero, float value, bool plus, int width) {
  if (!HasValue(value)) return "";
  if (value == 0) return show_zero ? "0" : "";
  std::string text = FixedDecimals(value, decimals);
  if (plus && value > 0) text.insert(0, 1, '+');
  if (width < 0) text = TrimTrailingZeros(text);
  const std::size_t point = text.find('.');
  if (width == 0 || point == text.npos) return text;
  text.resize(std::clamp<std::size_t>(static_cast<std::size_t>(std::abs(width)), point, text.size()));
  if (text.ends_with('.')) text.pop_back();
  return text;
}

std::string TGxU::FormatByCode(int code, float value) {
  return FloatToText(code >> 12, (code >> 8 & 15) == 1, value, (code >> 4 & 15) == 1, code & 15);
}
