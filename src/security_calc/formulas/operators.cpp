// The number, the operators, and the functions that look at one bar at a time.
#include <algorithm>
#include <functional>

#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/kernels/TGxIDXCALC.h"
#include "indicators/series/TGxCALC.h"
#include "records/layouts/fund_records.h"
#include "security_calc/ToSecuRawData.h"
#include "security_calc/formulas/terms.h"

namespace secu_calc {
namespace {

using T = const Term&;

float Or0(float value) { return HasValue(value) ? value : 0; }

Series Argument(T term, int i) { return term.Arg(i); }
// How many of the security's steps lead from 0 to what was really paid.
Series StepsFromZero(T term, int i) {
  const TGxSTKPRC::Grid grid = term.evaluation.security().identity().grid;
  Series line = term.Arg(i);
  for (int bar = term.window.first; float& value : line) {
    const float price = RealPrice(term.bars(), bar++, value);
    value = HasValue(price) ? static_cast<float>(TGxSTKPRC::PriceToTickIndex(0, price, grid)) : price;
  }
  return line;
}

template <Series (*argument)(T, int) = Argument, class Operation>
constexpr Function Operator(int code, Operation) {
  const auto run = [](T term) {
    Series x = argument(term, 0);
    const Series y = x.empty() ? x : argument(term, 1);
    if (y.empty()) return y;
    const bool keeps_gaps = term.keeps_gaps();
    for (std::size_t i = 0; i < x.size(); ++i) {
      float value = Operation()(Or0(x[i]), Or0(y[i]));
      if (!HasValue(value)) value = term.none();  // it divides by 0
      const bool gap = keeps_gaps && !(HasValue(x[i]) && HasValue(y[i]));
      x[i] = !gap && std::fabs(value) <= std::numeric_limits<float>::max() ? value : kNoValue;
    }
    return x;
  };
  return {code, code, run, 2, Function::kTerms};
}

// Where gaps are kept, a term without any answer is unknown at every bar, which need not spoil what it stands in.
bool Complete(T term, Series& x, Series& y) {
  if (x.empty() && y.empty()) return false;
  for (Series* side : {&x, &y})
    if (side->empty() && term.keeps_gaps()) side->assign(term.window.size(), kNoValue);
  return !x.empty() && !y.empty();
}

// && is settled by a side that is false, || by one that is true.
template <bool settling>
Series Logical(T term) {
  Series x = term.Arg(0), y = term.Arg(1);
  if (!Complete(term, x, y)) return {};
  const float unsure = term.none();
  for (std::size_t i = 0; i < x.size(); ++i) {
    const bool x_known = HasValue(x[i]), y_known = HasValue(y[i]);
    const bool settled = (x_known && (x[i] != 0) == settling) || (y_known && (y[i] != 0) == settling);
    x[i] = settled ? settling : x_known && y_known ? !settling : unsure;
  }
  return x;
}

Series Choice(T term) {
  Series x = term.Arg(0), y = term.Arg(1), z = term.Arg(2);
  if (x.empty() || !Complete(term, y, z)) return {};
  const float none = term.none();
  for (std::size_t i = 0; i < x.size(); ++i) {
    const float chosen = !HasValue(x[i]) && term.keeps_gaps() ? none : Or0(x[i]) != 0 ? y[i] : z[i];
    x[i] = HasValue(chosen) ? chosen : none;
  }
  return x;
}

Series AllOf(T term) {
  Series result = term.Arg(0);
  for (int k = 1; k < term.count() && !result.empty(); ++k) {
    const Series also = term.Arg(k);
    if (also.empty()) return {};
    for (std::size_t i = 0; i < also.size(); ++i)
      if (Or0(also[i]) == 0) result[i] = 0;
  }
  return result;
}

float Math(int code, std::initializer_list<float> values) {
  return TGxIDXCALC::CalcMathFunction(code, {values.begin(), values.size()});
}

Series MathOfOne(T term) {
  Series x = term.Arg(0);
  for (float& value : x) value = HasValue(value) ? Math(term.code(), {value}) : term.none();
  return x;
}

Series MathOfTwo(T term) {
  Series x = term.Arg(0);
  const Series y = term.Arg(1);
  if (y.empty()) return {};
  for (std::size_t i = 0; i < x.size(); ++i) {
    const bool known = HasValue(x[i]) && (HasValue(y[i]) || !term.keeps_gaps());
    x[i] = known ? Math(term.code(), {x[i], y[i]}) : term.none();
  }
  return x;
}

// fn(the values that the terms have at a bar), or where gaps are kept, that all of them have.
template <class Combine>
constexpr Function OfSeveral(int code, Combine) {
  const auto run = [](T term) {
    TArraysOfSingle lines;
    for (int k = 0; k < term.count(); ++k)
      if (lines.emplace_back(term.Arg(k)).empty()) return Series();
    Series values;
    return PerBar({0, term.window.size() - 1}, [&](int i) -> double {
      values.clear();
      for (const Series& line : lines)
        if (HasValue(line[i])) values.push_back(line[i]);
      return values.size() < (term.keeps_gaps() ? lines.size() : 1) ? term.none() : Combine()(values);
    });
  };
  return {code, code, run, 1, Function::kTerms};
}

double Sum(const Series& values) {
  double sum = 0;
  for (const float value : values) sum += value;
  return sum;
}
double Mean(const Series& values) { return Sum(values) / static_cast<double>(values.size()); }

Series Spread(T term) {
  constexpr int kMostTerms = 64;  // every pair is compared
  TArraysOfSingle lines;
  for (int k = 0; k < term.count(); ++k)
    if (k == kMostTerms || lines.emplace_back(term.Arg(k)).empty()) return {};
  Series result = TGxIDXCALC::RunKernel({term.code(), lines});
  for (const Series& line : lines)
    for (std::size_t i = 0; i < result.size(); ++i)
      if (!HasValue(line[i])) result[i] = kNoValue;
  return result;
}

Series HasKeyword(T term) {
  enum { kInProducts = 0x303B6, kInHolders, kInInvestments };
  const TrFUNDDATA& fund = term.evaluation.security().GetFundData();
  TArrayOfString texts;
  if (term.code() == kInProducts) texts = {fund.Company.MainProducts.str()};
  for (int i = 0; i < fund.Holder.Count() && term.code() == kInHolders; ++i)
    texts.insert(texts.end(), {fund.Holder.HolderName[i].str(), fund.Holder.Representative[i].str()});
  for (int i = 0; i < fund.Invest.Count() && term.code() == kInInvestments; ++i)
    texts.push_back(fund.Invest.BusinessName[i].str());
  for (const std::string& keyword : SplitDelimited(Replace(term.node.args[0].text, "\"", ""), ','))
    for (const std::string& text : texts)
      if (!keyword.empty() && text.find(keyword) != text.npos) return Series(term.window.size(), 1);
  return {};
}

using namespace TGxSOC;
using Values = const Series&;

constexpr Function kFunctions[] = {
    {kNumber, kNumber, [](T t) { return Series(t.window.size(), Tidy(t.node.number)); }, 0, Function::kNumbers},
    {Node::kAllOf, Node::kAllOf, AllOf, 1, Function::kTerms},
    Operator(kAdd, std::plus<>()),
    Operator(kSubtract, std::minus<>()),
    Operator(kMultiply, std::multiplies<>()),
    Operator(kDivide, [](float x, float y) { return y != 0 ? x / y : kNoValue; }),
    Operator(kEqual, std::equal_to<>()),
    Operator(kNotEqual, std::not_equal_to<>()),
    Operator(kLess, std::less<>()),
    Operator(kGreater, std::greater<>()),
    Operator(kLessOrEqual, std::less_equal<>()),
    Operator(kGreaterOrEqual, std::greater_equal<>()),
    {kAnd, kAnd, Logical<false>, 2, Function::kTerms},
    {kOr, kOr, Logical<true>, 2, Function::kTerms},
    Operator(0xE0019,
             [](float x, float y) {
               return std::nearbyint(y) != 0 ? Math(0xE0019, {x, y}) : kNoValue;
             }),  // remainder
    Operator<StepsFromZero>(0xE001C, std::minus<>()),
    {kChoice, kChoice, Choice, 3, Function::kTerms},
    {0xE0009, 0xE0013, MathOfOne, 1, Function::kOneTerm},
    {0xE001B, 0xE001B, MathOfOne, 1, Function::kOneTerm},
    {0xE0033, 0xE0038, MathOfOne, 1, Function::kOneTerm},
    {0xE0017, 0xE0018, MathOfTwo, 2, Function::kTerms},
    {0xE0020, 0xE0022, MathOfTwo, 2, Function::kTerms},
    OfSeveral(0xE0014, [](Values x) { return *std::max_element(x.begin(), x.end()); }),
    OfSeveral(0xE0015, [](Values x) { return *std::min_element(x.begin(), x.end()); }),
    OfSeveral(0xE0016, [](Values x) { return Mean(x); }),
    OfSeveral(0xE001A, [](Values x) { return Sum(x); }),
    OfSeveral(0xE0024, [](Values x) { return TGxCALC::StdDev(x, Tidy(Mean(x))); }),
    {0xE0060, 0xE0060, Spread, 1, Function::kTerms},
    {0xE0062, 0xE0062, Spread, 1, Function::kTerms},
    {0xE1041, 0xE1041, Spread, 1, Function::kTerms},
    {0x303B6, 0x303B8, HasKeyword, 1, Function::kText},
};

}  // namespace

std::span<const Function> OperatorFunctions() { return kFunctions; }

}  // namespace secu_calc
