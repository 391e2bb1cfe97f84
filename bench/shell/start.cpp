// From the start to the painted home page, and the program at rest, on a market of the real size.
#include <benchmark/benchmark.h>

#include <ctime>

#include "foundation/Services.h"
#include "foundation/files/TGxPATH.h"
#include "foundation/threads/Loop.h"
#include "sample/folder/folder.h"
#include "sample/program/pictures.h"
#include "screens/base/TfrmBaseChild.h"
#include "shell/TfrmMain.h"
#include "support/TestFolder.h"
#include "toolkit/Application.h"

namespace {

void WriteLargeMarket(const TestFolder& folder) {
  const sample::Market market(sample::kLarge);
  sample::WriteFolder(market, folder.Path());
  sample::BeginDay(market, folder.Path());
  sample::WritePictures(market, folder.Path());
  TGxPATH::SetProgramFolder(folder.Path());
}

void StartToHomePage(benchmark::State& state) {
  const TestFolder folder;
  WriteLargeMarket(folder);
  for (auto _ : state) {
    CreateServices();
    TfrmMain* const main = ui::New<TfrmPelmarMain>(ProgramStart{"kova"});
    main->Show();
    ui::Application::ProcessMessages();
    benchmark::DoNotOptimize(main->Picture());
    state.PauseTiming();
    main->Free();
    FreeServices();
    state.ResumeTiming();
  }
}
BENCHMARK(StartToHomePage)->Unit(benchmark::kMillisecond)->Iterations(5);

// Not connected, with the home page, a chart and a quote list open; all threads count.
void Idle(benchmark::State& state) {
  constexpr int kMilliseconds = 20'000;
  const TestFolder folder;
  WriteLargeMarket(folder);
  CreateServices();
  TfrmMain* const main = ui::New<TfrmPelmarMain>(ProgramStart{"kova"});
  main->Show();
  for (const int screen : {10800, 11000}) main->NewChild(kHomeChild, screen, {sample::kBlueChip, "", {}});
  main->RunCommand(MainCommand::TileVertically);
  Loop::Wait(1000);
  for (auto _ : state) {
    ui::Form waiting(main);  // its loop sleeps as the program's own does, and can be left without ending it
    const Loop::Timer end(kMilliseconds, [&] { waiting.Close(); });
    const std::clock_t start = std::clock();
    const std::int64_t began = Clock::Ticks();
    waiting.ShowModal();
    if (Clock::Ticks() - began < kMilliseconds / 2)
      state.SkipWithError("it has to run before any that ends the program");
    state.counters["%_of_a_core"] = 1e5 * static_cast<double>(std::clock() - start) / CLOCKS_PER_SEC / kMilliseconds;
  }
  main->Free();
  FreeServices();
}
BENCHMARK(Idle)->Unit(benchmark::kMillisecond)->Iterations(1);

}  // namespace
