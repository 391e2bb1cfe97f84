// Nanoseconds per bar of the indicators that compute all their lines at once, with their usual periods: computed and
// kept for the next request, computed only, and found.
#include <benchmark/benchmark.h>

#include <random>

#include "indicators/kernels/TGxIDXCALC.h"
#include "indicators/per_bar.h"

namespace {

using Indicator = bool(const TGxIDXCALC::BatchCall&, TArraysOfSingle&, TArrayOfSingle&);
enum Use { kKept, kComputed, kFound };

void Run(benchmark::State& state, Indicator* indicator, int series, std::vector<float> par, Use use) {
  const auto bars = static_cast<std::size_t>(state.range(0));
  std::mt19937 random(1);
  std::uniform_real_distribution<float> step(-1, 1), range(0, 1);
  TArraysOfSingle in(3, TArrayOfSingle(bars));
  for (std::size_t i = 0; i < bars; ++i) {
    in[2][i] = std::max(10.0f, (i > 0 ? in[2][i - 1] : 100) + step(random));
    in[0][i] = in[2][i] + range(random);
    in[1][i] = in[2][i] - range(random);
  }
  TGxIDXCALC::BatchCall call{{"2330", 0, 1, static_cast<int>(bars) - 1}, std::span(in).last(series), par};
  call.use_cache = use != kComputed;
  TArraysOfSingle lines;
  TArrayOfSingle extra;
  static PackedDateTime new_bar = 1;
  for (auto _ : state) {
    if (use == kKept) call.key.end = ++new_bar;
    benchmark::DoNotOptimize(indicator(call, lines, extra));
  }
  CountBars(state, bars);
}

const bool registered = [] {
  const struct {
    const char* name;
    Indicator* indicator;
    int series;
    std::vector<float> par;
  } indicators[] = {
      {"MACD", TGxIDXCALC::CalcMACD, 3, {9, 12, 26}},
      {"KD", TGxIDXCALC::DO_CALC_D2_BATCH_faIDX0006ABCD, 3, {9, 3, 3}},
      {"DMI", TGxIDXCALC::CalcDMI, 3, {14}},
      {"Channel", TGxIDXCALC::DO_CALC_D2_BATCH_faIDX0034ABC, 1, {20, 2}},
      {"WeightedChannel", TGxIDXCALC::CalcIDX0509, 3, {20, 2}},
  };
  for (const auto& i : indicators)
    for (const auto& [name, use] : {std::pair{"", kKept}, {"/computed", kComputed}, {"/found", kFound}})
      benchmark::RegisterBenchmark((std::string(i.name) + name).c_str(), Run, i.indicator, i.series, i.par, use)
          ->Arg(50)
          ->Arg(5000)
          ->Arg(500000);
  return true;
}();

}  // namespace
