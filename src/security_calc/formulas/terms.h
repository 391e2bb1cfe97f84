#pragma once
// A parsed term, and what the functions of formulas are written with. Private to this folder.
#include <optional>
#include <string_view>

#include "security_calc/Formula.h"
#include "security_calc/rows.h"

struct TrKalcPar;

namespace secu_calc {
struct Function;
}

struct Formula::Node {
  static constexpr int kAllOf = -2;  // terms between ";": the first where all others hold, else 0

  int code = -1;                                  // -1: no term, such as the id of a security
  const secu_calc::Function* function = nullptr;  // null: a code of the evaluation
  std::string_view text;                          // without its brackets
  double number = 0;                              // of a number, exact enough for a date; a likeness's threshold
  bool alone = false;  // the whole formula, or all that it calculates in another period or on another security
  std::vector<Node> args;
  std::shared_ptr<const TrKalcPar> sample;  // of a likeness, whose `args` are the lines compared with it
};

namespace secu_calc {

using Node = Formula::Node;

// A company's figures as they were so many months before the reports in force.
struct ReportsBefore {
  int months = 0;
  bool compared = false;  // with others: then a month or quarter that was not reported has no figure
};

// One term over one window of bars, all of which exist.
struct Term {
  const Node& node;
  Evaluation& evaluation;
  BarSpan window;
  const Formula::Options& options;
  std::optional<ReportsBefore> reports = {};  // none: figures are those that the bars have

  const Bars& bars() const { return evaluation.bars(); }
  int code() const { return node.code; }
  int count() const { return static_cast<int>(node.args.size()); }
  bool keeps_gaps() const { return options.missing == Formula::kAsUnknown; }
  float none() const { return keeps_gaps() ? kNoValue : 0; }  // what is computed from a missing value

  // The values of a parameter; empty: it has no answer. The window may begin before the first bar.
  Series Arg(int i) const { return Arg(i, window); }
  Series Arg(int i, BarSpan over) const { return Arg(i, evaluation, over); }
  Series Arg(int i, Evaluation& of, BarSpan over) const;
  Series History(int i) const { return Arg(i, {0, window.last}); }
  Series Cut(const Series& history) const { return Slice(history, window); }
  // At the last bar. None: it has no answer; where it only lacks a value there, a NaN, or none if gaps are kept.
  std::optional<double> Number(int i) const;
};
Series Evaluate(const Term& term);  // a value for each bar of the window, or empty

// A group of traders whose file does not name the stock on a day has not traded it, if another group's does and its own
// names others: its code's missing values there become 0. On other days nothing is known of it.
void CompleteFlows(Evaluation& evaluation, int code, BarSpan window, Series& values);

struct Function {
  enum Plain {  // what a parameter without brackets is
    kNumbers,
    kTerms,        // between "^"
    kCountFirst,   // a number, then the rest as one term, or terms where they have brackets
    kCountSecond,  // a term, then a number
    kOneTerm,
    kText,  // all of it
  };
  int first, last;  // function codes
  Series (*run)(const Term&);
  int least;  // parameters
  Plain plain;
};
std::span<const Function> OperatorFunctions(), WindowFunctions(), ShiftFunctions(), ReturnFunctions();
const Function* FindFunction(int code);

// The newest bar up to `last` that is not later than a date such as 20240501 or 1130501 (day 00: its whole month); -1.
int BarOfDateNumber(const Bars& bars, double date, int last);

}  // namespace secu_calc
