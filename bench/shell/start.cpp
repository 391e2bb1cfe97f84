// From the start to the painted home page, on a market of the real size.
#include <benchmark/benchmark.h>

#include "foundation/Services.h"
#include "sample/folder/folder.h"
#include "sample/program/pictures.h"
#include "shell/TfrmMain.h"
#include "support/TestFolder.h"
#include "toolkit/Application.h"

namespace {

void StartToHomePage(benchmark::State& state) {
  const TestFolder folder;
  const sample::Market market(sample::kLarge);
  sample::WriteFolder(market, folder.Path());
  sample::BeginDay(market, folder.Path());
  sample::WritePictures(market, folder.Path());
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

}  // namespace
