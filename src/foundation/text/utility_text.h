#pragma once
// TGxU: texts, lists and numbers. Out of text come values; where a bool is answered too, it tells whether there was
// anything.
#include <algorithm>
#include <cstdint>
#include <initializer_list>
#include <span>
#include <string>
#include <string_view>

#include "foundation/Series.h"
#include "foundation/text/StringList.h"

namespace TGxU {

// Fields between delimiters. What stands in square brackets is one piece, a field in double quotes loses them, and a
// delimiter at the end has no field behind it.
TArrayOfString SplitFields(std::string_view text, char delimiter);
bool SplitFields(std::string_view text, char delimiter, TArrayOfString& fields);
std::string SplitToLines(std::string_view text, char delimiter);                  // each field ended by CR LF
StringList SplitToStringList(std::string_view text, std::string_view separator);  // in any letter case
StringList NewSplitList(std::string_view text, std::string_view separator, bool sorted = false);
bool SplitFirstField(std::string_view text, std::string& head, std::string& rest);  // at the first "|"
bool SplitKeyAndIds(std::string_view text, std::string& key, std::string& ids);     // "KEY 2330xx,2317" -> 2330,2317
std::string GetDelimitedText(const StringList& lines, char delimiter);
std::string JoinArray(const TArrayOfString& items, std::string_view delimiter);
std::string ConcatArray(const TArrayOfString& items);
std::string MergeDelimited(std::string_view text1, std::string_view text2, char delimiter);  // sorted
std::string CollectParamValues(std::string_view text, char delimiter);
TArrayOfSingle ItemWidths(std::string_view text);  // of comma-separated items, in Chinese characters

int FindString(const StringList& lines, std::string_view text, int start = 0);  // exactly so; -1: none
bool ContainsTextCI(std::string_view text, std::string_view part);
constexpr bool IsMaxInt(std::int32_t v) { return v == 0x7FFFFFFF; }
bool AnyIsMinusOne(std::initializer_list<int> values);  // also when there are none
constexpr bool IsKindFour(std::uint8_t kind) { return (kind & 15) == 4; }
bool IsAllZero(std::span<const std::uint8_t> bytes);
bool IsAllZeroId(std::string_view id);    // the weighted index, "0000" or "00000"
bool IsPlainText(std::string_view text);  // ASCII up to the first control character
int MapKeyToValue(int key, std::initializer_list<int> keys, std::initializer_list<int> values, int otherwise);

std::string CopyText(std::string_view text, int start, int count);  // bytes, from 1
std::string TextBeforeParen(std::string_view text);
std::string StripSpaces(std::string_view text);  // half-width and full-width ones
std::string UpperCaseBig5(std::string_view text);
std::string ReplaceSetChars(std::string_view text, std::string_view set);  // each becomes "_"
std::string SpaceOutCode(std::string_view text);  // names of two and three Chinese characters, to the width of four
std::string PadShortName(std::string_view text);  // a name of two Chinese characters gets a full-width space inside
std::string TrimTrailingZeros(std::string_view text);
inline void ZeroFill(std::span<std::uint8_t> bytes) { std::fill(bytes.begin(), bytes.end(), std::uint8_t{0}); }

float TextToFloat(std::string_view text, float otherwise = 0);  // "NAN" is the missing value
int LeadingNumberToInt(std::string_view text, int otherwise = 0);
// Width: 0 any, else the decimals are cut until the text fits; below 0 without zeros at the end.
std::string FloatToText(int decimals, bool show_zero, float value, bool plus = false, int width = 0);
// The same with all of it in one number: decimals << 12 | show zero << 8 | plus << 4 | width.
std::string FormatByCode(int code, float value);
constexpr int Clamp(int value, int low, int high) { return value < low ? low : value > high ? high : value; }
constexpr int LastIndex(int start, int count) { return start + count - 1; }
// A time of day, and a number that counts on from 0 behind 1023: it must not reach into the seconds.
constexpr std::int32_t PackCode(int hour, int minute, int second, int number) {
  return static_cast<std::int32_t>((hour & 0xFFu) << 22 | (minute & 0xFFu) << 16 | (second & 0xFFu) << 10 |
                                   (number & 0x3FFu));
}
constexpr std::int32_t PackVersion(int a, int b, int c) {
  return static_cast<std::int32_t>((a & 0xFFFFu) << 16 | (b & 0xFFFFu) << 8 | (c & 0xFFFFu));
}

}  // namespace TGxU
