#pragma once
// What a picker offers, and the rules by which a typed text narrows it.
#include <string>
#include <string_view>
#include <vector>

struct PickLine {
  std::string code, text;  // the code is never cut back out of the text: it may exceed its columns
  bool operator==(const PickLine&) const = default;
};
using PickLines = std::vector<PickLine>;

PickLine StockLine(const std::string& code, std::string_view name);
PickLine BrokerLine(std::string_view code, std::string_view name);
void SortByText(PickLines& lines);
std::vector<std::string> TextsOf(const PickLines& lines);

struct PickList {
  PickLines lines;
  int selected = -1;
};

// An empty text leaves all lines.
PickList MatchTexts(const PickLines& all, std::string_view typed);    // anywhere; selects nothing
PickList MatchBrokers(const PickLines& all, std::string_view typed);  // anywhere; selects that code, else the first
PickList MatchDealers(const PickLines& all, std::string_view typed);  // blanks apart; selects one that begins so
enum class StockMatch { Beginning, Anywhere };
PickList MatchStocks(const PickLines& all, std::string_view typed,
                     StockMatch match);  // warrants last; selects the code
