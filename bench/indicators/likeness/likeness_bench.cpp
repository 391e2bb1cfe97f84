// A likeness search: every stretch of a security's bars becomes a grid and is compared with the sample.
#include <benchmark/benchmark.h>

#include <random>

#include "indicators/formulas/TGxSOC.h"
#include "indicators/likeness/TGxLIKE.h"

static void LikenessOfCandles(benchmark::State& state) {
  const auto days = static_cast<std::size_t>(state.range(0));
  constexpr std::size_t kBars = 1000;
  std::mt19937 random(1);
  TArrayOfSingle bars(4 * (kBars + days));
  for (float& price : bars) price = 50 + static_cast<float>(random() % 1000) / 100;
  TrKalcPar request;
  request.iFAT = TGxSOC::kLikeK;
  request.rLikePar =
      TGxLIKE::CalcLikeness(TGxLIKE::kCandles, std::span(bars).first(4 * days), "0,0,0", 50, static_cast<int>(days));
  TrLikePar window = request.rLikePar;
  for (auto _ : state)
    for (std::size_t i = 0; i < kBars; ++i) {
      TGxLIKE::CalcLikeness(TGxLIKE::kCandles, std::span(bars).subspan(4 * i, 4 * days), window);
      benchmark::DoNotOptimize(TGxSOC::LikenessScore(request, window.abGrid, 4));
    }
  state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(kBars));
}
BENCHMARK(LikenessOfCandles)->Arg(5)->Arg(20)->Arg(60);
