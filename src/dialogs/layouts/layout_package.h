#pragma once
// A chart layout with all that it depends on, for another installation: its panes, their custom indicators with
// colours, the user's styles of their chart types, and the criteria groups that formulas refer to. A package is a text
// of Name=Value lines; the values are hexadecimal, and "?" stands between the lines or items inside them.
#include <functional>
#include <map>
#include <optional>
#include <vector>

#include "chart/ChartStyle.h"
#include "dialogs/layouts/layout_list.h"
#include "foundation/text/StringList.h"
#include "indicators/catalogue/TrDispInfo.h"
#include "screening/formula_expansion.h"

std::string PackageExtension(int screen);  // ".SIN" or ".MUL"

enum class PackageGroups { With, Without };

class LayoutExport {
 public:
  LayoutExport(const LayoutList& list, const SavedLayout& layout);
  bool Complete() const { return complete_; }  // false: a file that belongs into it could not be read
  TArrayOfString GroupNames() const;           // of the user's criteria groups that it needs
  StringList Lines(PackageGroups groups) const;

 private:
  StringList lines_;  // without the groups
  TArrayOfString group_ids_;
  bool complete_ = true;
};

class LayoutImport {
 public:
  using AskOverwrite = std::function<bool(const std::string& what)>;

  explicit LayoutImport(StringList lines);
  bool Valid() const;
  int Screen() const;  // that it was exported from

  // Stores a valid package, and answers the locked entry that the caller adds to the list. What the package refers to
  // gets this installation's numbers. None: FailedFile could not be written.
  std::optional<SavedLayout> Store(const LayoutList& list, const AskOverwrite& ask);
  // These two also when the rest failed.
  bool StoredCriteria() const { return !group_ids_.empty(); }
  std::vector<int> StoredIndicators() const;
  const std::string& FailedFile() const { return failed_file_; }

 private:
  TArrayOfString Items(const std::string& key) const;
  ChartStyle::Formula Translated(const ChartStyle::Formula& formula) const;
  bool Saved(bool saved, const std::string& file);
  void StoreGroups(const AskOverwrite& ask);
  bool StoreIndicator(const std::string& key, const AskOverwrite& ask);
  bool StoreStylesAndColours();
  bool StorePanes(const std::string& file);

  StringList lines_;
  int arrangement_;
  Bytes panes_;
  std::map<std::string, std::string> group_ids_;  // old to new, as the next two
  std::map<std::string, NewIds> criterion_ids_;   // by the old group
  std::map<int, int> indicators_;
  std::string failed_file_;
};
