#include "dialogs/keys/QuickCodeMap.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"

namespace {

std::string FirstLineOf(const StringList& table, int screen) {
  for (const auto& line : table)
    if (QuickCodeMap::ScreenOf(line.text) == screen) return line.text;
  return {};
}

std::size_t LevelOf(const std::string& entry) { return std::min(entry.find_first_not_of('\t'), entry.size()); }

}  // namespace

std::string QuickCodeMap::CodeOf(std::string_view line) { return std::string(line.substr(0, line.find('='))); }

int QuickCodeMap::ScreenOf(std::string_view line) { return ParseInt(line.substr(line.find('=') + 1), -1); }

std::string QuickCodeMap::LineOf(int screen) {
  const std::string line = FirstLineOf(table, screen);
  return line.empty() ? table[table.Add(Format("%6.6d=%6.6d", screen, screen))] : line;
}

std::string QuickCodeMap::LineOfCode(std::string_view code) const {
  const int i = table.IndexOfName(code);
  return i < 0 || table.Value(i).empty() ? "" : table[i];
}

bool QuickCodeMap::ChangeCode(const std::string& line, std::string_view code) {
  if (code.empty() || code.find_first_of("=,") != std::string_view::npos || !LineOfCode(code).empty()) return false;
  const std::string changed = Format("%s=%6.6d", code, ScreenOf(line));
  if (const int i = table.IndexOf(line); i >= 0) table.Delete(i);
  table.Insert(0, changed);
  std::ranges::replace(keys, std::string(line), changed);
  return true;
}

void QuickCodeMap::Restore(std::string_view default_codes) {
  table.SetCommaText(default_codes);
  for (std::string& key : keys)
    if (std::string line = FirstLineOf(table, ScreenOf(key)); !line.empty()) key = std::move(line);
}

bool QuickCodeMap::AddKey(const std::string& line) {
  if (std::ssize(keys) >= kMostKeys || std::ranges::count(keys, line) > 0) return false;
  keys.push_back(line);
  return true;
}

ShortcutMenus::ShortcutMenus(const StringList& lines, const Accept& accept_menu, const Accept& accept_items) {
  for (const auto& untrimmed : lines) {
    const std::string line = Trim(untrimmed.text);
    if (line.empty() || line.starts_with('*')) continue;
    const std::size_t equals = line.find('=');
    const std::string menu = equals == std::string::npos ? "" : Trim(line.substr(0, equals));

    auto place = std::ranges::find(tree, menu, Trim);
    if (place == tree.end()) {
      if (accept_menu && !accept_menu(menu)) continue;
      place = tree.insert(place, menu);
    }
    const std::size_t level = LevelOf(*place);
    place = std::find_if(place + 1, tree.end(), [&](const std::string& entry) { return LevelOf(entry) <= level; });

    for (const std::string& item : Split(line.substr(equals + 1), "|")) {
      const TArrayOfString fields = TGxU::SplitFields(item, ',');
      if (fields.empty()) continue;
      if (fields[0].starts_with('#')) {
        const int screen = ParseInt(fields.size() > 1 ? fields[1] : fields[0].substr(1), -1);
        if (screen >= 0) screens[menu].push_back(screen);
      } else if ((fields.size() > 2 && Trim(fields[2]).starts_with('1')) || !accept_items || accept_items(menu)) {
        place = tree.insert(place, std::string(level + 1, '\t') + Trim(fields[0])) + 1;
      }
    }
  }
}
