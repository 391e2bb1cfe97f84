#pragma once
// A formula term: a decimal function code and, behind "_", its parameters, which are terms in brackets or plain
// numbers. "978950_[6][917539_[978961_1][6]]" is the volume divided by that of one bar ago. Codes that are no operator
// or function of formulas go to the Evaluation, with the values that their parameters have at the last bar asked for.
#include <memory>
#include <string>
#include <string_view>

#include "security_calc/bars.h"

class Evaluation;
struct TrStkDataObjParInfo;

class Formula {
 public:
  // With or without brackets around it. Null: unbalanced, too deep or no term. The newest texts are kept, so asking
  // again is cheap. A formula never changes and may run in several threads at once.
  static std::shared_ptr<const Formula> Parse(std::string_view term);

  // What a missing value is to the functions of a formula. What the user asks must not hold because nothing is known:
  // there it makes everything missing that is computed from it, but for && and || where the other side decides.
  // Subscriptions, and formulas that begin from their own value of a bar that does not exist, count it as 0.
  enum Missing { kAsZero, kAsUnknown };
  struct Options {
    Missing missing = kAsZero;
    const TrStkDataObjParInfo* stored = nullptr;  // for its override of period and time
  };
  struct Result {
    TArrayOfSingle values;  // of the window, oldest first; empty: no answer
    bool usable = false;    // false: a term that stands for nothing, such as an average of 0 bars
  };
  // Only the window is computed, from the evaluation's lines. A code of CodeInfo::kOwnLength that stands alone
  // answers a length of its own.
  Result Run(Evaluation& evaluation, BarSpan window, const Options& options) const;
  TArrayOfSingle Run(Evaluation& evaluation, BarSpan window) const { return Run(evaluation, window, {}).values; }

  struct Node;
  const Node& root() const { return *root_; }
  Formula(std::unique_ptr<const std::string> text, Node root);
  ~Formula();

 private:
  const std::unique_ptr<const std::string> text_;  // nodes point into it
  const std::unique_ptr<const Node> root_;
};

bool IsFormulaFunction(int code);  // an operator, the number, or a function that takes terms
