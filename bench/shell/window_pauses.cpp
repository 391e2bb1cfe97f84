// The window is to answer within 100 ms whatever runs. Here the whole program is connected to the large market late in
// its day, with a chart, a quote list, a trend and a board open, and the figure is the longest gap of a 5-ms timer.
// The label names the step that had it; every step above the aim is printed too.
#include <benchmark/benchmark.h>

#include <cstdio>

#include "application/TolStkGrpMgr.h"
#include "sample/packets/packets.h"
#include "sample/program/Hosts.h"
#include "shell/connection/TfrmDlgConnection.h"
#include "shell/editing/Upkeep.h"
#include "shell/editing/maintenance_commands.h"
#include "shell/home/TfrmChild01.h"
#include "shell/home/commands.h"
#include "shell/screen_factory.h"
#include "support/ThreadTime.h"
#include "support/WholeProgram.h"
#include "toolkit/Desktop.h"
#include "toolkit/MenuItem.h"
#include "toolkit/StringGrid.h"

namespace {

using sample::At;

class PauseMeter {
 public:
  explicit PauseMeter(benchmark::State& state) : state_(state) {}

  // The work, and what follows from it in the next so many milliseconds.
  void Step(const std::string& name, const std::function<void()>& work, int after = 40) {
    longest_ = {};
    const ThreadTime start = last_ = ThreadTime::Now();
    work();
    const double took = ThreadTime::Now().wall - start.wall;
    Loop::Wait(after);
    Beat();
    if (longest_.wall > kAim)
      std::printf("  %s: a pause of %.0f ms (%.0f of them computing) in %.0f ms\n", name.c_str(), longest_.wall,
                  longest_.cpu, took);
    if (longest_.wall <= worst_) return;
    state_.counters["longest_pause_ms"] = worst_ = longest_.wall;
    state_.SetLabel(name);
  }

  // The hosts share the graphical thread here, but their time is not the program's.
  template <class... Arguments>
  void LeaveOut(std::function<void(Arguments...)>& handler) {
    handler = [this, inner = handler](Arguments... arguments) {
      const ThreadTime start = ThreadTime::Now();
      inner(arguments...);
      last_ = ThreadTime::Now() - (start - last_);
    };
  }

 private:
  static constexpr double kAim = 100;
  void Beat() {
    const ThreadTime now = ThreadTime::Now();
    if (now.wall - last_.wall > longest_.wall) longest_ = now - last_;
    last_ = now;
  }

  benchmark::State& state_;
  ThreadTime last_, longest_;
  double worst_ = 0;
  Loop::Timer timer_{5, [this] { Beat(); }};
};

const sample::DataHost& LargeHost() {
  static const sample::Market market(sample::kLarge);
  static const sample::TradingDay day(market);
  static const sample::DataHost host(day);
  return host;
}

struct Desk : WholeProgram {
  enum Trades { kReceived, kMissed };  // those of the day so far
  static constexpr int kStart = At(13, 0);

  explicit Desk(benchmark::State& state, Trades trades = kReceived) : WholeProgram(SampleMarket::kEmptyFolder) {
    const std::string folder = market.folder.Path();
    const sample::Market& model = LargeHost().Day().Of();
    sample::WriteFolder(model, folder);
    sample::WritePictures(model, folder);
    sample::BeginDay(model, folder);
    Files::FlushFolder(folder);  // or the program's first flush waits for all of this
    Clock::UseSystem();
    Clock::Correct(LargeHost().Moment(kStart));
    hosts.emplace(LargeHost(), kStart).WriteSettings(folder);
    meter.emplace(state);
    meter->LeaveOut(hosts->real_time_host.OnOpen);
    meter->LeaveOut(hosts->backfill_host.OnBytes);
    ui::ModalDriver = [](ui::Form& form) { ui::Application::ProcessMessages(), form.SetResult(ui::kOk); };
    ui::desktop.AskFile = [folder](ui::Form*, const ui::FileQuestion&) { return folder + "/chosen.TXT"; };
    ui::desktop.AskFont = [](ui::Form*, ui::Font&) { return true; };
    ui::desktop.Open = [](const std::string&) { return true; };

    Start();
    if (trades == kReceived) market.Push(LargeHost().DayUntil(kStart));
    for (const int screen : {10800, 11000, 11101, 11102})
      main->NewChild(kHomeChild, screen, {sample::kBlueChip, "", {}});
    Run(MainCommand::TileVertically);
    main->NewChild(kHomeChild, kHomeScreen)->Record.GroupID = TolStkGrpMgr::kAllStocks;
    hosts->BeginDay(LargeHost(), kStart);
    if (trades == kMissed) return;
    main->Connection().SetIsActive(true);
    Loop::Wait(2000);
  }
  ~Desk() {
    End();
    ui::ModalDriver = {};
    ui::desktop = desktop;
  }

  void Step(const std::string& name, const std::function<void()>& work, int after = 40) {
    meter->Step(name, work, after);
  }
  void OnlyTellTheTime(DateTime now) {
    hosts->tamper = [](Bytes&) { return true; };
    for (const int line : hosts->real_time_host.Lines()) hosts->real_time_host.Send(line, sample::packets::Time(now));
  }

  const ui::Desktop desktop = ui::desktop;
  std::optional<PauseMeter> meter;
  std::optional<sample::Hosts> hosts;
};

// Over all stocks; then what is done with a table.
void EveryScreen(benchmark::State& state) {
  Desk desk(state);
  for (auto _ : state)
    for (const int number : ScreenNumbers()) {
      if (number > 10475 && number < 10600 && (number < 10515 || number > 10517) && number % 10) continue;  // alike
      const auto step = [&](const char* what, const std::function<void()>& work) {
        desk.Step(Format("%s %d", what, number), work);
      };
      desk.Child().SetStkID(sample::kBlueChip);
      desk.Child().Record.Edit = {sample::kBlueChip, KOVA().Brokers().at(0).Code, KOVA().LastDataDate()};
      step("opening", [&] { desk.Open(number); });
      auto* const child = dynamic_cast<TfrmChild01*>(&desk.Child());
      if (!child || child->Screen()->RecordCount() < 500) continue;
      step("F5 in", [&] { ui::Press(*child, ui::kF5); });
      step("sorting", [&] { child->Screen()->SetSortColumn(4, true); });
      step("exporting the stocks of", [&] { home::ExportStocks({*child, child->Menu}); });
      step("exporting", [&] { home::ExportReport({*child, child->Menu}); });
    }
  desk.Step(
      "deleting all their results", [&] { desk.Run(MainCommand::ClearTemporaryData); }, 2000);
}

void MainMenu(benchmark::State& state) {
  using enum MainCommand;
  Desk desk(state);
  for (auto _ : state)
    for (int tag = static_cast<int>(Home); tag <= static_cast<int>(ShowSequence); ++tag) {
      const auto command = static_cast<MainCommand>(tag);
      if (std::ranges::count(std::array{Exit, CloseAll, DownloadAfterHours, DownloadOther, CloudSwitch}, command))
        continue;  // they end what is measured, or need the provider
      desk.Step(Format("command %d", tag), [&] { desk.Run(command); });
    }
}

void WaitForUpkeep() {
  while (Upkeep::Running()) Loop::Wait(10);
}

void Maintenance(benchmark::State& state) {
  Desk desk(state);
  desk.Run(MainCommand::EditData);
  for (auto _ : state) {
    desk.Step("rechecking", [&] { maintenance::RecheckAll(desk.Child()), WaitForUpkeep(); });
    for (const auto what : {Gateway::Listing::RemoveWarrants, Gateway::Listing::Restore})
      desk.Step("changing the listings", [&] { maintenance::ChangeListings(desk.Child(), what, ""); });
    ui::ModalDriver = [](ui::Form& form) {
      if (form.Name() != "TfrmDlgSaveDayCount") return form.SetResult(ui::kOk);
      for (int row = 0; row < 6; ++row) form.Get<ui::StringGrid>("g0").Set(1, row, "15");
      form.SetResult(ui::kOk);
    };
    desk.Step("cutting", [&] { maintenance::SetSaveDays(desk.Child()), WaitForUpkeep(); });
    if (Gateway::GetSaveDay().stock != 15) state.SkipWithError("nothing was cut");
  }
}

int BlueChipTicks() { return Gateway::GetTickList(TickKind::Stock, sample::kBlueChip, -1, 1).total; }

void ClearByHand(benchmark::State& state) {
  Desk desk(state);
  const int before = BlueChipTicks();
  for (auto _ : state)
    desk.Step(
        "clearing by hand", [&] { desk.main->Connection()["miClearMkt"].Click(); }, 500);
  if (BlueChipTicks() >= before) state.SkipWithError("the market was not cleared");
}

void Backfill(benchmark::State& state) {
  Desk desk(state, Desk::kMissed);
  for (auto _ : state)
    desk.Step(
        "backfill", [&] { desk.main->Connection().SetIsActive(true); }, 30'000);
  state.counters["blue_chip_ticks"] = BlueChipTicks();
}

// Until the stock of the trend has all its trades, among the thousands of others that ask for theirs.
void ShownStock(benchmark::State& state) {
  Desk desk(state, Desk::kMissed);
  const std::vector<sample::Trade>& trades = LargeHost().Day().Trades(sample::kBlueChip);
  const auto sent = std::ranges::count_if(trades, [](const sample::Trade& t) { return t.second <= Desk::kStart; });
  for (auto _ : state) {
    desk.main->Connection().SetIsActive(true);
    while (BlueChipTicks() < sent) Loop::Wait(20);
  }
}

// The kernel's timer looks at the time, and reads previous days, every ten seconds.
void CloseAndNextMorning(benchmark::State& state) {
  Desk desk(state);
  const TrDateW today = KOVA().TradingDate();
  for (auto _ : state) {
    desk.Step(
        "saving at the close", [&] { desk.OnlyTellTheTime(LargeHost().Moment(At(13, 50))); }, 13'000);
    const DateTime morning = LargeHost().Moment(At(8, 25) + 10) + std::chrono::days(1);
    desk.Step(
        "the morning clear", [&] { desk.OnlyTellTheTime(morning); }, 13'000);
  }
  if (KOVA().TradingDate() == today) state.SkipWithError("the market was not cleared");
}

// Until the windows have gone. The time is the whole end, with the saving of the day's ticks.
void EndOfTheProgram(benchmark::State& state) {
  Desk desk(state);
  for (auto _ : state) {
    desk.Step("closing the windows", [&] { desk.main->ForceClose(); });
    desk.End();
  }
}

void Once(benchmark::internal::Benchmark* run) { run->Unit(benchmark::kMillisecond)->Iterations(1); }
BENCHMARK(EveryScreen)->Name("Pauses/EveryScreen")->Apply(Once);
BENCHMARK(MainMenu)->Name("Pauses/MainMenu")->Apply(Once);
BENCHMARK(Maintenance)->Name("Pauses/Maintenance")->Apply(Once);
BENCHMARK(ClearByHand)->Name("Pauses/ClearByHand")->Apply(Once);
BENCHMARK(Backfill)->Name("Pauses/Backfill")->Apply(Once);
BENCHMARK(ShownStock)->Name("Connecting/ShownStock")->Apply(Once)->UseRealTime();
BENCHMARK(CloseAndNextMorning)->Name("Pauses/CloseAndNextMorning")->Apply(Once);
BENCHMARK(EndOfTheProgram)->Name("Pauses/EndOfTheProgram")->Apply(Once);

}  // namespace
