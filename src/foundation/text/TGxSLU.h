#pragma once
// String lists from files and from separated texts, and the element of sorted key lists.
#include <optional>
#include <string>
#include <string_view>

#include "foundation/text/StringList.h"

namespace TGxSLU {

// None when the file is missing and the list is not wanted anyway. A file that exists but cannot be read is an
// error, so that nobody saves an empty list over it.
std::optional<StringList> LoadList(std::string_view file, bool sorted = false, bool drop_blank_lines = false,
                                   bool create_anyway = false);
void DeleteItem(StringList& list, std::string_view line);
void DropBlankLines(StringList& list);

// A list without lines deletes the file. The list is empty afterwards, unless saving failed.
bool SaveAndFree(StringList& lines, std::string_view file, bool sorted = false);
inline bool SaveAndFreeStrings(StringList& lines, std::string_view file, bool sorted = false) {
  return SaveAndFree(lines, file, sorted);
}

}  // namespace TGxSLU

// The parts of a text between separators, which are found without regard to letter case. A last part counts only
// when it is not empty; line breaks separate too.
StringList ToSplitList(std::string_view text, std::string_view separator, bool sorted = false);

// The object of a line in a sorted list of keys: the record that the line stands for.
struct ToSortObj {
  ToSortObj(std::string_view key, void* record);
  std::string Key;  // trimmed
  void* Record;
};
