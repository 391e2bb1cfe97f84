#pragma once
// Formulas of the criteria language, written as C++ reads: Close > Ago(1, High) && Volume > 1000. The result is the run
// of tokens as it is written, so C++ parentheses leave no trace: use Parens.
#include <initializer_list>
#include <string>

#include "indicators/formulas/TGxSOC.h"

namespace sample::formulas {

struct F {
  F(double number);  // so that numbers can stand in a formula
  F(int number) : F(static_cast<double>(number)) {}
  explicit F(std::string tokens) : text(std::move(tokens)) {}
  std::string text;
};

F Code(int code, std::initializer_list<F> arguments = {});
F Parens(const F& f);
F operator+(const F& a, const F& b);
F operator-(const F& a, const F& b);
F operator*(const F& a, const F& b);
F operator/(const F& a, const F& b);
F operator<(const F& a, const F& b);
F operator>(const F& a, const F& b);
F operator<=(const F& a, const F& b);
F operator>=(const F& a, const F& b);
F operator&&(const F& a, const F& b);
F operator||(const F& a, const F& b);

inline F Ago(int bars, const F& f) { return Code(TGxSOC::kBarsAgo, {bars, f}); }
inline F Change(const F& f) { return Code(0xE0053, {f}); }
inline F Abs(const F& f) { return Code(0xE0013, {f}); }
inline F CrossesUp(const F& fast, const F& slow) { return Code(0xE1030, {fast, slow}); }
inline F CrossesDown(const F& fast, const F& slow) { return Code(0xE1031, {fast, slow}); }
inline F Open() { return Code(1); }
inline F High() { return Code(2); }
inline F Low() { return Code(3); }
inline F Close() { return Code(4); }
inline F Volume() { return Code(6); }
inline F AverageClose(int bars) { return Code(0x102, {bars}); }
inline F AverageVolume(int bars) { return Code(0x103, {bars}); }
inline F ForeignNet() { return Code(0x1006); }
inline F TrustNet() { return Code(0x7001); }

}  // namespace sample::formulas
