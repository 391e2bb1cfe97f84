// A scan of the whole market, security by security, and what a trade costs one whose periods are all on screen.
#include "indicators/per_bar.h"
#include "security_calc/Evaluation.h"
#include "security_calc/Formula.h"
#include "security_calc/Market.h"

namespace {

constexpr int kSecurities = 2000, kBars = 2500, kDifferent = 50;

// Without a term: loading alone, which the others include.
void Scan(benchmark::State& state, const char* term) {
  MemoryMarket market;
  for (int i = 0; i < kDifferent; ++i) market.With(RandomWalk(kBars, i), std::to_string(i));
  const auto formula = Formula::Parse(term);
  for (auto _ : state) {
    for (int i = 0; i < kSecurities; ++i) {
      ToSecuRawData security(market, {std::to_string(i % kDifferent)});
      Evaluation evaluation(security, Period::kDay);
      const Formula::Options of_user{.missing = Formula::kAsUnknown};
      if (formula && formula->Run(evaluation, evaluation.bars().all(), of_user).values.size() != kBars)
        return state.SkipWithError("no answer");
    }
  }
  CountBars(state, kSecurities * kBars);
}
BENCHMARK_CAPTURE(Scan, loading, "")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Scan, close_and_volume,
                  "978959_[978956_[4][258_20]][978956_[6][978949_[978961_2][917539_[978961_1][259_5]]]]")
    ->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Scan, macd, "978956_[529][530]")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Scan, kd, "978956_[524][525]")->Unit(benchmark::kMillisecond);
BENCHMARK_CAPTURE(Scan, second_close_above_average, "131086")->Unit(benchmark::kMillisecond);

// 150 days of five-minute bars and 30 of one minute. Argument 1: every period is asked for after each trade.
void LiveUpdate(benchmark::State& state) {
  MemoryMarket market;
  const auto slots = [](int days, int count) {
    TarZdtStkData bars;
    for (int i = 0; i < days * count; ++i)
      bars.push_back({static_cast<TrTimeW>(i % count + 1), Weekday(kBars - days + i / count), 40, 40, 40, 40, 0, 1});
    return bars;
  };
  market.slots = {{3, slots(150, 54)}, {11, slots(30, 270)}};
  const TarZdtStkData today = slots(1, 270);
  const TarStkData days = Days(RandomWalk(kBars, 1));
  for (const int period : {Period::kWeek, Period::kMonth}) {
    TarStkData ends;
    for (int i = kBars - 1; i >= 0; i -= period == Period::kWeek ? 5 : 22) ends.insert(ends.begin(), days[i]);
    market.Put("2330", 100, ends, period);
  }
  ToSecuRawData& security = market.With(RandomWalk(kBars, 1));
  const auto ask_all = [&] {
    for (int period = 0; period < Period::kCount; ++period) security.GetBarArray(period);
    security.GetBarArray(Period::kAdjustedDay);
  };
  ask_all();
  float volume = 0;
  for (auto _ : state) {
    market.Trade(Weekday(kBars), TrZdtStkData{.fClose = 40, .fVolume = ++volume, .fRef = 40}, today);
    security.UpdateLiveBars();
    if (state.range(0)) ask_all();
  }
}
BENCHMARK(LiveUpdate)->Arg(0)->Arg(1)->Unit(benchmark::kMicrosecond);

}  // namespace
