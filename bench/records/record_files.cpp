// Opening, searching and appending to the day files that the evening update and every chart go through.
#include <benchmark/benchmark.h>

#include "foundation/files/Files.h"
#include "records/files/ToDatedFile.h"
#include "records/layouts/history_records.h"
#include "support/TestFolder.h"

namespace {

constexpr int kBars = 2500;

Bytes DayFile() {
  Bytes bytes(14 + kBars * sizeof(TrSTKDATA));
  auto* header = reinterpret_cast<U16*>(bytes.data());
  header[0] = header[1] = kBars;
  auto* bars = reinterpret_cast<TrSTKDATA*>(bytes.data() + 14);
  for (int i = 0; i < kBars; ++i) {
    bars[i].Date = static_cast<std::uint16_t>(20000 + i);
    bars[i].Close = static_cast<float>(i);
  }
  return bytes;
}
std::string NameOf(int i) { return "STKDATA/" + std::to_string(i % 100) + "/" + std::to_string(1000 + i) + ".A"; }

const TestFolder& Folder() {
  static const TestFolder folder;
  static const bool filled = [] {
    const Bytes bytes = DayFile();
    for (int i = 0; i < 2000; ++i) {
      Files::MakeFolder("STKDATA/" + std::to_string(i % 100));
      Files::Append(NameOf(i), bytes);  // not flushed, which 2000 saves would be
    }
    return true;
  }();
  static_cast<void>(filled);
  return folder;
}

float SumOfCloses(const ToDatedFile& file) {
  float sum = 0;
  for (const TrSTKDATA& bar : file.Records<TrSTKDATA>()) sum += bar.Close;
  return sum;
}

void ReadBytesOnly(benchmark::State& state) {
  Folder();
  for (auto _ : state) {
    Bytes bytes;
    Files::Load(NameOf(0), bytes);
    benchmark::DoNotOptimize(bytes.data());
  }
}
BENCHMARK(ReadBytesOnly);

void OpenAndReadCloses(benchmark::State& state) {
  Folder();
  for (auto _ : state) benchmark::DoNotOptimize(SumOfCloses(ToDatedFile(100, NameOf(0))));
}
BENCHMARK(OpenAndReadCloses);

void ReadCloses(benchmark::State& state) {
  const ToDatedFile file(100, DayFile());
  for (auto _ : state) benchmark::DoNotOptimize(SumOfCloses(file));
}
BENCHMARK(ReadCloses);

void Open2000Files(benchmark::State& state) {
  Folder();
  for (auto _ : state)
    for (int i = 0; i < 2000; ++i) benchmark::DoNotOptimize(SumOfCloses(ToDatedFile(100, NameOf(i))));
}
BENCHMARK(Open2000Files)->Unit(benchmark::kMillisecond);

void FindDate(benchmark::State& state) {
  const ToDatedFile file(100, DayFile());
  std::uint16_t date = 20000;
  for (auto _ : state) {
    benchmark::DoNotOptimize(file.IndexOfDate(date));
    date = static_cast<std::uint16_t>(20000 + (date * 7 + 13) % kBars);
  }
}
BENCHMARK(FindDate);

void AppendToFullFile(benchmark::State& state) {  // merge, write, flush and rename
  Folder();
  ToDatedFile file(100, NameOf(1));
  TrSTKDATA bar{};
  std::uint16_t date = 30000;
  for (auto _ : state) {
    bar.Date = date++;
    if (!file.PutRecord(BytesOf(bar))) state.SkipWithError("not written");
  }
}
BENCHMARK(AppendToFullFile);

}  // namespace
