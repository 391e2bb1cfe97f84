// The board of the listed sectors, 78 panes, late in the day.
#include <benchmark/benchmark.h>

#include "screens/base/Screen.h"
#include "screens/realtime/LiveScreen.h"
#include "screens/realtime/boards/boards.h"

namespace {

struct SectorBoard {
  SectorBoard() {
    s.PlayUntil(sample::At(13, 0));
    ui::Press(s.child, ui::kEnd);
    s.Settle();
  }
  SampleMarket market;
  LiveScreen<TfrmFunc011102> s{market, 11102};
};

// 5,000 lines that name every index in turn, and the painting that follows.
void BoardBurst(benchmark::State& state) {
  constexpr std::size_t kLines = 5000;
  SectorBoard board;
  const TArrayOfString ids = board.s.Screen().Panels().at(71).arguments;
  for (auto _ : state) {
    for (std::size_t i = 0; i < kLines; ++i) board.s.child.RelayEvent('Q', {ids[i % ids.size()], "1"});
    if (state.range(0)) board.s.Deliver();
  }
}
BENCHMARK(BoardBurst)->ArgName("painted")->Arg(0)->Arg(1)->Unit(benchmark::kMillisecond)->Iterations(20);

void BoardCursorStep(benchmark::State& state) {
  SectorBoard board;
  for (auto _ : state) {
    ui::Press(board.s.child, ui::kLeft);
    board.s.Settle();
  }
}
BENCHMARK(BoardCursorStep)->Unit(benchmark::kMillisecond)->Iterations(20);

void BoardKeys(benchmark::State& state) {
  SectorBoard board;
  for (auto _ : state) benchmark::DoNotOptimize(board.s.Screen().GetSubscribeList());
}
BENCHMARK(BoardKeys)->Unit(benchmark::kMillisecond)->Iterations(20);

}  // namespace
