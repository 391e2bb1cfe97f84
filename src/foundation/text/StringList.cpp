#include "foundation/text/StringList.h"

#include <algorithm>
#include <utility>

#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"

int StringList::Add(std::string text, std::shared_ptr<void> object) {
  int place = Count();
  if (sorted_ && Find(text, place) && duplicates_ == Duplicates::Ignore) return place;
  lines_.insert(lines_.begin() + place, {std::move(text), std::move(object)});
  return place;
}

void StringList::Insert(int i, std::string text, std::shared_ptr<void> object) {
  if (sorted_) {
    Add(std::move(text), std::move(object));
  } else {
    lines_.insert(lines_.begin() + std::clamp(i, 0, Count()), {std::move(text), std::move(object)});
  }
}

void StringList::Set(int i, std::string text) {
  Line& line = lines_.at(static_cast<std::size_t>(i));
  if (!sorted_) {
    line.text = std::move(text);
    return;
  }
  std::shared_ptr<void> object = std::move(line.object);
  Delete(i);
  Add(std::move(text), std::move(object));
}

void StringList::Delete(int i) {
  if (i >= 0 && i < Count()) lines_.erase(lines_.begin() + i);
}

int StringList::IndexOf(std::string_view text) const {
  if (sorted_) {
    int place = 0;
    return Find(text, place) ? place : -1;
  }
  const auto found = std::ranges::find_if(lines_, [&](const Line& line) { return SameText(line.text, text); });
  return found == lines_.end() ? -1 : static_cast<int>(found - lines_.begin());
}

bool StringList::Find(std::string_view text, int& place) const {
  const auto at = std::partition_point(lines_.begin(), lines_.end(),
                                       [&](const Line& line) { return CompareText(line.text, text) < 0; });
  place = static_cast<int>(at - lines_.begin());
  return at != lines_.end() && SameText(at->text, text);
}

void StringList::SetSorted(bool sorted) {
  if (sorted && !sorted_) Sort();
  sorted_ = sorted;
}

void StringList::Sort() {
  std::ranges::stable_sort(lines_, [](const Line& a, const Line& b) { return CompareText(a.text, b.text) < 0; });
}

std::string StringList::Text() const {
  std::string text;
  for (const Line& line : lines_) text += line.text, text += "\r\n";
  return text;
}

void StringList::SetText(std::string_view text) {
  Clear();
  const bool sorted = std::exchange(sorted_, false);
  while (!text.empty()) {
    const std::size_t end = std::min(text.find_first_of("\r\n"), text.size());
    Add(std::string(text.substr(0, end)));
    text.remove_prefix(text.substr(end).starts_with("\r\n") ? end + 2 : std::min(end + 1, text.size()));
  }
  SetSorted(sorted);
  if (sorted && duplicates_ == Duplicates::Ignore) {
    const auto same = [](const Line& a, const Line& b) { return SameText(a.text, b.text); };
    lines_.erase(std::unique(lines_.begin(), lines_.end(), same), lines_.end());
  }
}

std::string StringList::CommaText() const {
  std::string text;
  for (const Line& line : lines_) {
    if (&line != lines_.data()) text += ',';
    text += line.text.empty() ? "\"\"" : QuoteField(line.text, ',');
  }
  return text;
}

void StringList::SetCommaText(std::string_view text) {
  std::vector<std::string> items = SplitDelimited(text, ',');
  Clear();
  for (std::string& item : items) Add(std::move(item));
}

std::string StringList::Name(int i) const {
  const std::string& line = (*this)[i];
  const std::size_t equals = line.find('=');
  return equals == line.npos ? "" : line.substr(0, equals);
}

std::string StringList::Value(int i) const {
  const std::string& line = (*this)[i];
  const std::size_t equals = line.find('=');
  return equals == line.npos ? "" : line.substr(equals + 1);
}

int StringList::IndexOfName(std::string_view name) const {
  const auto named = [&](const Line& line) {
    const std::size_t equals = line.text.find('=');
    return equals != line.text.npos && SameText(std::string_view(line.text).substr(0, equals), name);
  };
  const auto found = std::ranges::find_if(lines_, named);
  return found == lines_.end() ? -1 : static_cast<int>(found - lines_.begin());
}

std::string StringList::Value(std::string_view name) const {
  const int i = IndexOfName(name);
  return i < 0 ? "" : Value(i);
}

void StringList::SetValue(std::string_view name, std::string_view value) {
  const int i = IndexOfName(name);
  if (value.empty()) return Delete(i);
  std::string line = std::string(name) + '=' + std::string(value);
  i < 0 ? static_cast<void>(Add(std::move(line))) : Set(i, std::move(line));
}

std::vector<std::string> ToArray(const StringList& lines) {
  std::vector<std::string> array;
  array.reserve(lines.Count());
  for (const auto& line : lines) array.push_back(line.text);
  return array;
}

StringList ToList(const std::vector<std::string>& lines) {
  StringList list;
  for (const std::string& line : lines) list.Add(line);
  return list;
}

std::vector<std::string> SplitLines(std::string_view text) {
  StringList lines;
  lines.SetText(text);
  return ToArray(lines);
}
