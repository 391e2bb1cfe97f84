#pragma once
// The rules of the formula editor and of its parameter entry.
#include <string>
#include <string_view>
#include <vector>

#include "indicators/formulas/TGxSOC.h"

class ToCri;
struct ToFCCode;

// What a token is in a formula, as the function-code table numbers it.
enum TokenKind : int {
  kNoToken = -1,
  kValueToken,
  kOperatorToken,
  kOpenToken,
  kCloseToken,
  kBranchToken = 5,
  kIfToken
};
TokenKind LastKind(std::string_view formula);  // a code that the table lacks, such as a reference, is a value
bool MayFollow(int kind, TokenKind last);
std::string WithoutLastToken(std::string_view formula);

// An operator has nothing behind it to work on.
bool LacksOperand(const TarSocCode& tokens);

// What the user is told; "": it passes. Parentheses and branches are only counted.
std::string SyntaxError(const ToCri& cri, const StringList& type_map);

// The offered codes in rows: a category begins a row, with an empty one before it.
inline constexpr int kTokensPerRow = 8, kTokenCategories = 11;
struct TokenPlace {
  int column, row;  // columns from 0
  const ToFCCode* entry;
};
std::vector<TokenPlace> LayOutTokens();

struct ParameterRow {
  std::string label, value;  // the value is a token, or empty
  TArrayOfString choices;    // when there are any, the value is one of them

  int ChosenIndex() const;
  void Choose(int index);  // a choice that is a number stands for itself, any other for its index
};
inline constexpr std::size_t kMostParameters = 10;
// With the arguments of a token that is being changed; without them, with the defaults.
std::vector<ParameterRow> ParameterRows(const ToFCCode& entry, const TArrayOfString& arguments = {});

std::string NumberToken(std::string_view number);
std::string WithPeriodAndSecurity(std::string_view token, int period, std::string_view security);  // "": "X"
