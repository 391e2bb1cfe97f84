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

}  // namespace
