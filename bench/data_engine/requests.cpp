// What people wait for, on 2,000 stocks with 2,500 days: a search of the market, a table, a chart, a chart after a
// trade.
#include <benchmark/benchmark.h>
#include <sys/resource.h>

#include <thread>

#include "data_engine/StartedService.h"
#include "sample/packets/packets.h"
#include "support/Tokens.h"

namespace {

StartedService& Service() {
  static const sample::Market market(sample::kLarge);
  static StartedService service(market);
  return service;
}

TArrayOfString Stocks() {
  TArrayOfString ids;
  for (const sample::Security* stock : Service().market.OfKind(sample::Kind::Stock)) ids.push_back(stock->id);
  return ids;
}

double PeakMegabytes() {
  rusage usage{};
  getrusage(RUSAGE_SELF, &usage);
  return static_cast<double>(usage.ru_maxrss) / 1024;
}

void ReadingTheDayFiles(benchmark::State& state) {
  const TArrayOfString ids = Stocks();
  for (auto _ : state)
    for (const std::string& id : ids)
      benchmark::DoNotOptimize(ToDatedFile(100, history::FileName(history::kDayBars, id)).Count());
}

void Table(benchmark::State& state, const std::string& lines) {
  const std::string ids = Join(Stocks(), ",");
  const int day = static_cast<int>(Service().DayAgo(0));
  for (auto _ : state) {
    Bytes values;
    bool ok;
    Service().data->RunScreeningEx(ids, lines, day, day, "USER|", values, ok);
    if (!ok || !HasValue(TGxVAR::VariantToSingles(values).back())) state.SkipWithError("no answer");
  }
}

void TableOfOneFormula(benchmark::State& state) { Table(state, Tokens("4 > 258(#20) && 6 > #2 * 917539(#1;259(#5))")); }

void TableOfTwentyColumns(benchmark::State& state) {
  std::string lines;
  for (const char* column : {"1",
                             "2",
                             "3",
                             "5",
                             "6",
                             "10",
                             "11",
                             "12",
                             "291",
                             "258(#20)",
                             "513(#5)",
                             "524(#9;#3;#3)",
                             "529(#9;#12;#26)",
                             "4102",
                             "28673",
                             "45060",
                             "45069",
                             "73728",
                             "77832",
                             "4"})
    lines += Tokens(column) + "\n";
  Table(state, lines);
}

void EveryStockByItself(benchmark::State& state) {
  const TArrayOfString ids = Stocks();
  const double before = PeakMegabytes();
  for (auto _ : state)
    for (const std::string& id : ids) benchmark::DoNotOptimize(Service().Series("[258,0,X,20]", id));
  state.counters["MB_more"] = PeakMegabytes() - before;
}

void AskForAChart(benchmark::State& state, std::string_view id) {
  for (const char* line :
       {"0", "1", "2", "3", "4", "6", "258,5", "258,20", "258,60", "524,9,3,3", "525,9,3,3", "531,9,12,26"}) {
    TArrayOfString items = Split(line, ",");
    items.resize(5, "-1");
    const std::string key = TGxSOC::BuildCode(ParseInt(items[0], 0), 0, id, {items.begin() + 1, items.end()});
    const bool of_the_bar = items[1] == "-1";  // a new stock is too young for some averages
    if (Service().Series(key, id, 0, 0, 9999).empty() && of_the_bar) state.SkipWithError("no answer");
  }
}

void ChartOfAnotherStock(benchmark::State& state) {
  const TArrayOfString ids = Stocks();
  std::size_t next = 0;
  for (auto _ : state) AskForAChart(state, ids[next++ % ids.size()]);
}

void ChartAfterATrade(benchmark::State& state) {
  using namespace sample::packets;
  static int volume = 0;
  const float price = Service().market[sample::kBlueChip].reference;
  for (auto _ : state) {
    state.PauseTiming();
    razo::DeliverBytes(*Service().files, 0,
                       StockQuote(sample::kBlueChip, At(10, 0), Trade(volume + 1, price, volume, volume + 1)));
    ++volume;
    for (Bytes value; TGxVAR::VariantToSingles(value) != TArrayOfSingle{static_cast<float>(volume)};) {
      bool ok;
      std::this_thread::yield();
      Service().data->GET_REAL_DATA_Batch(sample::kBlueChip, "106501", value, ok);
    }
    state.ResumeTiming();
    AskForAChart(state, sample::kBlueChip);
  }
}

}  // namespace

BENCHMARK(ReadingTheDayFiles)->Unit(benchmark::kMillisecond);
BENCHMARK(TableOfOneFormula)->Unit(benchmark::kMillisecond);
BENCHMARK(TableOfTwentyColumns)->Unit(benchmark::kMillisecond);
BENCHMARK(EveryStockByItself)->Unit(benchmark::kMillisecond);
BENCHMARK(ChartOfAnotherStock)->Unit(benchmark::kMillisecond);
BENCHMARK(ChartAfterATrade)->Unit(benchmark::kMillisecond)->Iterations(500);
