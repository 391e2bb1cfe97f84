// The functions that try something out on the history: what signals would have earned, and likeness to a sample.
#include <algorithm>

#include "indicators/kernels/TGxIDXCALC.h"
#include "security_calc/formulas/terms.h"
#include "security_calc/lines/likeness.h"

namespace secu_calc {
namespace {

using T = const Term&;

// The first parameter: each result looks back over so many bars, or all of them count on from a date.
struct Trial {
  bool since_date;
  int look_back;  // bars of the run of one result
  BarSpan bars;   // that are read
  int lead;       // of those before the first result
};

std::optional<Trial> TrialOf(T term) {
  constexpr int kLeastDate = 900000, kLongestRun = 1000;
  const auto start = term.Number(0);
  if (!start) return {};
  const int count = std::max(RoundToInteger(*start), 1), last = term.window.last;
  if (count >= kLeastDate) return Trial{true, 0, {std::max(BarOfDateNumber(term.bars(), count, last), 0), last}, 0};
  const int run = std::min(count, kLongestRun);
  return Trial{false, run, {term.window.first - run, last}, run};
}

// Before the date on which a trial begins nothing has happened.
Series OnWindow(T term, const Series& results) {
  if (results.empty()) return {};
  const int first = term.window.last + 1 - static_cast<int>(results.size());
  return PerBar(term.window, [&](int i) { return i >= first ? results[i - first] : 0; });
}

// Start, line or mode, entry, exit (left out when the count is odd), the prices for buying and selling, and in percent:
// stop-loss, take-profit, the costs of buying and of selling.
Series DecisionReturn(T term) {
  const auto trial = TrialOf(term);
  const auto mode = term.Number(1);
  if (!trial || !mode) return {};
  const bool with_exit = term.count() % 2 == 0;
  const int prices = with_exit ? 4 : 3;
  Series par = {Tidy(*mode)};
  for (int i = prices + 2; i < prices + 6; ++i) {
    const auto percent = i < term.count() ? term.Number(i) : 0.0;
    if (!percent) return {};
    par.push_back(Tidy(std::nearbyint(*percent * 10000)));
  }
  const Bars& bars = term.bars();
  const Series entry = term.Arg(2, trial->bars);
  TArraysOfSingle in = {entry,
                        with_exit ? term.Arg(3, trial->bars) : entry,
                        term.Arg(prices, trial->bars),
                        term.Arg(prices + 1, trial->bars),
                        Slice(bars.high, trial->bars),
                        Slice(bars.low, trial->bars),
                        Slice(bars.close, trial->bars)};
  // The kernel passes over a bar without a signal: one that is not known must not keep it from closing at a loss.
  if (term.keeps_gaps()) std::ranges::replace_if(in[0], std::not_fn(HasValue), 0.0f);
  for (std::size_t i = 0; with_exit && i < std::min(in[0].size(), in[1].size()); ++i)
    if (HasValue(in[1][i]) && in[1][i] != 0) in[0][i] = -1;
  const TGxIDXCALC::BatchCall call{.key = {}, .in = in, .par = par, .use_cache = false};
  return OnWindow(
      term, TGxIDXCALC::DO_KALC_D2_FAIDX_E0061(term.code(), call, trial->look_back, trial->lead, trial->since_date));
}

// Start, how often (0) or what return (1), the condition, the bars held.
Series ConditionReturn(T term) {
  const auto trial = TrialOf(term);
  const auto mode = term.Number(1), held = term.Number(3);
  if (!trial || !mode || !held) return {};
  const Series in[] = {term.Arg(2, trial->bars), Slice(term.bars().close, trial->bars)};
  const float par[] = {Tidy(*mode), static_cast<float>(std::clamp(RoundToInteger(*held), 1, term.bars().size())),
                       static_cast<float>(trial->lead), trial->since_date ? 1.0f : 0.0f};
  return OnWindow(term, TGxIDXCALC::RunKernel({term.code(), in, par}));
}

Series Likeness(T term) {
  const auto& sample = term.node.sample;
  if (!sample || !sample->rLikePar.HasGrid()) return {};
  TArraysOfSingle lines;
  for (int i = 0; i < term.count(); ++i)
    lines.push_back(term.Arg(i, {term.window.first - sample->rLikePar.iDayCount + 1, term.window.last}));
  return CalcLikenessScan(*sample, std::move(lines));
}

Series LikenessHits(T term) {
  const auto number = term.Number(0);
  if (!number) return {};
  const int n = std::clamp(RoundToInteger(*number), 0, term.window.last + 1),
            first = std::max(term.window.first - n, 0);
  const Series scores = term.Arg(1, {first, term.window.last});
  if (scores.empty()) return {};
  const double threshold = IsLikenessCode(term.node.args[1].code) ? term.node.args[1].number : 0;
  std::vector<int> hits = {0};  // before each score
  for (const float score : scores) hits.push_back(hits.back() + (score >= threshold));
  return PerBar(term.window, [&](int i) { return hits[i - first + 1] - hits[std::max(i - first + 1 - n, 0)]; });
}

constexpr Function kFunctions[] = {
    {0xE0061, 0xE0061, DecisionReturn, 5, Function::kNumbers},
    {0xE0069, 0xE006D, DecisionReturn, 5, Function::kNumbers},
    {0xE006F, 0xE0076, DecisionReturn, 5, Function::kNumbers},
    {0xE0065, 0xE0065, ConditionReturn, 4, Function::kNumbers},
    {TGxSOC::kLikeK, TGxSOC::kLikeBar, Likeness, 1, Function::kNumbers},
    {TGxSOC::kLikeKValues, TGxSOC::kLikeLineValues, Likeness, 1, Function::kNumbers},
    {TGxSOC::kLikeBarValues, TGxSOC::kLikeBarValues, Likeness, 1, Function::kNumbers},
    {0xE0063, 0xE0063, LikenessHits, 2, Function::kCountFirst},
};

}  // namespace

std::span<const Function> ReturnFunctions() { return kFunctions; }

}  // namespace secu_calc
