#include "dialogs/pickers/PickList.h"

#include <algorithm>

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"

namespace {

PickList Matching(const PickLines& all, const auto& matches) {
  PickList list;
  std::ranges::copy_if(all, std::back_inserter(list.lines), matches);
  return list;
}

void SelectFirst(PickList& list, const auto& matches) {
  const auto found = std::ranges::find_if(list.lines, matches);
  if (found != list.lines.end()) list.selected = static_cast<int>(found - list.lines.begin());
}

bool Holds(std::string_view text, std::string_view part) { return text.find(part) != std::string_view::npos; }

bool IsWarrant(const PickLine& line) {
  const int prefix = ParseInt(line.code.substr(0, 2), 0);
  return (prefix >= 3 && prefix <= 9) || (prefix >= 70 && prefix <= 73);
}

}  // namespace

PickLine StockLine(const std::string& code, std::string_view name) { return {code, Format("%-6s %s", code, name)}; }

PickLine BrokerLine(std::string_view code, std::string_view name) {
  return {Trim(code), Format("%-4s %s", Trim(code), Trim(name))};
}

void SortByText(PickLines& lines) {
  std::ranges::stable_sort(lines, [](const PickLine& a, const PickLine& b) { return CompareText(a.text, b.text) < 0; });
}

std::vector<std::string> TextsOf(const PickLines& lines) {
  std::vector<std::string> texts;
  texts.reserve(lines.size());
  for (const PickLine& line : lines) texts.push_back(line.text);
  return texts;
}

PickList MatchTexts(const PickLines& all, std::string_view typed) {
  const std::string wanted = Trim(typed);
  return Matching(all, [&](const PickLine& line) { return Holds(line.text, wanted); });
}

PickList MatchBrokers(const PickLines& all, std::string_view typed) {
  PickList list = MatchTexts(all, typed);
  if (!list.lines.empty()) list.selected = 0;
  // The field starts with the broker in use, whose code may also be a part of an earlier line.
  SelectFirst(list, [&](const PickLine& line) { return line.code == Trim(typed); });
  return list;
}

PickList MatchDealers(const PickLines& all, std::string_view typed) {
  const std::string wanted = Trim(typed);
  PickList list = Matching(all, [&](const PickLine& line) { return Holds(TGxU::StripSpaces(line.text), wanted); });
  if (!list.lines.empty()) list.selected = 0;
  SelectFirst(list, [&](const PickLine& line) { return line.text.starts_with(typed); });
  return list;
}

PickList MatchStocks(const PickLines& all, std::string_view typed, StockMatch match) {
  if (typed.empty()) return {all};
  const std::string wanted = UpperCase(Trim(typed));
  PickList list = Matching(all, [&](const PickLine& line) {
    const std::string text = TGxU::StripSpaces(line.text);
    return match == StockMatch::Anywhere ? Holds(text, wanted) : text.starts_with(wanted);
  });
  std::ranges::stable_partition(list.lines, [](const PickLine& line) { return !IsWarrant(line); });
  SelectFirst(list, [&](const PickLine& line) { return line.code == wanted; });
  return list;
}
