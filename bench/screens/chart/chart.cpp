// From the key to the finished picture: three panes at 1920 x 1080, on securities with 2,500 day bars.
#include <benchmark/benchmark.h>

#include "dialogs/layouts/layout_list.h"
#include "screens/chart/TfrmFunc0108.h"
#include "screens/chart/Tlo0108.h"
#include "screens/chart/panes/ChartPane.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"
#include "toolkit/testing/Testing.h"

namespace {

struct Bench {
  explicit Bench(int bar_width) {
    constexpr int kThreePanes = 3, kKd = 6;
    const sample::Market model(sample::Recipe{.days = 2500});
    sample::WriteFolder(model, market.folder.Path());
    sample::BeginDay(model, market.folder.Path());
    market.Start();
    LayoutList list = LayoutList::OfChart(kChartScreen);
    list.entries = {{0, kThreePanes, "3"}};
    list.Save();
    window.emplace(kChartScreen, [&](TfrmBaseChild& child) {
      child.SetStkID(sample::kBlueChip);
      child.Record.KLineWidth = bar_width;
    });
    window->child.SetMoveMode(true);
    Tlo0108& chart = window->Screen().Chart();
    window->main.SetClientSize(1920, 1080);
    chart.SetBounds({0, 0, 1920, 1080});
    for (int pane = 0; const int indicator : {0, 1, kKd}) chart.Pane(pane++).LoadIndicator(0, indicator);
    chart.ResetAllPanes();
    window->Settle();
  }
  void Press(int key, unsigned shift = 0) {
    ui::Press(window->child, key, shift);
    window->Settle();
  }

  SampleMarket market{SampleMarket::kEmptyFolder};
  std::optional<OneScreen<TfrmFunc0108>> window;
};

void AnotherSecurity(benchmark::State& state) {
  Bench bench(static_cast<int>(state.range()));
  for (auto _ : state) bench.Press(ui::kPageDown);
}

void ScrollStep(benchmark::State& state) {
  Bench bench(static_cast<int>(state.range()));
  bench.Press(ui::kHome, ui::kCtrl);
  int paints = 0;
  bench.window->Screen().Chart().Pane(2).Chart.events[PaneEvent::OnBeforePaint] = [&](PaneEvent&) { ++paints; };
  for (auto _ : state) bench.Press(ui::kLeft);
  if (paints != state.iterations()) state.SkipWithError("the last pane was not painted once for each step");
}

void Tick(benchmark::State& state) {
  Bench bench(static_cast<int>(state.range()));
  for (auto _ : state) {
    bench.window->Screen().DO_PKT('I', {sample::kBlueChip, "1"});
    bench.window->Settle();
  }
}

void CursorStep(benchmark::State& state) {
  Bench bench(static_cast<int>(state.range()));
  for (int step = 0; auto _ : state) bench.Press(step++ / 20 % 2 ? ui::kRight : ui::kLeft);
}

// The argument is the width of a bar: some 220 and 890 bars are in view.
BENCHMARK(AnotherSecurity)->Arg(8)->Arg(2)->Iterations(50)->Unit(benchmark::kMillisecond);
BENCHMARK(ScrollStep)->Arg(8)->Arg(2)->Iterations(400)->Unit(benchmark::kMillisecond);
BENCHMARK(Tick)->Arg(8)->Arg(2)->Iterations(400)->Unit(benchmark::kMillisecond);
BENCHMARK(CursorStep)->Arg(8)->Arg(2)->Iterations(400)->Unit(benchmark::kMillisecond);

}  // namespace
