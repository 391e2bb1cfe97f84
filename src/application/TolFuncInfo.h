#pragma once
// The catalogue of the numbered screens: their titles, and the column by which a table is sorted at first.
#include <string>
#include <vector>

class StringList;

struct ToFuncInfo {
  static constexpr int kUnsorted = -999;

  int Number = -1;
  std::string Caption;
  int DefaultSort = 0;  // a column's position; negative: descending
  int Fourth = -1;

  bool HasDefaultSort() const { return DefaultSort != kUnsorted; }
  int SortColumn() const { return DefaultSort < 0 ? -DefaultSort : DefaultSort; }
  bool SortDescending() const { return DefaultSort < 0; }
};

class TolFuncInfo {
 public:
  // Lines "fft010401,caption,-3"; others are skipped, and of two lines for one screen the first counts.
  explicit TolFuncInfo(const StringList& lines);
  static StringList BuiltInLines();

  int Count() const { return static_cast<int>(entries_.size()); }
  int FindFunc(int screen) const;                  // its index, in the order of the numbers; -1: not listed
  const ToFuncInfo* GetFuncInfo(int index) const;  // nullptr outside the list
  const ToFuncInfo* Find(int screen) const { return GetFuncInfo(FindFunc(screen)); }
  std::string GetFuncName(int screen) const;  // "": not listed

 private:
  std::vector<ToFuncInfo> entries_;
};
