#pragma once
// The rows of the code table, and what their functions are written with. Private to this folder.
//
// A missing value is a NaN here: arithmetic hands it on, and every comparison with it is false. So rules are written
// with < > <= >= == && || only, never with ! or !=, and what is computed passes Tidy, which makes it the marker again.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "foundation/market/calc_codes.h"
#include "security_calc/CalcStore.h"
#include "security_calc/Evaluation.h"
#include "security_calc/code_table.h"
#include "security_calc/fundamentals.h"

namespace secu_calc {

using Series = TArrayOfSingle;

using namespace code;

inline constexpr int kMostGaps = 100000;  // in front of an answer

struct Call {
  Evaluation& evaluation;
  int code;
  std::span<const float> par;  // with the row's defaults
  BarSpan window;              // within the bars; all of them for a row of Reach::kAllBars

  const Bars& bars() const { return evaluation.bars(); }
  int size() const { return bars().size(); }
  int n(std::size_t i = 0) const;  // a parameter as a number of bars; 0 when it is absent or makes no sense
  const Series& line(int of, std::initializer_list<float> with = {}) const { return evaluation.Get(of, with); }
};

inline constexpr float kRequired = -std::numeric_limits<float>::infinity(), kOptional = kNoValue;
struct Defaults {
  static constexpr int kMost = 16;
  constexpr Defaults(std::initializer_list<float> list = {}) : count(static_cast<int>(list.size())) {
    for (int i = 0; i < count; ++i) values[i] = list.begin()[i];
  }
  static constexpr Defaults AnyNumber() {
    Defaults all;
    all.count = kMost;
    all.values.fill(kOptional);
    return all;
  }
  int count;
  std::array<float, kMost> values{};
};

enum class Needs { kNothing, kPrice, kValue };  // at the last bar asked for, or that is a gap
enum class Reach {
  kAllBars,     // computed for all bars and kept
  kWindow,      // each bar by itself: computed for those asked
  kFromWindow,  // a total that begins with the window
  kOwnLength,
};

struct Row {
  int first, last;  // function codes
  Series (*run)(const Call&);
  Defaults par = {};
  Needs needs = Needs::kNothing;
  Reach reach = Reach::kAllBars;
};
struct RowGroup {
  CodeInfo::Group group;
  std::span<const Row> rows;
};
RowGroup FieldRows(), PlainFieldRows(), LiveFieldRows(), ChipRows(), FundamentalRows(), AverageRows(), ClassicRows(),
    BatchRows(), PackRows(), LikenessRows(), TrendRows(), TradingSystemRows(), ConditionRows(), SignalRows();
const Row* FindRow(int code);

inline float Tidy(double value) {
  const auto single = static_cast<float>(value);
  return std::fabs(single) <= std::numeric_limits<float>::max() ? single : kNoValue;
}
inline double At(const Series& line, int i) { return i >= 0 && i < std::ssize(line) ? line[i] : kNoValue; }
inline bool Known(double value) { return value == value; }
inline double Ratio(double a, double b) { return std::fabs(b) > 1e-6 && Known(a) ? a / b : 0; }
// What was paid, of a price that is adjusted as those of that bar are: only real prices lie on steps.
inline float RealPrice(const Bars& bars, int i, double price) {
  const double factor = bars.Factor(i);
  return factor == 1 || !Known(price) ? Tidy(price) : PriceDifference(Tidy(price / factor), 0);
}

// How far each bar rose, and from where: its change, from its reference price. Those of a minute bar are the day's,
// while the bar itself goes on from the close before it.
const Series& Rises(Evaluation& evaluation);
const Series& Starts(Evaluation& evaluation);

inline constexpr int kDealerHoldings = 0x6006, kTrustHoldings = 0x7005, kMainHoldings = 0x8010;
bool IsIndex(Evaluation& evaluation);  // its volume is money, not lots

// Whom the chip records of a day do not name has traded nothing, but only if there are any of that day.
class PublishedChips {
 public:
  PublishedChips(Evaluation& evaluation, int code);
  bool On(int bar) const;  // on one of its days

 private:
  const Bars& bars_;
  const std::shared_ptr<const DaySet> days_;
};

// value(i) for each bar of the window.
template <class Value>
Series PerBar(BarSpan window, Value value) {
  Series result(window.size());
  for (int i = window.first; i <= window.last; ++i) result[i - window.first] = Tidy(value(i));
  return result;
}

// So many bars before that one, whatever number a request brings.
inline int FirstBar(int bar, double before) { return ToInteger(std::clamp(bar - before, -1e9, 1e9)); }

// Whether a window has bars, ends among so many, and has no more gaps in front than an answer may.
inline bool CanSlice(int bars, BarSpan window) {
  return window.first <= window.last && window.last >= 0 && window.last < bars && window.first >= -kMostGaps;
}
Series Fitted(Series values, int count);  // so many values that end as these do; none stay none
inline Series Turned(const Series& line) { return {line.rbegin(), line.rend()}; }

// ---- Kernels of the indicator library

struct Input {  // a line of the same evaluation without parameters, or a series
  Input(int line_code) : code(line_code) {}
  Input(const Series& values) : series(&values) {}
  int code = 0;
  const Series* series = nullptr;
};
enum Order { kAsItIs, kTurnResult, kTurnBoth };  // what a kernel needs to answer oldest first
struct KernelUse {
  Order order;
  std::initializer_list<Input> in;
  std::initializer_list<float> par = {};  // none: those of the call
  int unsettled = 0;                      // so many bars from the first value of the first input on are gaps
};
Series Kernel(const Call& call, const KernelUse& use);  // empty when an input is

// The same code of the day bars, put on those of the call; none when these are the day bars.
std::optional<Series> FromDayBars(const Call& call);

// A figure of the evaluation's company, with the prices that it needs.
DatedValues FundListOf(Evaluation& evaluation, int code);

}  // namespace secu_calc
