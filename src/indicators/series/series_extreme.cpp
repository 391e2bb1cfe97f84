// Highs and lows of sliding windows, and the dates of their bars.
#include <algorithm>
#include <deque>
#include <functional>
#include <limits>

#include "foundation/time/TGxDTU.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxCALC {
namespace {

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
  float extreme = kNoValue;
  for (int i = newestFrom(x, n); i < std::ssize(x); ++i) {
    if (HasValue(x[i]) && !(HasValue(extreme) && Better()(extreme, x[i]))) extreme = x[i];
    result[i] = extreme;
  }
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

// The date of the bar with the extreme of the n bars up to each one, those before `first` left out.
template <class Better>
Series dateOfExtreme(const Dates& dates, const Series& x, int first, int n) {
  if (FirstValidIndex(x) < 0) return {};
  Series result(x.size(), kNoValue);
  std::deque<int> bars;  // of the window, without those that a newer one equals or beats: the extreme is the first
  for (int i = first; i < std::ssize(x); ++i) {
    if (!bars.empty() && bars.front() <= i - n) bars.pop_front();
    if (HasValue(x[i])) {
      while (!bars.empty() && !Better()(x[bars.back()], x[i])) bars.pop_back();
      bars.push_back(i);
    }
    if (!bars.empty()) result[i] = dateNumber(dates, bars.front());
  }
  return result;
}

template <class Better>
Series dateOfExtreme(const Dates& dates, const Series& x, int n) {
  return n < 1 ? Series() : dateOfExtreme<Better>(dates, x, std::max(FirstValidIndex(x), 0), n);
}

// The date of the last bar that is not 0. The first search goes back through the n newest bars, the one that follows a
// find at bar i to the bar searchEnd(i).
template <class F>
Series lastNonZeroDate(const Dates& dates, const Series& x, int n, F searchEnd) {
  if (FirstValidIndex(x) < 0) return {};
  Series result(x.size(), kNoValue);
  int end = static_cast<int>(x.size()), oldest = newestFrom(x, n);
  for (int i = end - 1; i >= oldest; --i) {
    if (!HasValue(x[i]) || x[i] == 0) continue;
    std::fill(result.begin() + i, result.begin() + end, dateNumber(dates, i));
    end = i;
    oldest = searchEnd(i);
  }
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
  return n < 1 ? Series() : lastNonZeroDate(dates, x, n, [n](int i) { return std::max(i - n, 0); });
}
Series LastNonZeroDateNewest(int, const Dates& dates, const Series& x, int n) {
  const int rest = newestFrom(x, std::max(n, 1) - 1);  // one bar less than the first search
  return lastNonZeroDate(dates, x, n, [rest](int) { return rest; });
}

Series TrueHigh(const Series& x, const Series& s) {
  return ReplaceNaN(withEarlier(x, s, 1, 0, [](double a, double b) { return std::max(a, b); }), 0);
}
Series TrueLow(const Series& s, const Series& x) {
  return ReplaceNaN(withEarlier(x, s, 1, 0, [](double a, double b) { return std::min(a, b); }), 0);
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
