// What a chart pane costs besides its series: the cross-hair under the mouse, a table, and values to pixels.
#include "chart/panes/ToPict.h"

#include <benchmark/benchmark.h>

#include <vector>

#include "toolkit/Form.h"

namespace {

struct Chart {  // 1,600 x 800, in a form that nobody needs to see
  Chart() {
    pane.SetBounds({0, 0, 1600, 800});
    pane.Coord.SetWorldRect(0, 0, 1600, 100);
    pane.VertLine.Init(ui::kFuchsia, true, 0);
    pane.HorzLine.Init(ui::kFuchsia, true, 0);
  }
  ui::Form form{nullptr, "form"};
  ToPict pane{&form, "pane"};
};

void CrossHair(benchmark::State& state) {
  Chart chart;
  int i = 0;
  for (auto _ : state) {
    chart.pane.SetCrossX(++i % 1600);
    chart.pane.HorzLine.SetPosition(i % 800);
  }
}
BENCHMARK(CrossHair)->Unit(benchmark::kMicrosecond);

void TablePage(benchmark::State& state) {  // 40 lines of 12 cells
  Chart chart;
  chart.pane.Grid.SetSize(60, 40);
  chart.pane.events[PaneEvent::OnCellText] = [](PaneEvent& e) { e.Info->F_sText = "1234.50"; };
  for (auto _ : state) chart.pane.Tabular.SetColumns(TArrayOfSingle(12, 5), 1, false, 2000);
}
BENCHMARK(TablePage)->Unit(benchmark::kMicrosecond);

void PricesToPixels(benchmark::State& state) {
  const WorldMap map({0, 0, 1600, 800}, 0, 0, 1600, 100);
  std::vector<float> prices(10000);
  for (std::size_t i = 0; i < prices.size(); ++i) prices[i] = static_cast<float>(i % 100);
  for (auto _ : state) {
    int sum = 0;
    for (const float price : prices) sum += map.YToPixel(price);
    benchmark::DoNotOptimize(sum);
  }
  state.SetItemsProcessed(state.iterations() * 10000);
}
BENCHMARK(PricesToPixels)->Unit(benchmark::kMicrosecond);

}  // namespace
