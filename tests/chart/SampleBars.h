#pragma once
// A year of day bars that look like a stock, written to a day file and read from it, newest first as charts take them.
#include <algorithm>
#include <cmath>
#include <random>
#include <stdexcept>
#include <string>

#include "foundation/market/TGxSTKPRC.h"
#include "foundation/time/Clock.h"
#include "foundation/time/TGxUnionDate.h"
#include "records/files/ToDatedFile.h"
#include "records/record_files.h"

struct SampleBars {
  TArrayOfSingle dates, open, high, low, close, volume;

  explicit SampleBars(const std::string& file) {
    WriteDayFile(file, 250);
    const ToDatedFile days(kDayFile, file);
    for (int i = days.Count() - 1; const auto* bar = days.Record<TrSTKDATA>(i); --i) {
      dates.push_back(AsElement(PackedDateTime{bar->Date} << 16));
      open.push_back(bar->Open);
      high.push_back(bar->High);
      low.push_back(bar->Low);
      close.push_back(bar->Close);
      volume.push_back(bar->Volume);
    }
  }
  int Count() const { return static_cast<int>(close.size()); }

 private:
  static constexpr int kDayFile = 100;

  static void WriteDayFile(const std::string& name, int bars) {
    Bytes file = HeaderWords({bars, bars, 0}, 14);
    std::mt19937 random(2330);
    std::normal_distribution<double> normal;
    const auto price = [](double v) { return TGxSTKPRC::RoundToTick(0, static_cast<float>(v)); };
    double close = 588, calm = 1, trend = 0;
    DateTime day = Clock::Join({.year = 2023, .month = 1, .day = 3});
    for (int i = 0; i < bars; day += std::chrono::days(1)) {
      const std::chrono::weekday weekday{std::chrono::floor<std::chrono::days>(day)};
      if (weekday == std::chrono::Saturday || weekday == std::chrono::Sunday) continue;
      if (i++ % 30 == 0) trend = 0.0025 * normal(random);
      calm = 0.9 * calm + 0.1 * std::exp(0.8 * normal(random));
      const double before = close, step = 0.011 * calm;
      const double open = before * std::exp(0.4 * step * normal(random));
      close = before * std::clamp(std::exp(trend + step * normal(random)), 0.9, 1.1);
      TrSTKDATA bar{};
      bar.Date = TGxUnionDate::DateTimeToWord(day);
      bar.Open = price(open);
      bar.Close = price(close);
      bar.High = price(std::max(open, close) * std::exp(0.4 * step * std::fabs(normal(random))));
      bar.Low = price(std::min(open, close) * std::exp(-0.4 * step * std::fabs(normal(random))));
      bar.Change = price(close) - price(before);
      bar.Volume = static_cast<float>(
          std::round(22000 * std::exp(0.3 * normal(random)) * (0.6 + 25 * std::fabs(close / before - 1))));
      file = file + bar;
    }
    if (!ToDatedFile(kDayFile, file).SaveToFile(name)) throw std::runtime_error("no day file");
  }
};
