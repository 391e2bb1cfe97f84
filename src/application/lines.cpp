#include "application/lines.h"

#include <algorithm>

#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/files/utility_files.h"
#include "foundation/text/Text.h"

TArrayOfString SplitItems(std::string_view text) {
  TArrayOfString items;
  for (std::size_t start = 0, end = 0; start < text.size(); start = end + 1) {
    end = std::min(text.find_first_of(",\r\n", start), text.size());
    if (std::string item = Trim(text.substr(start, end - start)); !item.empty()) items.push_back(std::move(item));
  }
  return items;
}

void SortTexts(TArrayOfString& texts) {
  std::ranges::stable_sort(texts, [](const std::string& a, const std::string& b) { return CompareText(a, b) < 0; });
}

Files::Loaded ReadLinesOrLog(StringList& lines, std::string_view file) {
  const Files::Loaded loaded = TGxU::ReadLines(lines, file);
  if (loaded == Files::Loaded::Unreadable) LogSystemFileError(file);
  return loaded;
}

void LogSystemFileError(std::string_view file) { TGxDEBUG::LogExcept("系統檔案錯誤: " + std::string(file)); }

std::string InCurrentFolder(std::string_view name) { return Files::Combine(TGxPATH::CurrentFolder(), name); }

std::string InFolderOrMainPath(std::string_view folder, std::string_view name) {
  const std::string file = Files::Combine(folder, name);
  return Files::Exists(file) ? file : TGxDirMgr::MainFilePath(name);
}

std::string AsFileName(std::string_view id) {
  std::string name = Trim(id);
  std::ranges::replace_if(
      name, [](char c) { return c == '\\' || c == '/' || c == ':'; }, '_');
  return name;
}
