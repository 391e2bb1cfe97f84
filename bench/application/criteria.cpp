// What the user of criteria waits for: a back-test, and a warning after the trade that fulfils it.
#include <benchmark/benchmark.h>

#include <thread>

#include "application/trials/return_trial.h"
#include "application/warnings/TolWarnStk.h"
#include "sample/market/TradingDay.h"
#include "screening/ToCriGrpMgr.h"
#include "support/SampleMarket.h"
#include "support/Tokens.h"

namespace {

void Install(SampleMarket& market, const sample::Market& model) {
  sample::WriteFolder(model, market.folder.Path());
  sample::BeginDay(model, market.folder.Path());
  market.Start();
}

// Eight series that are in no value buffer yet, the walk and the figures.
void BackTestOver2500Bars(benchmark::State& state) {
  SampleMarket market(SampleMarket::kEmptyFolder);
  Install(market, sample::Market({.days = 2500}));
  const TArrayOfSingle bars = KOVA().GetSeriesRange(0, 0, sample::kBlueChip).dates;
  for (auto _ : state) {
    state.PauseTiming();
    KOVA().DeleteValueBuffers();
    state.ResumeTiming();
    const TArraysOfSingle s = KOVA().CalcFormulas(
        {Tokens("921648(524(#9;#3;#3);525(#9;#3;#3)) && 4 > 258(#60)"), Tokens("921649(258(#5);258(#20))"), Tokens("4"),
         Tokens("4"), Tokens("1"), Tokens("2"), Tokens("3"), Tokens("4")},
        bars, 0, sample::kBlueChip);
    const auto trades = WalkTrades({s.at(0), s[1], s[2], s[3], s[4], s[5], s[6], s[7]}, {.stop_loss = 0.05});
    benchmark::DoNotOptimize(FiguresOf(trades, true));
    state.counters["trades"] = static_cast<double>(trades.size());
  }
}
BENCHMARK(BackTestOver2500Bars)->Unit(benchmark::kMillisecond);

// One iteration is a second of an ordinary morning of 2,000 stocks under that many warnings. The counter is the
// decoding alone; the time ends when the last warning has told of a change.
void SecondOfTradesWithWarnings(benchmark::State& state) {
  static const sample::Market model({2000, 300, 5, 5, 1, 1, 1'000'000});
  static const sample::TradingDay day(model);
  const sample::DataHost host(day);
  SampleMarket market(SampleMarket::kEmptyFolder);
  Install(market, model);
  int second = sample::At(10, 0);
  Clock::Set(host.Moment(second));
  market.Push(host.Greeting(second));

  ToCriGrp& group = KOVA().Criteria().NewCriGrp();
  const char* const kFormulas[] = {"4 > 258(#20)", "983046(#20)", "513(#5) > #80", "921664(#5)",
                                   "921648(524(#9;#3;#3);525(#9;#3;#3))"};
  std::vector<WarnLine> lines;
  for (int i = 0; i < state.range(); ++i) {
    ToCri& cri = *group.NewCri(ToCri::kCondition);
    cri.Formula = Tokens(i + 1 < state.range() ? kFormulas[i % 5] : "917529(6;#2) > #0");  // odd volumes: it flickers
    lines.emplace_back(group.Id(), cri.Id).SetActive(true);
  }
  TolWarnStk warnings;
  warnings.SetLines(lines);
  warnings.SetWarnOn(true);
  warnings.Cycle();
  const std::string last = Format(",%8.8d", warnings.Items().back().Number);
  const auto of_last = [&](const std::string& event) { return event.find(last) != event.npos; };

  std::vector<double> decoding;
  for (auto _ : state) {
    state.PauseTiming();
    std::this_thread::sleep_for(std::chrono::milliseconds(100));  // the rest of the second before
    market.Events("");
    const Bytes packets = host.Between(second, second + 1);
    Clock::Set(host.Moment(++second));
    state.ResumeTiming();
    const auto start = std::chrono::steady_clock::now();
    market.Push(packets);
    decoding.push_back(std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now() - start).count());
    for (int waited = 0; !lines.empty() && waited < 400; ++waited) {
      std::this_thread::sleep_for(std::chrono::milliseconds(5));
      if (std::ranges::any_of(market.Events(""), of_last)) break;
    }
  }
  warnings.UnregisterAll();
  std::ranges::sort(decoding);
  state.counters["median_decoding_ms"] = decoding[decoding.size() / 2];
}
BENCHMARK(SecondOfTradesWithWarnings)->Arg(0)->Arg(10)->Iterations(50)->Unit(benchmark::kMillisecond);

}  // namespace
