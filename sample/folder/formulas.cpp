#include "sample/folder/formulas.h"

#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"

namespace sample::formulas {
namespace {

std::string Operator(int code) { return TGxSOC::BuildCode(code, -1, "X", {std::string(TGxSOC::OperatorText(code))}); }
F Binary(const F& a, int code, const F& b) { return F(a.text + Operator(code) + b.text); }

}  // namespace

F::F(double number)
    : text(TGxSOC::BuildCode(TGxSOC::kNumber, -1, "X", {TGxU::TrimTrailingZeros(Format("%.3f", number))})) {}

F Code(int code, std::initializer_list<F> arguments) {
  TArrayOfString texts;
  for (const F& argument : arguments) texts.push_back(argument.text);
  return F(TGxSOC::BuildCode(code, -1, "X", texts));
}

F Parens(const F& f) { return F(Operator(TGxSOC::kOpen) + f.text + Operator(TGxSOC::kClose)); }
F operator+(const F& a, const F& b) { return Binary(a, TGxSOC::kAdd, b); }
F operator-(const F& a, const F& b) { return Binary(a, TGxSOC::kSubtract, b); }
F operator*(const F& a, const F& b) { return Binary(a, TGxSOC::kMultiply, b); }
F operator/(const F& a, const F& b) { return Binary(a, TGxSOC::kDivide, b); }
F operator<(const F& a, const F& b) { return Binary(a, TGxSOC::kLess, b); }
F operator>(const F& a, const F& b) { return Binary(a, TGxSOC::kGreater, b); }
F operator<=(const F& a, const F& b) { return Binary(a, TGxSOC::kLessOrEqual, b); }
F operator>=(const F& a, const F& b) { return Binary(a, TGxSOC::kGreaterOrEqual, b); }
F operator&&(const F& a, const F& b) { return Binary(a, TGxSOC::kAnd, b); }
F operator||(const F& a, const F& b) { return Binary(a, TGxSOC::kOr, b); }

}  // namespace sample::formulas
