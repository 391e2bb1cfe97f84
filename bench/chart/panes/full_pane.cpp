// A whole paint of a price pane of 1,600 x 900: candles and six averages, over a year, ten years, and more bars than
// anybody looks at.
#include <benchmark/benchmark.h>

#include <random>

#include "chart/panes/ToPict.h"
#include "chart/renderers/TGxDRAW.h"
#include "toolkit/Form.h"

namespace {

void CandlesAndSixLines(benchmark::State& state) {
  ui::Form form(nullptr, "form");
  ToPict pane(&form, "pane");
  pane.SetBounds(ui::Rect::Box(0, 0, 1600, 900));

  const int count = static_cast<int>(state.range(0));
  std::mt19937 random(1);
  std::normal_distribution<float> step;
  TArrayOfSingle open, high, low, close;
  TArraysOfSingle lines(6);
  float top = 500, bottom = 500;
  for (int i = 0; i < count; ++i) {
    const float from = close.empty() ? 500 : close.back(), to = from + 5 * step(random);
    open.push_back(from);
    close.push_back(to);
    high.push_back(std::max(from, to) + std::fabs(step(random)));
    low.push_back(std::min(from, to) - std::fabs(step(random)));
    top = std::max(top, high.back());
    bottom = std::min(bottom, low.back());
    for (std::size_t n = 0; n < lines.size(); ++n) {
      const float weight = 1 / static_cast<float>(3 + 5 * n);
      lines[n].push_back(i == 0 ? to : lines[n].back() * (1 - weight) + to * weight);
    }
  }
  pane.Coord.SetWorldRect(0, bottom, static_cast<float>(count), top);
  const BarWindow bars{1590 / count, 0, count};
  const TrDispInfo record{};
  for (auto _ : state) {
    pane.ClearGrid();
    TGxDRAW::DrawSeriesK(pane, bars, {}, open, high, low, close);
    for (std::size_t n = 0; n < lines.size(); ++n) {
      const ui::Color color = TGxDRAW::kLikenessColors[n];
      TGxDRAW::DrawSeriesLine(pane, bars, {.colors = {color, color, color}, .width = 1}, record, lines[n]);
    }
  }
}
BENCHMARK(CandlesAndSixLines)->Arg(250)->Arg(2500)->Arg(100000)->Unit(benchmark::kMicrosecond);

}  // namespace
