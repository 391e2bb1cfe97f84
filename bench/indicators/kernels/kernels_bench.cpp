// Nanoseconds per bar of each indicator, with periods of 13, 26 and 9 bars.
#include <benchmark/benchmark.h>

#include <random>

#include "indicators/kernels/kernels.h"
#include "indicators/per_bar.h"

namespace {

void RunKernel(benchmark::State& state, int code, int series) {
  const auto bars = static_cast<std::size_t>(state.range(0));
  std::mt19937 random(1);
  std::uniform_real_distribution<float> step(-1, 1);
  TArraysOfSingle in(series, TArrayOfSingle(bars));
  for (auto& x : in)
    for (std::size_t i = 0; i < bars; ++i) x[i] = std::max(10.0f, (i > 0 ? x[i - 1] : 100) + step(random));
  const float periods[] = {13, 26, 9};
  for (auto _ : state) benchmark::DoNotOptimize(TGxIDXCALC::RunKernel({code, in, periods}));
  CountBars(state, bars);
}

const bool registered = [] {
  for (const auto& row : TGxIDXCALC::KernelRows()) {
    if (row.series == 0) continue;  // dates and conditions: their cost depends on them
    char name[16];
    std::snprintf(name, sizeof name, "kernel/%X", row.first);
    benchmark::RegisterBenchmark(name, RunKernel, row.first, row.series)->Arg(5000)->Arg(500000);
  }
  return true;
}();

}  // namespace
