#pragma once
// Lines of text, each with an object if it has one. Sorted lists find a line by binary search; names, values and
// lines are compared without regard to letter case.
#include <memory>
#include <string>
#include <string_view>
#include <vector>

class StringList {
 public:
  enum class Duplicates { Ignore, Accept };  // what a sorted list does with a line that it already has
  struct Line {
    std::string text;
    std::shared_ptr<void> object;
  };

  StringList() = default;
  explicit StringList(bool sorted, Duplicates duplicates = Duplicates::Ignore)
      : sorted_(sorted), duplicates_(duplicates) {}

  int Count() const { return static_cast<int>(lines_.size()); }
  bool Empty() const { return lines_.empty(); }
  const std::string& operator[](int i) const { return lines_.at(static_cast<std::size_t>(i)).text; }
  auto begin() const { return lines_.begin(); }  // for (const auto& [text, object] : list)
  auto end() const { return lines_.end(); }

  int Add(std::string text, std::shared_ptr<void> object = {});  // where it stands now; a sorted list finds the place
  void Insert(int i, std::string text, std::shared_ptr<void> object = {});
  void Set(int i, std::string text);  // sorted: moved to its place
  void Delete(int i);
  void Clear() { lines_.clear(); }

  int IndexOf(std::string_view text) const;            // the first such line, -1: none
  bool Find(std::string_view text, int& place) const;  // sorted lists: there, or where it would stand
  bool Sorted() const { return sorted_; }
  void SetSorted(bool sorted);  // true: sorts now and from now on
  void Sort();                  // once, stable

  template <class T>
  T* Object(int i) const {
    return static_cast<T*>(lines_.at(static_cast<std::size_t>(i)).object.get());
  }
  void SetObject(int i, std::shared_ptr<void> object) {
    lines_.at(static_cast<std::size_t>(i)).object = std::move(object);
  }

  std::string Text() const;             // every line ended by CR LF
  void SetText(std::string_view text);  // lines end at CR LF, CR or LF

  // Items separated by commas or blanks; one that holds either, or a quote, or nothing, stands in double quotes.
  std::string CommaText() const;
  void SetCommaText(std::string_view text);

  // Name=Value lines. The name is what stands before the first "=".
  std::string Name(int i) const;  // "" without "="
  std::string Value(int i) const;
  int IndexOfName(std::string_view name) const;
  std::string Value(std::string_view name) const;                // "" when there is none
  void SetValue(std::string_view name, std::string_view value);  // "" removes the line

 private:
  std::vector<Line> lines_;
  bool sorted_ = false;
  Duplicates duplicates_ = Duplicates::Ignore;
};

std::vector<std::string> ToArray(const StringList& lines);
StringList ToList(const std::vector<std::string>& lines);
std::vector<std::string> SplitLines(std::string_view text);  // as SetText does
