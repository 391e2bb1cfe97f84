#pragma once
// What the series mathematics and the indicator kernels are built from.
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <initializer_list>
#include <iterator>

#include "foundation/Series.h"

namespace TGxCALC {

// An index outside the series holds no value.
inline float at(const TArrayOfSingle& x, std::ptrdiff_t i) { return i >= 0 && i < std::ssize(x) ? x[i] : kNoValue; }

inline bool haveValues(std::initializer_list<float> values) {
  bool all = true;
  for (const float v : values) all &= HasValue(v);
  return all;
}

// v above 0, else 0: without the branch that a moving price misleads every other bar.
inline double positivePart(double v) { return (std::fabs(v) + v) / 2; }

// Each number becomes the sum of those up to it and of `sum`; the last one. Four at a time wait once for the sum
// before.
template <class T>
T runningSum(T* x, int size, T sum) {
  int i = 0;
  for (; i + 4 <= size; i += 4) {
    const T one = x[i], two = one + x[i + 1], three = two + x[i + 2], four = three + x[i + 3];
    x[i] = sum + one;
    x[i + 1] = sum + two;
    x[i + 2] = sum + three;
    x[i + 3] = sum += four;
  }
  for (; i < size; ++i) x[i] = sum += x[i];
  return sum;
}

// Averages of moves fade while the price stands still. Below this they are left as they are: their ratios no longer
// change, and a double would lose them.
constexpr double kFaded = 1e-100;

// An average that forgets: a new value counts `take` of the whole, what was there before `keep`.
struct Smoothing {
  double keep, take, value = 0;
  double after(double y, double x) const { return y * keep + x * take; }
  // y after each value of a stretch; the last one. Four at a time wait once for the average before them.
  double after(double y, const double* x, int size, double* result) const {
    const double keep2 = keep * keep, keep3 = keep2 * keep, keep4 = keep2 * keep2;
    int i = 0;
    for (; i + 4 <= size; i += 4) {
      const double one = x[i] * take, two = after(one, x[i + 1]), three = after(two, x[i + 2]);
      const double four = after(three, x[i + 3]);
      result[i] = y * keep + one;
      result[i + 1] = y * keep2 + two;
      result[i + 2] = y * keep3 + three;
      result[i + 3] = y = y * keep4 + four;
    }
    for (; i < size; ++i) result[i] = y = after(y, x[i]);
    return y;
  }
  double add(double x) { return value = after(value, x); }
};
inline Smoothing Wilder(int n, double value = 0) { return {(n - 1.0) / n, 1.0 / n, value}; }
inline Smoothing Exponential(int n, double value = 0) { return {(n - 1.0) / (n + 1.0), 2 / (n + 1.0), value}; }

// fn(x[i], y[i]...) in double for each bar, rounded once; what it returns as kNoValue is a missing value. A bar where
// one of the series has no value has none: fn is called there too, which spares the loop a branch, and its answer
// dropped. Series of unequal length give an empty result, and so does a single series without any value.
template <class F, class... More>
TArrayOfSingle each(F fn, const TArrayOfSingle& x, const More&... more) {
  if (((more.size() != x.size()) || ...)) return {};
  if (sizeof...(more) == 0 && std::none_of(x.begin(), x.end(), HasValue)) return {};
  TArrayOfSingle result(x.size());
  for (std::size_t i = 0; i < x.size(); ++i) {
    const auto value = static_cast<float>(fn(static_cast<double>(x[i]), static_cast<double>(more[i])...));
    result[i] = (HasValue(x[i]) & ... & HasValue(more[i])) ? value : kNoValue;
  }
  return result;
}

// Oldest first: in the same way fn(x[i], y[i - lag]) from `lag` bars after the first value of x on; `otherwise` where
// one is missing.
template <class F>
TArrayOfSingle withEarlier(const TArrayOfSingle& x, const TArrayOfSingle& y, int lag, float otherwise, F fn) {
  const auto first = std::find_if(x.begin(), x.end(), HasValue) - x.begin();
  if (lag < 1 || first == std::ssize(x) || x.size() != y.size()) return {};
  TArrayOfSingle result(x.size(), kNoValue);
  for (auto i = first + lag; i < std::ssize(x); ++i) {
    const auto value = static_cast<float>(fn(static_cast<double>(x[i]), static_cast<double>(y[i - lag])));
    result[i] = HasValue(x[i]) & HasValue(y[i - lag]) ? value : otherwise;
  }
  return result;
}

}  // namespace TGxCALC
