#pragma once
// The one formula compiler. It turns a run of tokens without references and types into a term: a fully bracketed tree
// "[code_[child][child]]" that the calculations here and the provider's server evaluate as it is written. So the
// grouping is decided here alone, from the loosest bond to the tightest:
//
//   IF TH EL        reaches to the end of its run or parenthesis; a missing EL is 0
//   && ||           of equal rank, from the right: a && b || c is a && (b || c)
//   comparisons     a < b < c is a < b && b < c
//   + -, then * /   from the left
//
// Free of state: any thread may call these. A formula that is nested or grows beyond all reason compiles to "".
#include <span>
#include <string>
#include <string_view>

#include "indicators/formulas/TGxSOC.h"

// Tokens of another period than `period` are put into a period selector; those that name a security, and unless
// `security` is "X" all others too, into a security selector.
// Some codes are worded as others, for the sake of the server; those that `is_known` stay as they are.
using IsKnownCode = bool (*)(int code);
std::string CompileSrvFormula(std::string_view security, int period, std::span<const TrSocCode> tokens,
                              IsKnownCode is_known = nullptr);

// A term as the comparisons that must all hold: "197110,period,operator,1,[left][right]" with ";" between them.
std::string MakeConditionList(int period, std::string_view term);

// What the server is sent: for the kind 'F' the term, else its condition list. A text that is no formula stays.
std::string PrepareFormula(std::string_view security, int period, char kind, std::string_view formula);
