// The series operations that every chart and every scan of the market runs, per bar of a short and of a long series.
#include <benchmark/benchmark.h>

#include <cmath>
#include <map>
#include <random>
#include <vector>

#include "indicators/per_bar.h"
#include "indicators/series/TGxCALC.h"

namespace {

using TGxCALC::Series;

const Series& Prices(int bars) {
  static std::map<int, Series> made;
  Series& x = made[bars];
  std::mt19937 random(1);
  for (double price = 50; std::ssize(x) < bars; x.push_back(static_cast<float>(std::round(price * 100) / 100)))
    price = std::max(5.0, price * (1 + 0.0001 * (static_cast<int>(random() % 401) - 200)));
  return x;
}

// A large block given back once: from then on the allocator keeps the memory of long series from one run to the next,
// and the system's page faults are not counted as ours.
const auto kWarm = std::vector<char>(24 << 20).size();

template <class F>
void Run(benchmark::State& state, F operation) {
  const Series& x = Prices(static_cast<int>(state.range(0)));
  for (auto _ : state) benchmark::DoNotOptimize(operation(x));
  CountBars(state, x.size());
}

#define SERIES_BENCHMARK(name, expression)                           \
  void name(benchmark::State& state) {                               \
    Run(state, [](const Series& x) { return TGxCALC::expression; }); \
  }                                                                  \
  BENCHMARK(name)->Arg(5000)->Arg(500000)

SERIES_BENCHMARK(MovingAverage20, MovingAverage(x, 20));
SERIES_BENCHMARK(MovingAverage240, MovingAverage(x, 240));
SERIES_BENCHMARK(ExpAverage12, ExpAverage(x, 12));
SERIES_BENCHMARK(Highest20, Highest(x, 20));
SERIES_BENCHMARK(Highest240, Highest(x, 240));
SERIES_BENCHMARK(RSI14, SumRSI(TGxCALC::FirstDifference(x), 14));
SERIES_BENCHMARK(WilderRSI14, WilderRSI(TGxCALC::FirstDifference(x), 14, false));
SERIES_BENCHMARK(StochasticK9, StochasticK(x, x, 9, x));
SERIES_BENCHMARK(AverageAndDeviation20, StdDevAgainst(x, TGxCALC::MovingAveragePartial(x, 20), 20));
SERIES_BENCHMARK(AverageAndDeviation240, StdDevAgainst(x, TGxCALC::MovingAveragePartial(x, 240), 240));

}  // namespace
