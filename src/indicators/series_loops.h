#pragma once
// The loops under the series mathematics and the indicator kernels. They ask every element for its value, so the
// functions given to them see numbers only; what such a function returns as kNoValue stays a missing value.
#include <algorithm>
#include <cmath>
#include <cstddef>
#include <functional>
#include <initializer_list>
#include <iterator>
#include <span>
#include <vector>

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
  double add(double x) { return value = value * keep + x * take; }
};
inline Smoothing Wilder(int n, double value = 0) { return {(n - 1.0) / n, 1.0 / n, value}; }
inline Smoothing Exponential(int n, double value = 0) { return {(n - 1.0) / (n + 1.0), 2 / (n + 1.0), value}; }

// fn(x[i], y[i]...) in double for each bar, rounded once. A bar where one of the series has no value has none.
// Series of unequal length give an empty result, and so does a single series without any value.
template <class F, class... More>
TArrayOfSingle each(F fn, const TArrayOfSingle& x, const More&... more) {
  if (((more.size() != x.size()) || ...)) return {};
  if (sizeof...(more) == 0 && std::none_of(x.begin(), x.end(), HasValue)) return {};
  TArrayOfSingle result(x.size());
  for (std::size_t i = 0; i < x.size(); ++i)
    result[i] = HasValue(x[i]) && (HasValue(more[i]) && ...)
                    ? static_cast<float>(fn(static_cast<double>(x[i]), static_cast<double>(more[i])...))
                    : kNoValue;
  return result;
}

// Oldest first: fn(stretch, i) for each bar i that has a value and n - 1 bars before it; the stretch is the n bars up
// to i and may hold missing values.
template <class F>
TArrayOfSingle window(const TArrayOfSingle& x, int n, F fn) {
  if (n < 1 || std::ssize(x) < n) return {};
  TArrayOfSingle result(x.size(), kNoValue);
  for (int i = n - 1; i < std::ssize(x); ++i)
    if (HasValue(x[i])) result[i] = static_cast<float>(fn(std::span(&x[i - n + 1], static_cast<std::size_t>(n)), i));
  return result;
}

// The extreme of a sliding window at a constant cost per bar, whatever its length. Bars are added in the order of their
// index, those without a value are left out by the caller. Of equal bars the newest stands.
//
//   ExtremeQueue<std::greater<>> high(n);
//   for (int i = 0; i < length; ++i) {
//     if (HasValue(x[i])) high.add(i, x[i]);
//     high.dropBefore(i - n + 1);
//     if (!high.empty()) ...high.value(), high.index()...
//   }
template <class Better>  // std::greater<> for the highest, std::less<> for the lowest
class ExtremeQueue {
 public:
  // The window never holds more than n bars after dropBefore.
  explicit ExtremeQueue(int n) {
    std::size_t size = 2;
    while (size < static_cast<std::size_t>(std::max(n, 0)) + 1) size *= 2;
    bars_.resize(size);
    mask_ = size - 1;
  }
  void add(int index, float value) {
    while (end_ != begin_ && !Better()(bars_[(end_ - 1) & mask_].value, value)) --end_;
    bars_[end_++ & mask_] = {index, value};
  }
  void dropBefore(int index) {
    while (end_ != begin_ && bars_[begin_ & mask_].index < index) ++begin_;
  }
  bool empty() const { return begin_ == end_; }
  int index() const { return bars_[begin_ & mask_].index; }
  float value() const { return bars_[begin_ & mask_].value; }

 private:
  struct Bar {
    int index;
    float value;
  };
  std::vector<Bar> bars_;
  std::size_t mask_ = 0, begin_ = 0, end_ = 0;
};
using HighestQueue = ExtremeQueue<std::greater<>>;
using LowestQueue = ExtremeQueue<std::less<>>;

}  // namespace TGxCALC
