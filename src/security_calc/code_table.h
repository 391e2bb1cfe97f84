#pragma once
// Which function codes an Evaluation answers, and what a caller has to know of each.
#include <optional>
#include <vector>

struct CodeInfo {
  enum Group {
    kField,        // of the bar; its parameter is a window, see FieldWindow
    kLiveField,    // of today's quote, the same on every bar
    kChip,         // of a chip record; a window as well
    kFundamental,  // of the company's record; no parameters
    kIndicator,
    kCondition,  // 1 or 0, by seven parameters, the last of them the condition's number
    kSignal,     // 1 or 0, by six
    kOwnLength,  // no value for each bar: blocks, rates, projections, results of screening
  };
  Group group;
  int parameters;  // how many it reads at most
};

// None: unknown here, or a function that only a Formula has.
std::optional<CodeInfo> FindCode(int code);
std::vector<int> AllCodes();  // ascending
