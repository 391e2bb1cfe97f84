// What a chart draws in one paint, on a picture of 1920 x 1080.
#include "toolkit/Canvas.h"

#include <benchmark/benchmark.h>

#include <cmath>
#include <string>
#include <vector>

namespace {

using namespace ui;

Canvas& Screen() {
  static Canvas canvas(1920, 1080);
  return canvas;
}

void SeriesOf2000Points(benchmark::State& state) {
  std::vector<Point> series;
  for (int i = 0; i < 2000; ++i)
    series.push_back({i * 1920 / 2000, 540 + static_cast<int>(300 * std::sin(i * 0.01) + 15 * std::sin(i * 1.7))});
  Canvas& canvas = Screen();
  canvas.pen = {kYellow, static_cast<int>(state.range(0))};
  for (auto _ : state) canvas.Polyline(series);
}
BENCHMARK(SeriesOf2000Points)->Arg(1)->Arg(2)->Unit(benchmark::kMicrosecond);

void Candles500(benchmark::State& state) {
  Canvas& canvas = Screen();
  for (auto _ : state)
    for (int i = 0; i < 500; ++i) {
      const int x = i * 3, top = 300 + i % 50;
      canvas.pen = {i % 2 ? kRed : kLime};
      canvas.brush = {i % 2 ? kRed : kBlack};
      canvas.Line(x + 1, top - 20, x + 1, top + 60);
      canvas.Rectangle(Rect::Box(x, top, 3, 40));
    }
}
BENCHMARK(Candles500)->Unit(benchmark::kMicrosecond);

void Texts1000(benchmark::State& state) {
  std::vector<std::string> texts;
  for (int i = 0; i < 1000; ++i) texts.push_back(i % 4 ? std::to_string(1000 + i) + ".50" : "台積電");
  Canvas& canvas = Screen();
  canvas.font = {"細明體", 16, kWhite};
  canvas.brush = {kBlack};
  for (auto _ : state)
    for (int i = 0; i < 1000; ++i) canvas.Text(Rect::Box(i % 20 * 80, i / 20 * 20, 78, 18), texts[i], 1);
}
BENCHMARK(Texts1000)->Unit(benchmark::kMicrosecond);

void TextSize(benchmark::State& state) {
  Canvas& canvas = Screen();
  for (auto _ : state) benchmark::DoNotOptimize(canvas.TextSize("1085.50"));
}
BENCHMARK(TextSize)->Unit(benchmark::kMicrosecond);

void CrossHair(benchmark::State& state) {  // away, then there
  Canvas& canvas = Screen();
  canvas.pen = {kFuchsia, 1, PenStyle::Solid, Mode::Xor};
  for (auto _ : state)
    for (int i = 0; i < 2; ++i) canvas.Line(700, 0, 700, 1080), canvas.Line(0, 400, 1920, 400);
}
BENCHMARK(CrossHair)->Unit(benchmark::kMicrosecond);

void Clear(benchmark::State& state) {
  Canvas& canvas = Screen();
  canvas.brush = {kBlack};
  for (auto _ : state) canvas.FillRect({0, 0, 1920, 1080});
}
BENCHMARK(Clear)->Unit(benchmark::kMicrosecond);

}  // namespace
