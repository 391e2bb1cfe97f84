#include "calc_manager/stored/HistoryStamps.h"

#include <gtest/gtest.h>

#include "support/StoredMarket.h"

namespace {

class Stamps : public testing::Test, protected StoredMarket {};

TEST_F(Stamps, WhatAnotherProgramHasKeptIsNotTakenForThisOnes) {
  const auto stamps = [](std::uint64_t program) {
    TolFileBuff files;
    HistoryStamps of(
        files, [](const std::string&) {}, [program] { return program; });
    return std::pair(of.Of(std::string(sample::kBlueChip)), of.OfAll());
  };
  EXPECT_EQ(stamps(1), stamps(1)) << "kept tables serve the next run";
  EXPECT_NE(stamps(1).first, stamps(2).first) << "lines of a chart";
  EXPECT_NE(stamps(1).second, stamps(2).second) << "tables";
}

TEST_F(Stamps, ADownloadIsToldToWhoeverKeepsBars) {
  TolFileBuff files;
  TArrayOfString told;
  HistoryStamps of(
      files, [&](const std::string& id) { told.push_back(id.empty() ? "all" : id); }, [] { return 1; });
  const auto ask = [&] {
    Clock::Advance(2000);
    of.Of(sample::kBlueChip), of.OfAll();
    return std::exchange(told, {});
  };
  ask();
  EXPECT_EQ(ask(), TArrayOfString{});
  Store(history::kDayBars, sample::kBlueChip, TarStkData{BarAgo(sample::kBlueChip, 0)});
  EXPECT_EQ(ask(), (TArrayOfString{sample::kBlueChip, "all"}));
}

}  // namespace
