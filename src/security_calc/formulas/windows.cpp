// The functions that look back over bars: extremes, sums, runs, crossings, totals, growth of reports.
#include <algorithm>

#include "foundation/time/TGxDTU.h"
#include "indicators/formulas/TGxSOC.h"
#include "indicators/kernels/TGxIDXCALC.h"
#include "indicators/series/TGxCALC.h"
#include "security_calc/formulas/terms.h"

namespace secu_calc {
namespace {

using T = const Term&;

// The first parameter as each bar's own number of bars, and the bars that these reach.
struct Lengths {
  explicit Lengths(T term) : window(term.window), reach(term.window) {
    for (const float value : term.Arg(0)) n.push_back(std::clamp(RoundToInteger(value), 0, window.last + 1));
    if (!n.empty()) reach.first = std::max(window.first - *std::max_element(n.begin(), n.end()), 0);
  }
  // Both count from the first bar reached.
  int place(int bar) const { return bar - reach.first; }
  int start(int bar) const { return std::max(place(bar) - n[bar - window.first] + 1, 0); }

  BarSpan window, reach;
  std::vector<int> n;
};

// Where gaps are kept, nothing is made of bars that all lack a value. `start` tells the first of the places that make
// the one at a place of `x`; the result ends where `x` does.
template <class Start>
Series WithoutEmptyWindows(T term, const Series& x, Series result, Start start) {
  const auto lead = std::ssize(x) - std::ssize(result);
  for (std::ptrdiff_t i = 0, newest = -1; term.keeps_gaps() && i < std::ssize(x); ++i) {
    if (HasValue(x[i])) newest = i;
    if (i >= lead && newest < start(i)) result[i - lead] = kNoValue;
  }
  return result;
}
Series WithoutEmptyWindows(T term, const Series& x, Series result, const Lengths& lengths) {
  const auto start = [&](std::ptrdiff_t place) { return lengths.start(lengths.reach.first + static_cast<int>(place)); };
  return WithoutEmptyWindows(term, x, std::move(result), start);
}

enum class Seek { kHighest, kLowest, kNotZero };

// For each bar of the window the place of that value among its last n, of equals the newest; -1: none.
std::vector<int> Places(const Series& x, const Lengths& lengths, Seek seek) {
  std::vector<int> places, candidates;  // none of the candidates is beaten by a later value
  for (int bar = lengths.reach.first; bar <= lengths.window.last; ++bar) {
    if (const float value = x[lengths.place(bar)]; HasValue(value) && (seek != Seek::kNotZero || value != 0)) {
      const auto beats = [&](float old) {
        return seek == Seek::kHighest ? value >= old : seek != Seek::kLowest || value <= old;
      };
      while (!candidates.empty() && beats(x[candidates.back()])) candidates.pop_back();
      candidates.push_back(lengths.place(bar));
    }
    if (bar < lengths.window.first) continue;
    const auto found = std::lower_bound(candidates.begin(), candidates.end(), lengths.start(bar));
    places.push_back(found == candidates.end() ? -1 : *found);
  }
  return places;
}

Series Extreme(T term) {
  const Lengths lengths(term);
  const Series x = lengths.n.empty() ? Series() : term.Arg(1, lengths.reach);
  if (x.empty()) return {};
  Series result;
  for (const int place : Places(x, lengths, term.code() == TGxSOC::kHighest ? Seek::kHighest : Seek::kLowest))
    result.push_back(place >= 0 ? x[place] : 0);
  return WithoutEmptyWindows(term, x, std::move(result), lengths);
}

Series SumOrAverage(T term) {
  const Lengths lengths(term);
  const Series x = lengths.n.empty() ? Series() : term.Arg(1, lengths.reach);
  if (x.empty()) return {};
  std::vector<double> totals(x.size() + 1);
  std::vector<int> counts(x.size() + 1);
  for (std::size_t i = 0; i < x.size(); ++i) {
    totals[i + 1] = totals[i] + (HasValue(x[i]) ? x[i] : 0);
    counts[i + 1] = counts[i] + HasValue(x[i]);
  }
  Series result = PerBar(term.window, [&](int bar) {
    const int start = lengths.start(bar), end = lengths.place(bar) + 1;
    const double sum = totals[end] - totals[start];
    return term.code() == TGxSOC::kAverage ? sum / std::max(counts[end] - counts[start], 1) : sum;
  });
  return WithoutEmptyWindows(term, x, std::move(result), lengths);
}

template <Seek seek, int field = -1>
Series DateOfExtreme(T term) {
  const Lengths lengths(term);
  if (lengths.n.empty()) return {};
  const Series x = field < 0 ? term.Arg(1, lengths.reach) : Slice(term.evaluation.Get(field), lengths.reach);
  if (x.empty()) return {};
  Series result;
  for (const int place : Places(x, lengths, seek))
    result.push_back(place >= 0 ? TGxDTU::DateToNumber(term.bars().when[lengths.reach.first + place]) : 0);
  return WithoutEmptyWindows(term, x, std::move(result), lengths);
}

// A kernel that works newest first, on whole histories.
Series Kernel(int code, TArraysOfSingle in, const Series& par = {}) {
  for (Series& line : in) {
    if (line.empty()) return {};
    std::reverse(line.begin(), line.end());
  }
  return Turned(TGxIDXCALC::RunKernel({code, in, par}));
}

template <int parameters>
Series WindowKernel(T term) {
  const auto n = term.Number(0), second = parameters > 2 ? term.Number(2) : 0.0;
  if (!n || !second || std::fabs(*n) > 1e6) return {};
  const Series x = term.History(1);
  const std::ptrdiff_t length = RoundToInteger(*n);
  return term.Cut(WithoutEmptyWindows(term, x, Kernel(term.code(), {x}, {Tidy(*n), Tidy(*second)}),
                                      [length](std::ptrdiff_t i) { return length > 0 ? i - length + 1 : 0; }));
}

Series RunOfBars(T term) {
  const auto n = term.Number(1);
  return n ? term.Cut(Kernel(term.code(), {term.History(0)}, {Tidy(*n)})) : Series();
}

Series CrossOfAverage(T term) {
  const int n = RoundToInteger(term.Number(1).value_or(0));
  const Series x = term.History(0);
  Series crossed = Kernel(term.code(), {x, Turned(TGxCALC::MovingAverageRev(Turned(x), n))});
  if (crossed.empty()) return {};
  const int first = TGxCALC::FirstValidIndex(x);
  std::fill_n(crossed.begin() + first, std::min<std::ptrdiff_t>(n - 1, std::ssize(x) - first), kNoValue);
  return term.Cut(crossed);
}

// Bars at which both are equal are passed over.
Series Cross(T term) {
  const Series x = term.History(0), y = term.History(1);
  if (x.empty() || y.empty()) return {};
  const int wanted = term.code() == 0xE1030 ? 1 : -1;
  int before = 0;
  return term.Cut(PerBar({0, term.window.last}, [&](int i) {
    const int side = (x[i] > y[i]) - (x[i] < y[i]);
    const float crossed = side == wanted && before == -wanted;
    if (!(x[i] == y[i])) before = side;
    return HasValue(x[i]) && HasValue(y[i]) ? crossed : term.none();
  }));
}

template <int count>
Series OfHistories(T term) {
  TArraysOfSingle in;
  for (int i = 0; i < count; ++i) in.push_back(term.History(i));
  if (term.keeps_gaps() && count == 2)
    for (Series& signals : in) std::ranges::replace_if(signals, std::not_fn(HasValue), 0.0f);
  return term.Cut(Kernel(term.code(), std::move(in)));
}

Series ChangeFromBarBefore(T term) {
  const Series x = term.Arg(0, {term.window.first - 1, term.window.last});
  if (x.empty()) return {};
  return PerBar({1, term.window.size()},
                [&](int i) { return HasValue(x[i]) && HasValue(x[i - 1]) ? x[i] - x[i - 1] : term.none(); });
}

constexpr auto kCountFirst = Function::kCountFirst, kCountSecond = Function::kCountSecond;
constexpr Function kFunctions[] = {
    {TGxSOC::kHighest, TGxSOC::kLowest, Extreme, 2, kCountFirst},
    {0xE0002, 0xE0002, SumOrAverage, 2, kCountFirst},
    {TGxSOC::kAverage, TGxSOC::kAverage, SumOrAverage, 2, kCountFirst},
    {0xE0003, 0xE0004, WindowKernel<2>, 2, kCountFirst},  // sums of squares, of roots
    {0xE0005, 0xE0005, WindowKernel<3>, 3, kCountFirst},  // of powers
    {0xE0007, 0xE0007, WindowKernel<2>, 2, kCountFirst},
    {0xE0008, 0xE0008, WindowKernel<3>, 3, kCountFirst},
    {0xE0025, 0xE0028, WindowKernel<2>, 2, kCountFirst},  // deviation, regression
    {0xE0029, 0xE0029, WindowKernel<3>, 3, kCountFirst},  // smoothing
    {0xE0066, 0xE0067, WindowKernel<2>, 2, kCountFirst},  // range
    {0x25B, 0x25B, DateOfExtreme<Seek::kHighest, kVolume>, 1, kCountFirst},
    {0x25D, 0x25D, DateOfExtreme<Seek::kLowest, kVolume>, 1, kCountFirst},
    {0x25E, 0x25E, DateOfExtreme<Seek::kHighest, kHigh>, 1, kCountFirst},
    {0x25F, 0x25F, DateOfExtreme<Seek::kLowest, kLow>, 1, kCountFirst},
    {0x261, 0x261, DateOfExtreme<Seek::kHighest>, 2, kCountFirst},
    {0x262, 0x262, DateOfExtreme<Seek::kLowest>, 2, kCountFirst},
    {0x263, 0x263, DateOfExtreme<Seek::kNotZero>, 2, kCountFirst},
    {0xE1025, 0xE1028, RunOfBars, 2, kCountSecond},
    {0xE1046, 0xE1048, RunOfBars, 2, kCountSecond},
    {0xE1029, 0xE1029, CrossOfAverage, 2, kCountSecond},
    {0xE1032, 0xE1032, CrossOfAverage, 2, kCountSecond},
    {0xE1030, 0xE1031, Cross, 2, Function::kTerms},
    {0xE1049, 0xE1049, OfHistories<2>, 2, Function::kTerms},  // buying and selling by turns
    {0xE0068, 0xE0068, OfHistories<4>, 4, Function::kTerms},  // signed total
    {0xE0053, 0xE0053, ChangeFromBarBefore, 1, Function::kOneTerm},
};

}  // namespace

std::span<const Function> WindowFunctions() { return kFunctions; }

}  // namespace secu_calc
