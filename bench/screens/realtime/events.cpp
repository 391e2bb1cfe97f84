// What the feed costs the windows: the quote list, the trend and a board, open together on a market of 2,000 stocks.
// The clock is set, so no round is cut short: the longest pause is that of all the work at once.
#include <benchmark/benchmark.h>

#include <chrono>

#include "application/TolStkGrpMgr.h"
#include "sample/market/TradingDay.h"
#include "screens/realtime/boards/boards.h"
#include "screens/realtime/quotes/TfrmFunc011000.h"
#include "screens/realtime/trend/TfrmFunc011101.h"
#include "support/OneScreen.h"
#include "support/SampleMarket.h"

namespace {

class Desk {
 public:
  Desk() {
    sample::WriteFolder(model_, market_.folder.Path());
    sample::BeginDay(model_, market_.folder.Path());
    Clock::Set(host_.Moment(sample::At(8, 30)));
    market_.Start();
    Clock::Set(host_.Moment(second_));
    market_.Push(host_.DayUntil(second_));
    KOVA().link.connected = true;
    list_.emplace(11000, [](TfrmBaseChild& child) { child.Record.GroupID = TolStkGrpMgr::kAllStocks; });
    trend_.emplace(11101, [](TfrmBaseChild& child) { child.SetStkID(sample::kBlueChip); });
    board_.emplace(11102);
  }

  // Decodes so many more seconds, which is another thread's work, and answers the lines that the screens asked for.
  TArrayOfString Play(int seconds) {
    market_.Push(host_.Between(second_, second_ + seconds));
    second_ += seconds;
    std::string keys = "@J";
    for (const TfrmBaseChild* child : Children())
      for (const std::string& key : child->Screen()->GetSubscribeList()) keys += "\r\n" + key;
    return market_.Events(keys);
  }

  // Hands the lines to all screens, then lets a second pass.
  void Show(const TArrayOfString& lines) {
    Step([&] {
      for (const std::string& line : lines) {
        TArrayOfString fields = Split(line, ",");
        fields.erase(fields.begin());
        for (TfrmBaseChild* child : Children()) child->RelayEvent(line[1] == '!' ? kReferenceEvent : line[1], fields);
      }
    });
    for (int passed = 0; passed < 1000; passed += Marks::kPauseMs)
      Step([] { Clock::Advance(Marks::kPauseMs), ui::Application::ProcessMessages(); });
  }

  double longest_pause_ms = 0;

 private:
  std::array<TfrmBaseChild*, 3> Children() { return {&list_->child, &trend_->child, &board_->child}; }
  void Step(const std::function<void()>& work) {
    const auto start = std::chrono::steady_clock::now();
    work();
    const std::chrono::duration<double, std::milli> took = std::chrono::steady_clock::now() - start;
    longest_pause_ms = std::max(longest_pause_ms, took.count());
  }

  const sample::Market model_{{2000, 100, 5, 5, 1, 1, 1'000'000}};
  const sample::TradingDay day_{model_};
  const sample::DataHost host_{day_};
  int second_ = sample::At(12, 0);
  SampleMarket market_{SampleMarket::kEmptyFolder};
  std::optional<OneScreen<TfrmFunc011000>> list_;
  std::optional<OneScreen<TfrmFunc011101>> trend_;
  std::optional<OneScreen<TfrmFunc011102>> board_;
};

void BurstOf5000Lines(benchmark::State& state) {
  constexpr std::size_t kLines = 5000;
  Desk desk;
  for (auto _ : state) {
    state.PauseTiming();
    TArrayOfString lines = desk.Play(60);
    if (lines.empty()) return state.SkipWithError("the screens ask for nothing");
    for (std::size_t i = 0; lines.size() < kLines; ++i) lines.push_back(std::string(lines[i]));
    state.ResumeTiming();
    desk.Show(lines);
  }
  state.SetItemsProcessed(state.iterations() * static_cast<std::int64_t>(kLines));
  state.counters["longest_pause_ms"] = desk.longest_pause_ms;
}
BENCHMARK(BurstOf5000Lines)->Iterations(20)->Unit(benchmark::kMillisecond);

// 10 ms are 1 % of a core. The reloads of each new minute are included.
void SecondOfAnOrdinaryMarket(benchmark::State& state) {
  Desk desk;
  for (auto _ : state) {
    state.PauseTiming();
    const TArrayOfString lines = desk.Play(1);
    state.ResumeTiming();
    desk.Show(lines);
  }
  state.counters["longest_pause_ms"] = desk.longest_pause_ms;
}
BENCHMARK(SecondOfAnOrdinaryMarket)->Iterations(180)->Unit(benchmark::kMillisecond);

}  // namespace
