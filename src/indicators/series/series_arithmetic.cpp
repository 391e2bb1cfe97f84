// What depends on one bar, or on it and the one before.
#include <algorithm>
#include <cmath>
#include <stdexcept>

#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {
namespace {

// The values that the series have at each bar, put together by fn(so far, next).
template <class F>
Series across(const SeriesList& list, F fn) {
  if (!SameLengthSeries(list)) return {};
  Series result = list[0];
  for (int k = 1; k < list.size(); ++k)
    for (std::size_t i = 0; i < result.size(); ++i)
      if (const float v = list[k][i]; HasValue(v)) result[i] = HasValue(result[i]) ? fn(result[i], v) : v;
  return result;
}

// The sum of the values at bar i and their number.
std::pair<double, int> sumAt(const SeriesList& list, std::size_t i) {
  double sum = 0;
  int values = 0;
  for (int k = 0; k < list.size(); ++k)
    if (HasValue(list[k][i])) sum += list[k][i], ++values;
  return {sum, values};
}

// fn of both series, without its sign if asked.
template <class F>
Series eachSize(bool absolute, const Series& x, const Series& y, F fn) {
  return absolute ? each([=](double xi, double yi) { return std::fabs(fn(xi, yi)); }, x, y) : each(fn, x, y);
}

Series exponentialStep(const Series& x, const Series& previous, int n) {
  return each([step = Exponential(n)](double xi, double before) { return step.after(before, xi); }, x, previous);
}

bool arePeriods(int a, int b) { return a > 0 && b > 0 && a != b; }

}  // namespace

Series FirstDifference(const Series& x) { return DifferenceFromPrevious(x, x); }

Series FirstDifferenceNZ(const Series& x, bool non_zero_only) {
  Series result = withEarlier(x, x, 1, 0, [=](double now, double before) {
    return !non_zero_only || (now != 0 && before != 0) ? now - before : 0;
  });
  return ReplaceNaN(result, 0);
}

Series UpMoves(const Series& x) {
  return withEarlier(x, x, 1, 0, [](double now, double before) { return positivePart(now - before); });
}

Series DownMoves(const Series& x) {
  return withEarlier(x, x, 1, 0, [](double now, double before) { return positivePart(before - now); });
}

Series DifferenceFromPrevious(const Series& x, const Series& y) {
  return withEarlier(x, y, 1, kNoValue, [](double now, double before) { return now - before; });
}

Series DifferenceOrZero(const Series& x, const Series& y) {
  const int first = FirstValidIndex(x);
  if (first < 0) return {};
  Series result(x.size(), kNoValue);
  for (int i = first; i < std::ssize(x); ++i)
    result[i] = HasValue(x[i]) && HasValue(at(y, i)) ? static_cast<float>(static_cast<double>(x[i]) - y[i]) : 0;
  return result;
}

Series TimesDifference(const Series& x, const Series& y, bool positive_only, float factor, bool absolute) {
  const auto difference = [=](double xi, double yi) { return factor * (xi - yi); };
  if (!positive_only) return eachSize(absolute, x, y, difference);
  return eachSize(absolute, x, y, [=](double xi, double yi) { return (xi > 0) & (yi > 0) ? difference(xi, yi) : 0; });
}

Series Product(const Series& x, const Series& y) {
  return each([](double xi, double yi) { return xi * yi; }, x, y);
}

Series ProductRatio(const Series& x, const Series& y, const Series& z) {
  return each([](double xi, double yi, double zi) { return zi != 0 ? xi * yi / zi : kNoValue; }, x, y, z);
}

Series RatioTimes(const Series& x, const Series& y, bool absolute, float factor) {
  return eachSize(absolute, x, y, [=](double xi, double yi) { return yi != 0 ? xi / yi * factor : 0; });
}

Series PercentOf(const Series& x, const Series& y) {
  return each([](double xi, double yi) { return yi != 0 ? xi * 100 / yi : kNoValue; }, x, y);
}

Series PercentIndex(const Series& x, const Series& y) {
  return each([](double xi, double yi) { return yi != 0 ? (xi - yi) * 100 / yi + 100 : kNoValue; }, x, y);
}

Series NormalisedDifference(const Series& p, const Series& q) {
  Series result = each([](double pi, double qi) { return std::clamp((pi - qi) / (pi + qi), -1.0, 1.0); }, p, q);
  for (std::size_t i = 0; i < result.size(); ++i)
    if (HasValue(result[i]) && static_cast<double>(p[i]) + q[i] == 0)
      result[i] = ValueAtOrDefault(result, static_cast<int>(i) - 1, 0);
  return result;
}

Series BlendRatioA(const Series& x, const Series& y, const Series& z) {
  return each(
      [](double xi, double yi, double zi) {
        const double d = 3 * yi + 2 * zi;
        return d != 0 ? 5 * zi * xi / d : kNoValue;
      },
      x, y, z);
}
Series BlendRatioB(const Series& x, const Series& y, const Series& z) { return BlendRatioA(y, x, z); }

Series MultiplyByConst(const Series& x, float c) {
  return each([=](double v) { return v * c; }, x);
}

Series DivideByConst(const Series& x, float c) {
  return c != 0 ? each([=](double v) { return v / c; }, x) : Series();
}

void RequireNumbers(const Series& x) {
  int wrong = 0;  // counted: a loop that may end early is not made into vector code
  for (const float v : x) wrong += HasValue(v) & !std::isfinite(v);
  if (wrong > 0) throw std::range_error("a series with a value that is no number");
}

Series PowerSeries(const Series& x, float c) {
  Series result = each([=](double v) { return std::pow(v, c); }, x);
  RequireNumbers(result);
  return result;
}

Series Square(const Series& x) { return Product(x, x); }

TArrayOfDouble SquareD(const TArrayOfDouble& x) {
  if (FirstValidIndexD(x) < 0) return {};
  TArrayOfDouble result = x;
  for (double& v : result)
    if (HasValue(static_cast<float>(v))) v *= v;
  return result;
}

Series SqrtPositive(const Series& x) {
  return each([](double v) { return v > 0 ? std::sqrt(v) : kNoValue; }, x);
}

Series AbsSeries(const Series& x) {
  return each([](double v) { return std::fabs(v); }, x);
}

Series PositivePart(const Series& x) { return ReplaceNaN(each(positivePart, x), 0); }

Series NegativePart(const Series& x) {
  return ReplaceNaN(each([](double v) { return positivePart(-v); }, x), 0);
}

Series PositiveFlag(const Series& x, float v) {
  const int first = FirstValidIndex(x);
  if (first < 0) return {};
  Series result(x.size(), kNoValue);
  for (std::size_t i = first; i < x.size(); ++i) result[i] = HasValue(x[i]) && x[i] > 0 ? v : 0;
  return result;
}

Series LinearCombination(const Series& x, const Series& y, int a) {
  return each([=](double xi, double yi) { return a * xi + yi; }, x, y);
}

Series BlendEightTwo(const Series& x, const Series& y) {
  return each([](double xi, double yi) { return 0.8 * xi + 0.2 * yi; }, x, y);
}

Series SelectByFlag(const Series& flag, const Series& a, const Series& b) {
  return each([](double f, double ai, double bi) { return f == 1 ? bi : ai; }, flag, a, b);
}

Series SelectNonZero(const Series& x, const Series& y) {
  if (x.size() != y.size()) return {};
  Series result = x;
  for (std::size_t i = 0; i < x.size(); ++i)
    if (HasValue(x[i]) && x[i] == 0) result[i] = y[i];
  return result;
}

Series CompareSign(const Series& p, const Series& q) {
  return each([](double pi, double qi) { return (pi > qi) - (pi < qi); }, p, q);
}

Series ExpAverageStep(const Series& x, const Series& previous, int n) {
  return n > 0 ? exponentialStep(x, previous, n) : Series();
}

Series ExpAverageStepShort(const Series& x, const Series& previous, int n) {
  return n > 1 ? exponentialStep(x, previous, n - 2) : Series();
}

Series AddPrevious(const Series& p, const Series& q) {
  const int first = FirstValidIndex(p);
  if (first < 0 || p.size() != q.size()) return {};
  Series result(p.size(), kNoValue);
  result[first] = 0;
  for (std::size_t i = first + 1; i < p.size(); ++i)
    if (HasValue(q[i]) && HasValue(p[i - 1])) result[i] = static_cast<float>(static_cast<double>(q[i]) + p[i - 1]);
  return result;
}

Series TwoPeriodFormulaA(const Series& x, const Series& y, int a, int b) {
  const int first = FirstValidIndex(x);
  if (!arePeriods(a, b) || first < 0 || x.size() != y.size()) return {};
  const double scale = (a + 1.0) / (2.0 * a - 2.0 * b);
  Series result(x.size(), kNoValue);
  result[first] = 0;
  for (std::size_t i = first + 1; i < x.size(); ++i)
    if (HasValue(x[i]) && HasValue(y[i]) && HasValue(x[i - 1]))
      result[i] = static_cast<float>(((b - 1.0) * x[i - 1] - (b + 1.0) * x[i]) * scale + y[i]);
  return result;
}

Series TwoPeriodFormulaB(const Series& x, const Series& y, int a, int b) {
  if (!arePeriods(a, b)) return {};
  return each([=](double xi, double yi) { return ((a + 1.0) * xi - (b + 1.0) * yi) / (a - b); }, x, y);
}

Series TwoPeriodFormulaC(const Series& x, const Series& y, const Series& q, int a, int b) {
  if (!arePeriods(a, b)) return {};
  return each(
      [=](double xi, double yi, double qi) {
        const double first = ((a + 1.0) * xi + (a - 1.0) * qi) * (b + 1.0);
        return (first - (a + 1.0) * (b - 1.0) * yi) / (2.0 * a - 2.0 * b);
      },
      x, y, q);
}

Series SumOfSeries(const SeriesList& list) {
  if (!SameLengthSeries(list)) return {};
  Series result(list[0].size());
  for (std::size_t i = 0; i < result.size(); ++i) result[i] = static_cast<float>(sumAt(list, i).first);
  return result;
}

Series MaxOfSeries(const SeriesList& list) {
  return across(list, [](float a, float b) { return std::max(a, b); });
}

Series MinOfSeries(const SeriesList& list) {
  return across(list, [](float a, float b) { return std::min(a, b); });
}

Series AverageOfSeries(const SeriesList& list) {
  if (!SameLengthSeries(list)) return {};
  const int first = FirstValidIndex(list[0]);
  Series result(list[0].size(), kNoValue);
  for (std::size_t i = std::max(first, 0); first >= 0 && i < result.size(); ++i) {
    const auto [sum, values] = sumAt(list, i);
    result[i] = values > 0 ? static_cast<float>(sum / values) : 0;
  }
  return result;
}

}  // namespace TGxCALC
