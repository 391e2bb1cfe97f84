#include "foundation/files/damaged_files.h"

#include <algorithm>
#include <mutex>
#include <set>
#include <string>
#include <utility>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/text/StringList.h"
#include "foundation/text/Text.h"

namespace {

struct Names {
  std::mutex mutex;  // guards both
  std::set<std::string> logged;
  TArrayOfString untold;
};
Names& names = *new Names;  // not freed: files are read until the very end

constexpr std::uint8_t kEndOfFileMark = 0x1A, kEscape = 0x1B;  // of old editors, and of texts for printers

bool IsNoText(std::uint8_t byte) {
  return byte < '\t' || (byte > '\r' && byte < ' ' && byte != kEndOfFileMark && byte != kEscape);
}

bool LogOnce(const std::string& line) {  // false: it has been
  if (const std::lock_guard lock(names.mutex); !names.logged.insert(line).second) return false;
  TGxDEBUG::LogExcept(line);
  return true;
}

}  // namespace

void damaged_files::Report(std::string_view file) {
  const std::string name = Files::Native(file);
  Files::KeepBeforeChange(name);
  if (!LogOnce("檔案損毀: " + name)) return;
  const std::lock_guard lock(names.mutex);
  names.untold.push_back(name);
}

void damaged_files::CheckText(std::string_view file, std::span<const std::uint8_t> bytes) {
  if (std::ranges::any_of(bytes, IsNoText)) return Report(file);
  if (bytes.empty() || bytes.back() == '\n') return;
  const std::string name = Files::Native(file);
  Files::KeepBeforeChange(name);
  if (UpperCase(name).find("KOVAFILE") != name.npos) LogOnce("檔案最後一行不完整: " + name);
}

void damaged_files::CheckList(std::string_view file, const StringList& lines) {
  if (Trim(lines.Text()).empty() && Files::Exists(file)) Report(file);
}

TArrayOfString damaged_files::TakeNames() {
  const std::lock_guard lock(names.mutex);
  return std::exchange(names.untold, {});
}

void damaged_files::Forget() {
  const std::lock_guard lock(names.mutex);
  names.logged.clear();
  names.untold.clear();
}
