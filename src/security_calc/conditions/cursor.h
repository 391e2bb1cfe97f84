#pragma once
// What the rules of conditions and signals are written with: a bar that can look back, and numbers that compare as the
// decimals they stand for. Before the first bar there are no values, so a rule that reaches there does not hold.
#include "security_calc/rows.h"

namespace secu_calc {

// Equal within the last bits of a single: a high of 100.5 is not above 1.005 times 100. Without a value all
// comparisons are false.
struct Num {
  Num(double value = kNoValue) : v(value) {}
  double v;

  bool known() const { return Known(v); }
  friend Num operator+(Num a, Num b) { return a.v + b.v; }
  friend Num operator-(Num a, Num b) { return a.v - b.v; }
  friend Num operator*(Num a, Num b) { return a.v * b.v; }
  friend Num operator/(Num a, Num b) { return b.v != 0 ? a.v / b.v : kNoValue; }
  friend bool operator>(Num a, Num b) { return a.v - b.v > Slack(a, b); }
  friend bool operator>=(Num a, Num b) { return a.v - b.v >= -Slack(a, b); }
  friend bool operator<(Num a, Num b) { return b > a; }
  friend bool operator<=(Num a, Num b) { return b >= a; }
  friend bool operator==(Num a, Num b) { return std::fabs(a.v - b.v) <= Slack(a, b); }
  static double Slack(Num a, Num b) { return (std::fabs(a.v) + std::fabs(b.v)) * 7e-8; }
};
inline bool Within(Num x, Num low, Num high) { return x >= low && x <= high; }
inline bool Differs(Num a, Num b) { return a > b || a < b; }
inline Num Up(Num percent) { return 1 + percent / 100; }
inline Num Down(Num percent) { return 1 - percent / 100; }

// test(k) for k from `first` to `last`; they end at the first that decides.
template <class Test>
bool All(int first, int last, Test test) {
  for (int k = first; k <= last; ++k)
    if (!test(k)) return false;
  return true;
}
template <class Test>
bool Any(int first, int last, Test test) {
  return !All(first, last, [&](int k) { return !test(k); });
}

// Six parameters and the number of the condition or signal.
struct Par {
  std::array<float, 7> values{};

  explicit Par(std::span<const float> given) {
    std::copy_n(given.begin(), std::min(given.size(), values.size()), values.begin());
  }
  Par(std::initializer_list<double> given, int code) {
    std::transform(given.begin(), given.end(), values.begin(), Tidy);
    values[6] = static_cast<float>(code);
  }
  double operator[](int i) const { return values[i]; }
  int n(int i) const { return std::clamp(RoundToInteger(values[i]), -kMostBars, kMostBars); }
  int code() const { return RoundToInteger(values[6]); }
  bool is(std::initializer_list<int> codes) const {
    return std::find(codes.begin(), codes.end(), code()) != codes.end();
  }

  static constexpr int kMostBars = 10'000'000;  // more than any history, and safe to add
};

// The lines that rules have asked for, found again without the cost of an evaluation's look-up.
class RuleLines {
 public:
  explicit RuleLines(Evaluation& evaluation) : evaluation_(evaluation) {}
  Evaluation& evaluation() const { return evaluation_; }
  const Series& Get(int code, std::initializer_list<int> periods);
  // A line of this folder's own, kept under that key: a negative one, or Get would take it for a function code's.
  template <class Compute>
  const Series& Kept(int key, std::array<float, 3> par, Compute compute) {
    if (const Series* line = Find(key, par)) return *line;
    return Add(key, par, evaluation_.Kept(key, par, [&] { return TArraysOfSingle{compute()}; })[0]);
  }
  RuleLines& Days();  // of the day bars
  // As Rises and Starts give them.
  const Series& OwnRises() { return *(rises_ ? rises_ : rises_ = &Rises(evaluation_)); }
  const Series& OwnStarts() { return *(starts_ ? starts_ : starts_ = &Starts(evaluation_)); }

 private:
  struct Entry {
    int code;
    std::array<float, 3> par;
    const Series* line;
  };
  const Series* Find(int code, const std::array<float, 3>& par) const {
    for (const Entry& entry : entries_)
      if (entry.code == code && entry.par == par) return entry.line;
    return nullptr;
  }
  const Series& Add(int code, const std::array<float, 3>& par, const Series& line) {
    entries_.push_back({code, par, &line});
    return line;
  }

  Evaluation& evaluation_;
  const Series *rises_ = nullptr, *starts_ = nullptr;
  std::vector<Entry> entries_;
  std::unique_ptr<RuleLines> days_;
};

// A bar; `back` counts bars before it.
struct Cursor {
  RuleLines& lines;
  int i;

  const Bars& bars() const { return lines.evaluation().bars(); }
  Cursor before(int back = 1) const { return {lines, i - back}; }
  std::optional<Cursor> its_day() const;  // the day bar of the same date

  Num of(const Series& line, int back = 0) const { return At(line, i - back); }
  Num open(int back = 0) const { return of(bars().open, back); }
  Num high(int back = 0) const { return of(bars().high, back); }
  Num low(int back = 0) const { return of(bars().low, back); }
  Num close(int back = 0) const { return of(bars().close, back); }
  Num rise(int back = 0) const { return of(lines.OwnRises(), back); }
  Num start(int back = 0) const { return of(lines.OwnStarts(), back); }  // from which it rose
  Num volume(int back = 0) const { return of(bars().volume, back); }
  // Of a minute bar these two are the day's.
  Num change(int back = 0) const { return of(bars().change, back); }
  Num reference(int back = 0) const { return of(bars().reference, back) >= 0.001 ? of(bars().reference, back) : Num(); }
  bool white(int back = 0) const { return close(back) > open(back); }
  bool black(int back = 0) const { return close(back) < open(back); }

  Num line(int code, std::initializer_list<int> periods = {}, int back = 0) const {
    return of(lines.Get(code, periods), back);
  }
  Num ma(int n, int back = 0) const { return line(kCloseAverage, {n}, back); }
  Num vma(int n, int back = 0) const { return line(kVolumeAverage, {n}, back); }
  Num rsi(int n, int back = 0) const { return line(kSmoothedRsi, {n}, back); }
  // In hundredths: a close in the very middle of its range makes 50 only as nearly as singles hold the three prices.
  Num williams(int n, int back = 0) const { return std::round(line(kWilliamsR, {n}, back).v * 100) / 100; }

  // Above the highs, below the lows of so many bars before this one.
  bool above_highs(Num x, int count) const {
    return All(1, count, [&](int k) { return x > high(k); });
  }
  bool below_lows(Num x, int count) const {
    return All(1, count, [&](int k) { return x < low(k); });
  }
};

using Rule = bool(Cursor, const Par&);

// 1 or 0 for each bar of the call's window.
Series RunRule(const Call& call, Rule* rule, const Par& par);

// The count - 1 bars before the cursor lie within so many percent above and below a price.
bool IsWithinBand(Cursor at, Num up, Num down, int count, Num price);

// Each family of conditions, named for its first member, serves several condition numbers.
Rule Family1003, Family1011, Family1019, Family1036, Family1057, Family1067, Family1085, Family1091, Family1093,
    Family1094, Family1098, Family1100, Family1108, Family1124, Family1146, Family1154, Family1157, Family1168,
    Family1169, Family1171, Family1174, Family1175, Family1178, Family1179, Family1180, Family1231, Family1259,
    Family2052;
Rule CalcNumberedSignal;

}  // namespace secu_calc
