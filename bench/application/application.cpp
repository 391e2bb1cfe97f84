// The start, look-ups and formula values on the large sample market: 2,000 stocks with 2,500 days each.
#include <benchmark/benchmark.h>

#include "application/TolStkGrpMgr.h"
#include "records/layouts/result_records.h"
#include "support/SampleMarket.h"

namespace {

SampleMarket& Large() {
  static SampleMarket market(SampleMarket::kEmptyFolder);
  if (Files::List(market.folder.Path()).empty()) {
    const sample::Market model(sample::kLarge);
    sample::WriteFolder(model, market.folder.Path());
    sample::BeginDay(model, market.folder.Path());
  }
  return market;
}

// The folder is written once, but there can be only one application object, and other benchmarks bring their own.
void OnTheLargeMarket(benchmark::internal::Benchmark* benchmark) {
  benchmark->Setup([](const benchmark::State&) { Large().Start(); });
  benchmark->Teardown([](const benchmark::State&) { Large().Stop(); });
}

void Start(benchmark::State& state) {
  SampleMarket& market = Large();
  for (auto _ : state) {
    state.PauseTiming();
    market.Stop();
    state.ResumeTiming();
    market.Start();
  }
}
BENCHMARK(Start)->Apply(OnTheLargeMarket)->Unit(benchmark::kMillisecond)->Iterations(5);

void PickerLines(benchmark::State& state) {
  for (auto _ : state) {
    KOVA().ReloadStkTable();
    benchmark::DoNotOptimize(KOVA().KindLines());
  }
}
BENCHMARK(PickerLines)->Apply(OnTheLargeMarket)->Unit(benchmark::kMillisecond);

void NameAndInfoOfACode(benchmark::State& state) {
  const TArrayOfString codes = KOVA().Groups().GetAllStockCodes();
  std::size_t i = 0;
  for (auto _ : state) {
    const std::string& code = codes[i++ % codes.size()];
    benchmark::DoNotOptimize(KOVA().Groups().GetStkName(code));
    benchmark::DoNotOptimize(KOVA().GetSecuInfo(code));
  }
}
BENCHMARK(NameAndInfoOfACode)->Apply(OnTheLargeMarket);

// What a live chart does for each of its lines at every refresh.
void BufferedLineOf2500Bars(benchmark::State& state) {
  TrCalcParam request;
  request.SecuID = sample::kBlueChip;
  const TArrayOfSingle bars = KOVA().GetSeriesRange(0, 0, request.SecuID).dates;
  for (auto _ : state) benchmark::DoNotOptimize(KOVA().CalcFormula(request, bars, "[258,0,X,20,-1,-1,-1]"));
}
BENCHMARK(BufferedLineOf2500Bars)->Apply(OnTheLargeMarket)->Unit(benchmark::kMicrosecond);

// A column of display fields over the market.
void OneValueOfEveryStock(benchmark::State& state) {
  const TArrayOfString codes = KOVA().Groups().GetAllStockCodes();
  const PackedDateTime last_day = PackedDateTime{KOVA().LastDataDate()} << 16;
  for (auto _ : state) {
    for (const std::string& code : codes)
      benchmark::DoNotOptimize(KOVA().GetValueAt({.id = code, .bar = last_day, .formula = "[258,-1,X,20]"}));
  }
}
BENCHMARK(OneValueOfEveryStock)->Apply(OnTheLargeMarket)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
