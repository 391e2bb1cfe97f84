// The decision return: a signal traded on the bars of a security, and what came of it.
#include <algorithm>
#include <array>
#include <cmath>
#include <limits>

#include "foundation/Guard.h"
#include "indicators/kernels/batch_cache.h"
#include "indicators/kernels/kernels.h"
#include "indicators/series/TGxCALC.h"
#include "indicators/series/series_loops.h"

namespace TGxIDXCALC {

using namespace TGxCALC;

namespace {

constexpr int kFirstLine = 0xE0061;
// The code that each statistic is kept under; from the ninth on it is also the code that asks for it.
constexpr std::array kLines = {16 * kFirstLine + 0,
                               16 * kFirstLine + 1,
                               16 * kFirstLine + 2,
                               16 * kFirstLine + 3,
                               16 * kFirstLine + 4,
                               16 * kFirstLine + 5,
                               16 * kFirstLine + 6,
                               16 * kFirstLine + 7,
                               0xE006A,
                               0xE006F,
                               0xE0071,
                               0xE0072,
                               0xE0073,
                               0xE0070,
                               0xE0074,
                               0xE0075,
                               0xE0076};

int LineOf(int code, int mode) {  // -1: none
  switch (code) {
    case kFirstLine:
      return mode >= 0 && mode < 8 ? mode : -1;
    case 0xE0069:
      return 0;
    case 0xE006B:
      return 6;
    case 0xE006C:
      return 7;
    case 0xE006D:
      return 4;
  }
  const auto line = std::find(kLines.begin() + 8, kLines.end(), code);
  return line == kLines.end() ? -1 : static_cast<int>(line - kLines.begin());
}

struct Rules {
  int only = 0;  // 1 long, -1 short, 0 both
  bool compound = false;
  double stop = 0, take = 0;  // ratios of the entry price, above 0 when used
  double kept = 1;            // of the price after the costs of buying and selling

  double add(double total, double gain) const { return compound ? total * (1 + gain) : total + gain; }
};

struct Bars {
  const Series &signal, &buy, &sell, &high, &low, &close;
};

struct Outcomes {  // of the trades won, or of those lost
  int trades = 0, longest_run = 0;
  double sum = 0, largest = 0;
  double furthest_run = 1;  // the total of the best run, or of the worst
};

class Trader {
 public:
  Trader(const Bars& bars, const Rules& rules) : bars_(bars), rules_(rules) {}

  // False: a bar without prices, nothing happens.
  bool trade(int i) {
    const float signal = bars_.signal[i], buy = bars_.buy[i], sell = bars_.sell[i];
    if (!haveValues({signal, buy, sell}) || buy == 0 || sell == 0) return false;
    const int wanted = signal > 0 ? 1 : signal < 0 ? -1 : 0;
    const double price = wanted > 0 ? buy : sell;
    if (position_ == 0) enter(wanted, price, i);
    if (position_ != 0) {
      const bool turned = wanted == -position_;
      const bool above = HasValue(bars_.high[i]) && bars_.high[i] > upper_;
      const bool below = HasValue(bars_.low[i]) && bars_.low[i] < lower_;
      if (turned || above || below) {
        const double exit = (turned ? price : above ? upper_ : lower_) / entry_price_;
        record(position_ > 0 ? exit * rules_.kept - 1 : 1 - exit / rules_.kept);
        best_gain_ = 0;
        position_ = 0;
        if (turned) enter(wanted, price, i);
      }
    }
    const float best = position_ > 0 ? bars_.high[i] : bars_.low[i];
    if (position_ != 0 && HasValue(best)) best_gain_ = std::max(best_gain_, gainAt(best));
    return true;
  }

  // The statistics after bar i. The last bar of a run counts an open position as a trade, but not in the total.
  void report(int i, bool last, TArraysOfSingle& lines, int place) {
    const auto put = [&](int line, double value) { lines[line][place] = static_cast<float>(value); };
    const double total = (total_ - 1) * 100;
    const bool priced = HasValue(bars_.close[i]);
    const double open = position_ != 0 && priced ? gainAt(bars_.close[i]) : 0;
    if (last && position_ != 0 && priced) record(open);
    put(0, open * 100 + total);
    put(1, total);
    put(2, open);
    put(3, best_gain_ * 100);
    put(4, won_.trades + lost_.trades > 0 ? won_.trades * 100.0 / (won_.trades + lost_.trades) : 0);
    put(5, position_ * (i - entered_ + 1));
    put(6, won_.trades);
    put(7, lost_.trades);
    put(8, won_.trades + lost_.trades + even_);
    for (const Outcomes* side : {&won_, &lost_}) {
      const int first = side == &won_ ? 9 : 13;
      put(first, side->trades > 0 ? side->sum / side->trades * 100 : 0);
      put(first + 1, side->largest * 100);
      put(first + 2, side->longest_run);
      put(first + 3, std::fabs(side->furthest_run - 1) * 100);
    }
  }

 private:
  double gainAt(double price) const { return position_ * (price / entry_price_ - 1); }

  void enter(int direction, double price, int i) {
    if (direction == 0 || direction == -rules_.only) return;
    constexpr double kNever = std::numeric_limits<double>::infinity();
    const double against = rules_.stop > 0 ? price * (1 - direction * rules_.stop) : -direction * kNever;
    const double with = rules_.take > 0 ? price * (1 + direction * rules_.take) : direction * kNever;
    position_ = direction;
    entry_price_ = price;
    entered_ = i;
    lower_ = direction > 0 ? against : with;
    upper_ = direction > 0 ? with : against;
  }

  void record(double gain) {
    total_ = rules_.add(total_, gain);
    if (gain == 0) {
      ++even_;
      return;
    }
    const bool won = gain > 0;
    Outcomes& side = won ? won_ : lost_;
    ++side.trades;
    side.sum += std::fabs(gain);
    side.largest = std::max(side.largest, std::fabs(gain));
    if (won ? run_ < 1 : run_ > 1) run_ = 1, run_length_ = 0;
    run_ = rules_.add(run_, gain);
    side.longest_run = std::max(side.longest_run, ++run_length_);
    side.furthest_run = won ? std::max(side.furthest_run, run_) : std::min(side.furthest_run, run_);
  }

  const Bars& bars_;
  const Rules& rules_;
  int position_ = 0;  // 1 long, -1 short
  int entered_ = 0;   // at that bar
  double entry_price_ = 0, upper_ = 0, lower_ = 0;
  double best_gain_ = 0;  // of the open position within a bar
  double total_ = 1;
  Outcomes won_, lost_;
  int even_ = 0;
  double run_ = 1;  // the trades won or lost in a row
  int run_length_ = 0;
};

Rules RulesOf(int code, int mode, std::span<const float> par) {
  const auto ratio = [&](std::size_t i) {
    return i < par.size() && std::isfinite(par[i]) ? static_cast<double>(par[i]) / 1e6 : 0;
  };
  const auto cost = [&](std::size_t i) { return std::fabs(ratio(i)) < 1 ? ratio(i) : 0; };
  Rules rules;
  if (code != kFirstLine) {
    rules.only = mode == 1 || mode == 4 ? 1 : mode == 2 || mode == 5 ? -1 : 0;
    rules.compound = mode >= 3 && mode <= 5;
  }
  rules.stop = ratio(1);
  rules.take = ratio(2);
  rules.kept = (1 - cost(4)) / (1 + cost(3));
  return rules;
}

}  // namespace

Series DO_KALC_D2_FAIDX_E0061(int code, const BatchCall& call, int window, int lead, bool continuous) {
  if (call.in.size() < 7 || !HasValue(FactorAt(call.par, 0)) || !SameLengthSeries(call.in.first(7))) return {};
  const int mode = PeriodAt(call.par, 0), line = LineOf(code, mode), length = static_cast<int>(call.in[0].size());
  if (line < 0 || lead < 0 || lead >= length || (window < 1 && !continuous)) return {};
  const Rules rules = RulesOf(code, mode, call.par);
  const Bars bars{call.in[0], call.in[2], call.in[3], call.in[4], call.in[5], call.in[6]};

  std::vector<int> parameters = {rules.only, rules.compound, continuous ? 0 : std::min(window, 1000)};
  for (std::size_t i = 1; i <= 4; ++i) parameters.push_back(i < call.par.size() ? std::bit_cast<int>(call.par[i]) : 0);
  BatchCall kept = call;
  kept.key.last_index = length - lead - 1;
  return Guard("DO_KALC_D2_FAIDX_E0061", Series(), [&] {
    TArraysOfSingle lines;
    TakeOrCompute(kept, kLines, parameters, lines, nullptr, [&] {
      for (Series& x : lines) std::fill(x.begin(), x.end(), 0.0f);
      if (continuous) {
        Trader trader(bars, rules);
        for (int i = lead; i < length; ++i)
          if (trader.trade(i)) trader.report(i, i == length - 1, lines, i - lead);
        return;
      }
      for (int end = lead; end < length; ++end) {
        Trader trader(bars, rules);
        int last = -1;
        for (int i = std::max(end - std::min(window, 1000) + 1, 0); i <= end; ++i)
          if (trader.trade(i)) last = i;
        if (last >= 0) trader.report(last, last == end, lines, end - lead);
      }
    });
    RequireNumbers(lines[line]);
    return lines[line];
  });
}

}  // namespace TGxIDXCALC
