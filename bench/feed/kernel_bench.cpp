// A busy day from bytes into the kernel, and what the screens ask of it meanwhile.
#include <benchmark/benchmark.h>

#include <random>
#include <thread>

#include "feed/FeedOwner.h"
#include "feed/ToKernel.h"
#include "feed/ToShareMem.h"
#include "foundation/market/calc_codes.h"
#include "records/layouts/list_records.h"
#include "records/lists/TGxSysFileMgr.h"
#include "sample/packets/packets.h"
#include "support/TestFolder.h"

#ifdef __GLIBC__
#include <malloc.h>
#endif

using namespace sample::packets;

namespace {

constexpr int kStocks = 2000, kTrades = 3'000'000;
constexpr char kBusiest[] = "1101";

std::string IdOf(int stock) { return std::to_string(1101 + stock); }

const Bytes& Day() {  // a few stocks have most of the trades; each comes with the best bid and ask
  static const Bytes day = [] {
    Bytes bytes;
    std::mt19937 random(1);
    std::vector<int> volumes(kStocks);
    for (int stock = 0; stock < kStocks; ++stock) bytes += Basics(IdOf(stock), 100, 110, 90);
    for (int i = 0; i < kTrades; ++i) {
      const int stock = ToInteger(std::pow(random() % 10000 / 10000.0, 2) * kStocks),
                second = i / (kTrades / 16200 + 1);
      const double price = 95 + random() % 20 * 0.5;
      const int before = std::exchange(volumes[stock], volumes[stock] + 1 + static_cast<int>(random() % 9));
      bytes += StockQuote(IdOf(stock), At(9 + second / 3600, second / 60 % 60, second % 60),
                          Trade(i, price, before, volumes[stock], i % 2 ? kSideBid : kSideAsk) +
                              Items{{kItemBid, price, 5}, {kItemAsk, price + 0.5, 5}});
    }
    return bytes;
  }();
  return day;
}

double MegabytesInUse() {
#ifdef __GLIBC__
  const auto heap = mallinfo2();
  return static_cast<double>(heap.uordblks + heap.hblkhd) / 1e6;
#else
  return 0;
#endif
}

struct LiveMarket {
  LiveMarket() {
    std::vector<TrRealStkE26File> records(kStocks);
    for (int stock = 0; stock < kStocks; ++stock) records[stock].StockID.set(IdOf(stock));
    Files::Save("REALSTK.E26", ListFile(BytesOfAll(records), kStocks));
    kernel = std::make_unique<ToKernel>(owner, system_files, exchange);
    kernel->DecodeNow(0, Time(Clock::Join({2024, 7, 17, 13, 30, 10})));  // the machine's clock runs on, corrected
  }
  ~LiveMarket() {
    kernel.reset();
    Clock::UseSystem();
  }
  void Play() {
    constexpr std::size_t kDelivery = 1 << 16;
    const ByteView day = Day();
    for (std::size_t at = 0; at < day.size(); at += kDelivery) {
      kernel->DecodeNow(0, day.subspan(at, std::min(kDelivery, day.size() - at)));
      if (at / kDelivery % 10 == 0) exchange.doReadEvent("@I,1101,");
    }
  }

  TestFolder folder;
  FeedOwner owner;
  TGxSysFileMgr system_files;
  ToShareMem exchange;
  std::unique_ptr<ToKernel> kernel;
};

void DecodeADay(benchmark::State& state) {
  Day();
  const double before = MegabytesInUse();
  LiveMarket market;
  for (auto _ : state) market.Play();
  state.SetItemsProcessed(kTrades);
  state.counters["MB"] = MegabytesInUse() - before;
  float ticks = 0;
  for (int stock = 0; stock < kStocks; ++stock) ticks += market.kernel->GET_REAL_DATA(IdOf(stock), code::kMiniChart);
  if (ticks != kTrades) state.SkipWithError("trades were lost");
}
BENCHMARK(DecodeADay)->Iterations(1)->Unit(benchmark::kMillisecond);

void QuoteDuringASave(benchmark::State& state) {
  LiveMarket market;
  market.Play();
  std::atomic<bool> saved{false};
  std::thread saver([&] { market.kernel->SaveAllStores(), saved = true; });
  std::int64_t queries = 0;
  std::chrono::duration<double, std::micro> longest{};
  for (auto _ : state)
    for (; !saved; ++queries) {
      const auto start = std::chrono::steady_clock::now();
      benchmark::DoNotOptimize(market.kernel->GET_REAL_DATA(kBusiest, live::kLast));
      longest = std::max<decltype(longest)>(longest, std::chrono::steady_clock::now() - start);
    }
  saver.join();
  state.SetItemsProcessed(queries);
  state.counters["longest_us"] = longest.count();
}
BENCHMARK(QuoteDuringASave)->Iterations(1)->Unit(benchmark::kMillisecond);

void Query(benchmark::State& state, void (*ask)(ToKernel&)) {
  LiveMarket market;
  market.Play();
  for (auto _ : state) ask(*market.kernel);
}
BENCHMARK_CAPTURE(Query, ranking, [](ToKernel& k) { k.GetSortedIdList(0); })
    ->Iterations(200)
    ->Unit(benchmark::kMicrosecond);
BENCHMARK_CAPTURE(Query, tick_page, [](ToKernel& k) { k.GET_TICKLIST(kBusiest, 20, -1); })
    ->Iterations(200)
    ->Unit(benchmark::kMicrosecond);

}  // namespace
