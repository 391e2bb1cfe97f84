// What the user of criteria waits for: a back-test, and a warning after the trade that fulfils it.
#include <benchmark/benchmark.h>

#include <cmath>
#include <thread>

#include "application/trials/return_trial.h"
#include "application/warnings/TolWarnStk.h"
#include "sample/market/TradingDay.h"
#include "screening/ToCriGrpMgr.h"
#include "support/SampleMarket.h"
#include "support/ThreadTime.h"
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

// An ordinary morning of 2,000 stocks, and ten warnings on all of them that are not switched on yet.
struct Morning {
  Morning() {
    Install(market, model);
    Clock::Set(host.Moment(second));
    market.Push(host.Greeting(second));
    ToCriGrp& group = KOVA().Criteria().NewCriGrp();
    const char* const kFormulas[] = {"4 > 258(#20)", "983046(#20)", "513(#5) > #80", "921664(#5)",
                                     "921648(524(#9;#3;#3);525(#9;#3;#3))"};
    std::vector<WarnLine> lines;
    for (int i = 0; i < 10; ++i) {
      ToCri& cri = *group.NewCri(ToCri::kCondition);
      cri.Formula = Tokens(i < 9 ? kFormulas[i % 5] : "917529(6;#2) > #0");  // odd volumes: the last one flickers
      lines.emplace_back(group.Id(), cri.Id).SetActive(true);
    }
    warnings.emplace().SetLines(lines);
    warnings->SetWarnOn(true);
  }
  ~Morning() { warnings->UnregisterAll(); }

  Bytes NextSecond() {
    Clock::Set(host.Moment(++second));
    return host.Between(second - 1, second);
  }
  bool LastWarningHasTold() {
    const std::string last = Format(",%8.8d", warnings->Items().back().Number);
    return std::ranges::any_of(market.Events(""), [&](const auto& event) { return event.find(last) != event.npos; });
  }

  const sample::Market model{{2000, 300, 5, 5, 1, 1, 1'000'000}};
  const sample::TradingDay day{model};
  const sample::DataHost host{day};
  SampleMarket market{SampleMarket::kEmptyFolder};
  std::optional<TolWarnStk> warnings;
  int second = sample::At(10, 0);
};

void Sleep(int milliseconds) { std::this_thread::sleep_for(std::chrono::milliseconds(milliseconds)); }

// From a second's trades to the event of the last warning. The main window takes the events twice a second.
void TradeToWarning(benchmark::State& state) {
  Morning morning;
  morning.warnings->Cycle();
  for (auto _ : state) {
    state.PauseTiming();
    Sleep(100);  // the rest of the second before
    morning.market.Events("");
    const Bytes packets = morning.NextSecond();
    state.ResumeTiming();
    morning.market.Push(packets);
    for (int waited = 0; !morning.LastWarningHasTold(); ++waited, Sleep(5))
      if (waited == 400) return state.SkipWithError("no warning");
  }
}
BENCHMARK(TradeToWarning)->Iterations(50)->Unit(benchmark::kMillisecond);

double Median(std::vector<double> values) {
  std::ranges::sort(values);
  return values[values.size() / 2];
}

// Each iteration decodes a few seconds without the warnings and a few with them, first the ones and then the others in
// turn, so that whatever else the machine does meets both alike. The counters say how much longer the decoding thread
// computes for a byte with them: the median of the iterations and its 95 % bounds; and the same median by the wall
// clock, which also has the waits for locks.
void DecodingUnderTenWarnings(benchmark::State& state) {
  constexpr int kSeconds = 5, kRest = 25;  // in which the warnings' thread wakes up and does its work
  Morning morning;
  int told = 0;
  const auto time_of_a_byte = [&](bool warned) {
    warned ? morning.warnings->Cycle() : morning.warnings->UnregisterAll();
    std::vector<double> wall, cpu;
    for (int i = 0; i < kSeconds; ++i) {
      Sleep(kRest);
      told += morning.LastWarningHasTold();
      const Bytes packets = morning.NextSecond();
      const ThreadTime start = ThreadTime::Now();
      morning.market.Push(packets);
      const ThreadTime took = ThreadTime::Now() - start;
      wall.push_back(took.wall / static_cast<double>(packets.size()));
      cpu.push_back(took.cpu / static_cast<double>(packets.size()));
    }
    return ThreadTime{Median(wall), Median(cpu)};
  };
  std::vector<double> wall, cpu;
  for (bool first = false; auto _ : state) {
    ThreadTime times[2];  // without and with
    for (const bool warned : {first, !first}) times[warned] = time_of_a_byte(warned);
    first = !first;
    wall.push_back(100 * (times[1].wall / times[0].wall - 1));
    cpu.push_back(100 * (times[1].cpu / times[0].cpu - 1));
  }
  if (told < state.iterations()) return state.SkipWithError("the warnings did not keep up");
  std::ranges::sort(cpu);
  const auto margin = static_cast<std::size_t>(std::sqrt(cpu.size()));  // in ranks
  state.counters["slower_%"] = Median(cpu);
  state.counters["at_least"] = cpu[cpu.size() / 2 - margin];
  state.counters["at_most"] = cpu[cpu.size() / 2 + margin];
  state.counters["by_wall_%"] = Median(wall);
}
BENCHMARK(DecodingUnderTenWarnings)->Iterations(200)->Unit(benchmark::kMillisecond);

}  // namespace
