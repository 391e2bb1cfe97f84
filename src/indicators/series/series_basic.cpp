// Finding, making, turning and shifting series, and the operations on single values.
#include <algorithm>
#include <cmath>
#include <cstring>

#include "indicators/series/TGxCALC.h"

namespace TGxCALC {

int FirstValidIndex(const Series& x) {
  const auto first = std::find_if(x.begin(), x.end(), HasValue);
  return first == x.end() ? -1 : static_cast<int>(first - x.begin());
}

int LastValidIndex(const Series& x) {
  return static_cast<int>(x.rend() - std::find_if(x.rbegin(), x.rend(), HasValue)) - 1;
}

int FirstValidIndexD(const TArrayOfDouble& x) {
  const auto first = std::find_if(x.begin(), x.end(), [](double v) { return HasValue(static_cast<float>(v)); });
  return first == x.end() ? -1 : static_cast<int>(first - x.begin());
}

bool SameLengthSeries(const SeriesList& list) {
  if (list.size() == 0 || list[0].empty()) return false;
  for (int i = 1; i < list.size(); ++i)
    if (list[i].size() != list[0].size()) return false;
  return true;
}

bool AllSeriesNonEmpty(const SeriesList& list, int up_to) {
  if (list.size() == 0) return false;
  for (int i = 0; i < list.size() && i <= up_to; ++i)
    if (list[i].empty()) return false;
  return true;
}

bool AnyNaNOrNearZero(std::initializer_list<float> values) {
  return std::any_of(values.begin(), values.end(), [](float v) { return !HasValue(v) || std::fabs(v) < 1e-4; });
}

int NewNaNSeries(Series& x, int lo, int hi) {
  x.assign(hi < lo ? 0 : hi - lo + 1, kNoValue);
  return static_cast<int>(x.size());
}

int NewNaNSeriesD(TArrayOfDouble& x, int lo, int hi) {
  x.assign(hi < lo ? 0 : hi - lo + 1, static_cast<double>(kNoValue));
  return static_cast<int>(x.size());
}

void FillBytes(Series& x, std::uint8_t byte) {
  if (!x.empty()) std::memset(x.data(), byte, x.size() * sizeof(float));
}

Series ReverseSeries(const Series& x) { return {x.rbegin(), x.rend()}; }

TArrayOfWord ReverseWords(const TArrayOfWord& x) { return {x.rbegin(), x.rend()}; }

TArrayOfDouble SinglesToDoubles(const Series& x) { return {x.begin(), x.end()}; }

Series ShiftRight(const Series& x, int a, int b) {
  Series result(std::max(a - b, 0), kNoValue);
  result.insert(result.end(), x.begin(), x.end());
  return result;
}

Series LagSeries(const Series& x, int n) {
  if (n < 1 || FirstValidIndex(x) < 0) return {};
  Series result(x.size(), kNoValue);
  for (std::size_t i = std::max(n, FirstValidIndex(x)); i < x.size(); ++i) result[i] = x[i - n];
  return result;
}

Series ReplaceNaN(const Series& x, float value) {
  Series result = x;
  std::replace_if(
      result.begin(), result.end(), [](float v) { return !HasValue(v); }, value);
  return result;
}

void TrimSeriesWindow(Series& result, const Series& source, bool reverse, int drop, int n) {
  const int length = static_cast<int>(result.size());
  const int kept = std::max(static_cast<int>(source.size()) - drop, 0);
  const int start = reverse ? FirstValidIndex(source) : LastValidIndex(source);
  if (start >= 0 && start < length && n > 1)
    std::fill_n(result.begin() + start, std::min(n - 1, length - start), kNoValue);
  if (reverse) std::reverse(result.begin(), result.end());
  if (drop > 0 && kept < length) result.resize(kept);
}

float SafeDivide(float otherwise, float a, float b) {
  if (!HasValue(a) || !HasValue(b) || std::fabs(a) <= 1e-6f) return otherwise;
  const float result = static_cast<float>(static_cast<double>(b) / a);
  return std::isfinite(result) ? result : otherwise;
}

float PositiveDifference(float otherwise, float a, float b) {
  return HasValue(a) && HasValue(b) && a > 0 && b > 0 ? b - a : otherwise;
}

float SafeLn(float x) { return HasValue(x) ? static_cast<float>(std::log(std::max<double>(x, 0.0001))) : 0; }

float SumOfSquares(int count) {
  const double n = std::max(count, 0);
  return static_cast<float>(n * (n + 1) * (2 * n + 1) / 6);
}

float ValueAtOrDefault(const Series& x, int index, float otherwise) {
  return index >= 0 && index < std::ssize(x) && HasValue(x[index]) ? x[index] : otherwise;
}

int WrapIndex(int a, int b) {
  if (b <= 0) return a;
  const int rest = a % b;
  return rest < 0 ? rest + b : rest;
}

int AlignedCount(int a, int b, int c) {
  if (a <= 0) return 0;
  const std::int64_t step = std::max(c, 1);
  return static_cast<int>(std::min<std::int64_t>(b, step * ((a - 1) / step + 1)));
}

}  // namespace TGxCALC
