#pragma once
// The back-test: a buy and a sell rule walked over bars, from the oldest on. A trade is filled on the bar of its
// signal, at the price that the user's formula gives there; no step looks at a later bar.
#include <array>
#include <string>
#include <vector>

#include "foundation/Series.h"

struct TrialSeries {         // newest first
  TArrayOfSingle buy, sell;  // the conditions
  TArrayOfSingle buy_price, sell_price, open, high, low, close;
};

struct TrialRules {
  enum Mode { kBoth, kLongOnly, kShortOnly } mode = kBoth;
  bool compound = false;
  double stop_loss = 0, take_profit = 0, buy_cost = 0, sell_cost = 0;  // fractions; a stop of 0 is none
};

struct Trade {
  enum End { kSignal, kTakeProfit, kStopLoss, kStillOpen };
  bool is_long;
  int entry_bar, exit_bar;         // from the newest; the newest for one that is still open,
  double entry_price, exit_price;  // with the last close
  End end;
  double gain;  // a fraction, after costs
};
std::vector<Trade> WalkTrades(const TrialSeries& series, const TrialRules& rules);

// The figures of a run as the user reads them; one that means nothing for these trades is empty.
inline constexpr std::array kFigureCaptions = {"買賣次數",       "獲利次數",       "虧損次數",       "獲利次數比率",
                                               "平均獲利率",     "平均虧損率",     "總獲利率",       "最大單次獲利率",
                                               "最大單次虧損率", "最大連續獲利次", "最大連續獲利率", "最大連續虧損次",
                                               "最大連續虧損率"};
using TrialFigures = std::array<std::string, kFigureCaptions.size()>;
TrialFigures FiguresOf(const std::vector<Trade>& trades, bool compound);
