// Highs and lows of sliding windows, and the dates of their bars.
#include <algorithm>
#include <limits>

#include "foundation/TGxDTU.h"
#include "indicators/TGxCALC.h"
#include "indicators/series_loops.h"

namespace TGxCALC {
namespace {

// done(i, queue) for each bar from `first` on: the queue holds the values of the n bars up to i, none before `first`.
template <class Better, class F>
void slide(const Series& x, int first, int n, F done) {
  ExtremeQueue<Better> queue(std::min<int>(n, static_cast<int>(x.size())));
  for (int i = first; i < std::ssize(x); ++i) {
    queue.dropBefore(i - n + 1);
    if (HasValue(x[i])) queue.add(i, x[i]);
    done(i, queue);
  }
}

// to[i] = the better of from[i - step] and from[i]; of equal ones the newer.
template <class Better>
void join(const float* __restrict from, float* __restrict to, int size, int step) {
  std::copy_n(from, std::min(step, size), to);
  for (int i = step; i < size; ++i) to[i] = Better()(from[i - step], from[i]) ? from[i - step] : from[i];
}

// The extreme of the n bars up to each bar. Each pass joins two neighbouring windows to one of up to twice their
// length, without a branch that a moving price could mislead; in parts that stay in the cache.
template <class Better>
Series extremeOf(const Series& x, int n) {
  if (n < 1 || FirstValidIndex(x) < 0) return {};
  constexpr float kInfinity = std::numeric_limits<float>::infinity();
  constexpr float kNone = Better()(0, 1) ? kInfinity : -kInfinity;
  const int length = static_cast<int>(x.size()), before = std::min(n, length) - 1, part = std::max(4096, 4 * before);
  Series result(x.size());
  Series from(std::min(length, before + part)), to(from.size());
  for (int start = 0; start < length; start += part) {
    const int first = std::max(start - before, 0), size = std::min(start + part, length) - first;
    for (int i = 0; i < size; ++i) from[i] = HasValue(x[first + i]) ? x[first + i] : kNone;
    for (int covered = 1, step; covered <= before; covered += step) {
      step = std::min(covered, before + 1 - covered);
      join<Better>(from.data(), to.data(), size, step);
      from.swap(to);
    }
    for (int i = start - first; i < size; ++i) result[first + i] = from[i] == kNone ? kNoValue : from[i];
  }
  return result;
}

// Where the n newest bars begin, or the values when they begin later.
int newestFrom(const Series& x, int n) {
  return std::max(FirstValidIndex(x), static_cast<int>(x.size()) - std::max(n, 0));
}

template <class Better>
Series extremeFromNewest(const Series& x, int n) {
  if (FirstValidIndex(x) < 0) return {};
  Series result(x.size(), kNoValue);
  slide<Better>(x, newestFrom(x, n), n, [&](int i, const auto& queue) {
    if (!queue.empty()) result[i] = queue.value();
  });
  return result;
}

template <class Better>
Series extremeRev(const Series& x, int n) {
  const int last = LastValidIndex(x);
  if (n < 1 || last < n) return {};
  Series result = ReverseSeries(extremeOf<Better>(ReverseSeries(x), n));
  const int windows = std::min(last, static_cast<int>(x.size()) - n) + 1;
  std::copy(x.begin() + windows, x.end(), result.begin() + windows);
  return result;
}

float dateNumber(const Dates& dates, int i) {
  const float date = at(dates, i);
  return HasValue(date) ? TGxDTU::DateToNumber(AsDateTime(date)) : kNoValue;
}

template <class Better>
Series dateOfExtreme(const Dates& dates, const Series& x, int first, int n) {
  if (FirstValidIndex(x) < 0) return {};
  Series result(x.size(), kNoValue);
  slide<Better>(x, first, n, [&](int i, const auto& queue) {
    if (!queue.empty()) result[i] = dateNumber(dates, queue.index());
  });
  return result;
}

template <class Better>
Series dateOfExtreme(const Dates& dates, const Series& x, int n) {
  return n < 1 ? Series() : dateOfExtreme<Better>(dates, x, std::max(FirstValidIndex(x), 0), n);
}

// The last bar from `from` down to `to` that is not 0; below `to` when there is none.
int lastNonZero(const Series& x, int from, int to) {
  while (from >= to && !(HasValue(x[from]) && x[from] != 0)) --from;
  return from;
}

template <class Pick>
Series pickWithPrevious(const Series& x, const Series& s, Pick pick) {
  const int first = FirstValidIndex(x);
  if (first < 0 || x.size() != s.size()) return {};
  Series result(x.size());
  for (std::size_t i = first + 1; i < x.size(); ++i)
    if (HasValue(x[i]) && HasValue(s[i - 1])) result[i] = pick(x[i], s[i - 1]);
  return result;
}

}  // namespace

Series Highest(const Series& x, int n) { return extremeOf<std::greater<>>(x, n); }
Series Lowest(const Series& x, int n) { return extremeOf<std::less<>>(x, n); }
Series HighestFromNewest(const Series& x, int n) { return extremeFromNewest<std::greater<>>(x, n); }
Series LowestFromNewest(const Series& x, int n) { return extremeFromNewest<std::less<>>(x, n); }
Series HighestRev(const Series& x, int n) { return extremeRev<std::greater<>>(x, n); }
Series LowestRev(const Series& x, int n) { return extremeRev<std::less<>>(x, n); }

Series DateOfHigh(int, const Dates& dates, int n, const Series& x) {
  return dateOfExtreme<std::greater<>>(dates, x, n);
}
Series DateOfLow(int, const Dates& dates, int n, const Series& x) { return dateOfExtreme<std::less<>>(dates, x, n); }
Series DateOfHighFromNewest(int, const Dates& dates, int n, const Series& x) {
  return dateOfExtreme<std::greater<>>(dates, x, newestFrom(x, n), n);
}
Series DateOfLowFromNewest(int, const Dates& dates, int n, const Series& x) {
  return dateOfExtreme<std::less<>>(dates, x, newestFrom(x, n), n);
}

Series LastNonZeroDate(int, const Dates& dates, const Series& x, int n) {
  const int first = FirstValidIndex(x), length = static_cast<int>(x.size());
  if (n < 1 || first < 0) return {};
  Series result(x.size(), kNoValue);
  int end = length, oldest = std::max(first, length - n);
  for (int i; (i = lastNonZero(x, end - 1, oldest)) >= oldest; end = i, oldest = std::max(first, i - n))
    std::fill(result.begin() + i, result.begin() + end, dateNumber(dates, i));
  return result;
}

Series LastNonZeroDateNewest(int, const Dates& dates, const Series& x, int n) {
  const int first = FirstValidIndex(x), length = static_cast<int>(x.size());
  if (first < 0) return {};
  Series result(x.size(), kNoValue);
  int end = length, oldest = newestFrom(x, n);
  // The searches after the first one end one bar earlier.
  for (int i; (i = lastNonZero(x, end - 1, oldest)) >= oldest; end = i, oldest = newestFrom(x, n - 1))
    std::fill(result.begin() + i, result.begin() + end, dateNumber(dates, i));
  return result;
}

Series TrueHigh(const Series& x, const Series& s) {
  return pickWithPrevious(x, s, [](float a, float b) { return std::max(a, b); });
}
Series TrueLow(const Series& s, const Series& x) {
  return pickWithPrevious(x, s, [](float a, float b) { return std::min(a, b); });
}

Ranges StretchedRanges(const Series& highs, const Series& lows, bool whole_bars_only) {
  Ranges result{highs, lows};
  for (std::size_t i = 1; i < std::min(highs.size(), lows.size()); ++i) {
    const bool above = haveValues({highs[i], lows[i - 1]}), below = haveValues({lows[i], highs[i - 1]});
    const bool whole = above & below;
    if (whole_bars_only ? whole : above) result.highs[i] = std::max(highs[i], lows[i - 1]);
    if (whole_bars_only ? whole : below) result.lows[i] = std::min(lows[i], highs[i - 1]);
  }
  return result;
}

}  // namespace TGxCALC
