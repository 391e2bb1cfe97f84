#include "foundation/text/TGxSLU.h"

#include <stdexcept>

#include "foundation/files/Files.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

std::optional<StringList> TGxSLU::LoadList(std::string_view file, bool sorted, bool drop_blank_lines,
                                           bool create_anyway) {
  StringList list(sorted);
  const Files::Loaded loaded = TGxU::ReadLines(list, file);
  if (loaded == Files::Loaded::Unreadable) throw std::runtime_error("cannot read " + std::string(file));
  if (loaded == Files::Loaded::Missing && !create_anyway) return {};
  if (drop_blank_lines) DropBlankLines(list);
  return list;
}

void TGxSLU::DeleteItem(StringList& list, std::string_view line) { list.Delete(list.IndexOf(line)); }

void TGxSLU::DropBlankLines(StringList& list) {
  for (int i = list.Count() - 1; i >= 0; --i)
    if (Trim(list[i]).empty()) list.Delete(i);
}

bool TGxSLU::SaveAndFree(StringList& lines, std::string_view file, bool sorted) {
  if (!file.empty() && lines.Empty() && Files::Exists(file) && !Files::Delete(file)) return false;
  if (!file.empty() && !lines.Empty()) {
    if (sorted) lines.Sort();
    if (!TGxU::SaveToFile(lines, file)) return false;
  }
  lines.Clear();
  return true;
}

StringList ToSplitList(std::string_view text, std::string_view separator, bool sorted) {
  const std::string folded = LowerCase(text), token = LowerCase(separator);
  std::string lines;
  for (std::size_t i = 0; i < text.size();) {
    const std::size_t end = token.empty() ? text.size() : std::min(folded.find(token, i), text.size());
    lines += text.substr(i, end - i);
    if (end < text.size()) lines += "\r\n";
    i = end + token.size();
  }
  StringList list;
  list.SetText(lines);
  list.SetSorted(sorted);
  return list;
}

ToSortObj::ToSortObj(std::string_view key, void* record) : Key(Trim(key)), Record(record) {}
