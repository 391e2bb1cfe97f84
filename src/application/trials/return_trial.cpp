#include "application/trials/return_trial.h"

#include <algorithm>
#include <cmath>
#include <optional>

#include "foundation/text/Text.h"

namespace {

float At(const TArrayOfSingle& series, int bar) {
  return bar < std::ssize(series) ? series[static_cast<std::size_t>(bar)] : kNoValue;
}
bool IsPrice(float value) { return HasValue(value) && value > 0; }

// 1: buy, -1: sell, 0: neither. The rule that closes the allowed positions goes first. One without a value does not
// hold, and one without a price cannot be filled.
int SignalAt(const TrialSeries& series, TrialRules::Mode mode, int bar) {
  const int side = mode == TrialRules::kShortOnly ? -1 : 1;
  const float opens = At(side > 0 ? series.buy : series.sell, bar),
              closes = At(side > 0 ? series.sell : series.buy, bar);
  const int signal = HasValue(closes) && closes != 0 ? -side : HasValue(opens) ? side * ((opens > 0) - (opens < 0)) : 0;
  return IsPrice(At(signal > 0 ? series.buy_price : series.sell_price, bar)) ? signal : 0;
}

struct Exit {
  Trade::End end;
  double price;
};

// A bar that opens beyond a level is left at its open. Levels are singles, like the prices that may just touch them.
std::optional<Exit> StopAt(const TrialSeries& series, const TrialRules& rules, const Trade& held, int bar) {
  const double up = held.is_long ? rules.take_profit : rules.stop_loss;
  const double down = held.is_long ? rules.stop_loss : rules.take_profit;
  const auto upper = static_cast<float>(held.entry_price * (1 + up));
  const auto lower = static_cast<float>(held.entry_price * (1 - down));
  const float open = At(series.open, bar), high = At(series.high, bar), low = At(series.low, bar);
  if (up > 0 && IsPrice(high) && high > upper)
    return Exit{held.is_long ? Trade::kTakeProfit : Trade::kStopLoss, IsPrice(open) ? std::max(upper, open) : upper};
  if (down > 0 && IsPrice(low) && low < lower)
    return Exit{held.is_long ? Trade::kStopLoss : Trade::kTakeProfit, IsPrice(open) ? std::min(lower, open) : lower};
  return {};
}

struct Side {  // the wins, or the losses
  int count = 0, longest = 0;
  double sum = 0, largest = 0, streak = 0;  // without their sign
};

}  // namespace

std::vector<Trade> WalkTrades(const TrialSeries& series, const TrialRules& rules) {
  const double kept = (1 - rules.sell_cost) / (1 + rules.buy_cost);  // of what is bought and sold at one price
  std::vector<Trade> trades;
  const auto holding = [&] { return !trades.empty() && trades.back().end == Trade::kStillOpen; };
  const auto value_at = [&](Exit exit, int bar) {
    Trade& trade = trades.back();
    const double ratio = exit.price / trade.entry_price;
    trade.end = exit.end;
    trade.exit_bar = exit.end == Trade::kStillOpen ? 0 : bar;
    trade.exit_price = exit.price;
    trade.gain = trade.is_long ? kept * ratio - 1 : 1 - ratio / kept;
  };

  for (int bar = static_cast<int>(series.close.size()) - 1; bar >= 0; --bar) {
    if (!IsPrice(At(series.close, bar))) continue;
    const int signal = SignalAt(series, rules.mode, bar);
    const double price = At(signal > 0 ? series.buy_price : series.sell_price, bar);

    bool may_open = !holding();
    if (holding() && signal == (trades.back().is_long ? -1 : 1)) {
      value_at({Trade::kSignal, price}, bar);
      may_open = true;
    } else if (const auto stop = holding() ? StopAt(series, rules, trades.back(), bar) : std::nullopt) {
      value_at(*stop, bar);
    }
    if (may_open && signal != 0 && rules.mode != (signal > 0 ? TrialRules::kShortOnly : TrialRules::kLongOnly))
      trades.push_back({signal > 0, bar, 0, price, price, Trade::kStillOpen, 0});
    if (holding()) value_at({Trade::kStillOpen, At(series.close, bar)}, bar);
  }
  return trades;
}

TrialFigures FiguresOf(const std::vector<Trade>& trades, bool compound) {
  const auto add = [compound](double equity, double gain) { return compound ? equity * (1 + gain) : equity + gain; };
  Side wins, losses;
  const Side* running = nullptr;
  double equity = 1, streak = 1;
  int length = 0;
  for (const Trade& trade : trades) {
    if (trade.gain == 0) continue;
    Side& side = trade.gain > 0 ? wins : losses;
    if (running != &side) running = &side, streak = 1, length = 0;
    equity = add(equity, trade.gain);
    streak = add(streak, trade.gain);
    ++side.count;
    side.sum += std::abs(trade.gain);
    side.largest = std::max(side.largest, std::abs(trade.gain));
    side.longest = std::max(side.longest, ++length);
    side.streak = std::max(side.streak, std::abs(streak - 1));
  }
  const auto count = static_cast<int>(trades.size());
  const auto percent = [](int of, double fraction) { return of > 0 ? Format("%f%%", fraction * 100) : ""; };
  const auto mean = [&](int of, double sum) { return percent(of, sum / std::max(of, 1)); };
  const auto longest = [](const Side& side) { return side.count > 0 ? std::to_string(side.longest) : ""; };
  return {std::to_string(count),
          std::to_string(wins.count),
          std::to_string(losses.count),
          mean(count, wins.count),
          mean(wins.count, wins.sum),
          mean(losses.count, losses.sum),
          percent(count, equity - 1),
          percent(wins.count, wins.largest),
          percent(losses.count, losses.largest),
          longest(wins),
          percent(wins.count, wins.streak),
          longest(losses),
          percent(losses.count, losses.streak)};
}
