#pragma once
// The figure that the benchmarks of series report.
#include <benchmark/benchmark.h>

inline void CountBars(benchmark::State& state, std::size_t bars) {
  state.counters["per_bar"] = benchmark::Counter(
      static_cast<double>(bars), benchmark::Counter::kIsIterationInvariantRate | benchmark::Counter::kInvert);
}
