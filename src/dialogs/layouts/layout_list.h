#pragma once
// The user's saved layouts: those of a chart screen ("GT_LIST.010800") and those of the main window ("SCR_LIST.TXT").
// A list names them and keeps their order; each has a file of its own, which its screen or the main window writes.
#include <string>
#include <string_view>
#include <vector>

struct SavedLayout {
  int number = 0;       // unique in its list
  int arrangement = 0;  // of a chart's panes; as stored, so it may be none of them
  std::string name;
  bool read_only = false;
  bool operator==(const SavedLayout&) const = default;
};
using ToDispMode = SavedLayout;
using ToScrInfo = SavedLayout;

class LayoutList {
 public:
  static LayoutList OfChart(int screen);                      // empty without a file: see EnsureOne
  static LayoutList OfWindows(std::string_view current_key);  // without any, that one as "視窗1"

  std::vector<SavedLayout> entries;
  bool Save() const;       // false also when the file is there but could not be read: it stays
  bool Delete(int index);  // and its file; false: the list could not be saved, and nothing is gone
  void EnsureOne();        // an empty list of a chart gets "一圖", and is saved
  bool Unreadable() const { return unreadable_; }
  std::string ListFile() const;

  int Screen() const { return screen_; }                 // 0: the main window's
  std::string KeyText(const SavedLayout& entry) const;   // "GT003", "SCR003"
  std::string FilePath(const SavedLayout& entry) const;  // of "GT003.010800", "SCR003"
  std::string ListText(const SavedLayout& entry) const;
  int IndexOfKey(std::string_view key) const;  // -1: none
  const SavedLayout* Find(std::string_view key) const;
  bool HasName(std::string_view name) const;
  int NewNumber() const;                                       // for a new entry: not that of a deleted one either
  std::string FreeName(const std::string& wanted = {}) const;  // with a number behind it if another has it

 private:
  explicit LayoutList(int screen);
  int screen_;
  bool unreadable_ = false;
};

// What cannot stand in a list's line becomes "_". A changed name also loses what no file's name may hold.
std::string CleanNewName(std::string_view name);
std::string CleanChangedName(std::string_view name);
