// What every test, every ./run and every benchmark of the whole market waits for.
#include <benchmark/benchmark.h>

#include "sample/folder/folder.h"
#include "sample/hosts/DataHost.h"
#include "support/TestFolder.h"

namespace {

void MakeAndWriteFolder(benchmark::State& state, const sample::Recipe& recipe) {
  const TestFolder folder;
  for (auto _ : state) sample::WriteFolder(sample::Market(recipe), folder.Path());
}
BENCHMARK_CAPTURE(MakeAndWriteFolder, small, sample::kSmall)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakeAndWriteFolder, everyday, sample::kEveryday)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(MakeAndWriteFolder, large, sample::kLarge)->Iterations(1)->Unit(benchmark::kMillisecond);

void PlayWholeDay(benchmark::State& state, const sample::Recipe& recipe) {
  const sample::Market market(recipe);
  for (auto _ : state) {
    const sample::TradingDay day(market);
    state.SetBytesProcessed(std::ssize(sample::DataHost(day).DayUntil(sample::kFuturesClosing)));
  }
}
BENCHMARK_CAPTURE(PlayWholeDay, small, sample::kSmall)->Iterations(1)->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(PlayWholeDay, large, sample::kLarge)->Iterations(1)->Unit(benchmark::kMillisecond);

}  // namespace
