#include "dialogs/layouts/layout_list.h"

#include <algorithm>

#include "chart/pane_arrangements.h"
#include "foundation/files/Files.h"
#include "foundation/files/TGxDirMgr.h"
#include "foundation/files/TGxlFileMgr.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/new_number.h"
#include "foundation/text/Text.h"
#include "foundation/text/first_free.h"
#include "foundation/text/utility_text.h"

namespace {

std::string_view KeyPrefix(int screen) { return screen ? "GT" : "SCR"; }

std::optional<int> NumberOfKey(std::string_view key, int screen) {
  const std::string trimmed = Trim(key);
  const std::size_t prefix = KeyPrefix(screen).size();
  const auto number = trimmed.size() > prefix ? ParseInt(trimmed.substr(prefix)) : std::nullopt;
  return number >= 0 ? number : std::nullopt;
}

// At every comma: a bracket in a name, which opens a group for SplitFields, would swallow the lock behind it.
std::optional<SavedLayout> ParseLine(std::string_view key, std::string_view value, int screen) {
  const auto number = NumberOfKey(key, screen);
  const TArrayOfString fields = Split(Trim(value), ",");
  const std::size_t name = screen ? 1 : 0;
  if (!number || fields.size() <= name || Trim(value).empty()) return std::nullopt;
  return SavedLayout{*number, screen ? TGxU::LeadingNumberToInt(fields[0]) : 0, Trim(fields[name]),
                     fields.size() > name + 1 && fields[name + 1].starts_with('1')};
}

}  // namespace

LayoutList::LayoutList(int screen) : screen_(screen) {
  StringList lines;
  unreadable_ = TGxlFileMgr::FileExists(ListFile()) && !TGxlFileMgr::LoadStringList(lines, ListFile());
  if (screen && !unreadable_) damaged_files::CheckList(ListFile(), lines);
  for (int i = 0; i < lines.Count(); ++i)
    if (const auto entry = ParseLine(lines.Name(i), lines.Value(i), screen))
      entries.push_back(*entry);
    else if (!Trim(lines[i]).empty())
      damaged_files::Report(ListFile());
}

LayoutList LayoutList::OfChart(int screen) { return LayoutList(screen); }

LayoutList LayoutList::OfWindows(std::string_view current_key) {
  LayoutList list(0);
  if (list.entries.empty()) list.entries.push_back({NumberOfKey(current_key, 0).value_or(0), 0, "視窗1"});
  return list;
}

bool LayoutList::Save() const {
  StringList lines;
  for (const SavedLayout& entry : entries)
    lines.Add(KeyText(entry) + (screen_ ? Format("=%d,", entry.arrangement) : "=") +
              Format("%s,%d", entry.name, entry.read_only));
  if (unreadable_) return false;
  if (lines.Empty()) return !Files::Exists(ListFile()) || Files::Delete(ListFile());  // an empty one counts as damaged
  return TGxlFileMgr::SaveToFile(lines, ListFile());
}

bool LayoutList::Delete(int index) {
  const SavedLayout entry = entries[index];
  entries.erase(entries.begin() + index);
  if (!Save()) {  // it is still listed, so it keeps its file
    entries.insert(entries.begin() + index, entry);
    return false;
  }
  TGxlFileMgr::MarkTemp(FilePath(entry));
  RetireNumber(ListFile(), entry.number);
  return true;
}

void LayoutList::EnsureOne() {
  if (!entries.empty()) return;
  entries.push_back({NewNumber(), 0, "一圖"});
  Save();
}

std::string LayoutList::KeyText(const SavedLayout& entry) const {
  return Format("%s%3.3d", KeyPrefix(screen_), entry.number);
}

std::string LayoutList::FilePath(const SavedLayout& entry) const {
  return TGxDirMgr::ParamsFilePath(KeyText(entry) + (screen_ ? Format(".%6.6d", screen_) : ""));
}

std::string LayoutList::ListText(const SavedLayout& entry) const {
  return (screen_ ? Format("%s　", ArrangementName(entry.arrangement)) : "") + entry.name +
         (entry.read_only ? " (唯讀)" : "");
}

int LayoutList::IndexOfKey(std::string_view key) const {
  int i = static_cast<int>(entries.size()) - 1;
  while (i >= 0 && !SameText(KeyText(entries[i]), Trim(key))) --i;
  return i;
}

const SavedLayout* LayoutList::Find(std::string_view key) const {
  const int i = IndexOfKey(key);
  return i < 0 ? nullptr : &entries[i];
}

bool LayoutList::HasName(std::string_view name) const {
  return std::ranges::count(entries, name, &SavedLayout::name) > 0;
}

int LayoutList::NewNumber() const {
  return ::NewNumber(ListFile(), 100'000, [&](int number) {  // a damaged list may have lost sight of a file
    return std::ranges::count(entries, number, &SavedLayout::number) > 0 ||
           TGxlFileMgr::FileExists(FilePath({number, 0, ""}));
  });
}

std::string LayoutList::FreeName(const std::string& wanted) const {
  const auto taken = [&](const std::string& name) { return HasName(name); };
  if (wanted.empty()) return FirstFreeName(screen_ ? "版面" : "視窗", screen_ ? 0 : 1, taken);
  return ::FreeName(wanted, 1, taken);
}

std::string LayoutList::ListFile() const {
  return TGxDirMgr::ParamsFilePath(screen_ ? Format("GT_LIST.%6.6d", screen_) : "SCR_LIST.TXT");
}

std::string CleanNewName(std::string_view name) { return TGxU::ReplaceSetChars(name, " ,/;\\|\r\n"); }
std::string CleanChangedName(std::string_view name) { return TGxU::ReplaceSetChars(CleanNewName(name), "*:?"); }
