#include "records/files/ToFundDataFile.h"

#include <gtest/gtest.h>

#include "foundation/files/Files.h"

namespace {

using Dates = std::vector<int>;

Dates EarningDates(const TrFUNDDATA& fund) {
  Dates dates;
  for (int i = 0; i < fund.Earn.Count(); ++i) dates.push_back(fund.Earn.EntryDate[i]);
  return dates;
}
// The file of a record: its balance sheets end at the end of the file.
Bytes FileOf(const TrFUNDDATA& fund) {
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(&fund);
  Bytes file(bytes, bytes + 2671);
  file.insert(file.end(), bytes + 2751, bytes + 5165);
  file.insert(file.end(), bytes + 2671, bytes + 2751);
  return file;
}

}  // namespace

TEST(ToFundDataFile, TheFileKeepsThePerShareValuesAtItsEnd) {
  TrFUNDDATA fund{};
  fund.Company.Chairman.set("王大明");
  fund.Asset.Figures[TrFundAsset::NetAssetValue][19] = 31.5f;
  fund.Income.Figures[TrFundIncome::MonthlyRevenue][0] = 7;
  fund.Meeting.Address[9].set("台北市");
  Bytes file = FileOf(fund);
  const auto& read = [&](std::size_t size) {
    Files::Save("ROOT/FUND/2330.FUN", std::span(file).first(size));
    return *ToFundDataFile("ROOT", "2330").FundRecord();
  };
  EXPECT_EQ(BytesOf(read(5165)).size(), 5165u);
  EXPECT_EQ(read(5165).Company.Chairman.str(), "王大明");
  EXPECT_EQ(read(5165).Asset.Figures[TrFundAsset::NetAssetValue][19], 31.5f);
  EXPECT_EQ(read(5165).Meeting.Address[9].str(), "台北市");
  EXPECT_EQ(read(5085).Asset.Figures[TrFundAsset::NetAssetValue][19], 0) << "an older file lacks them";
  EXPECT_EQ(read(5085).Income.Figures[TrFundIncome::MonthlyRevenue][0], 7);

  file[2650] = 9;  // a cut file has no revenue, not the end of the balance sheets in its place
  EXPECT_EQ(read(2671).Income.ItemCount, 0);
  EXPECT_EQ(read(0).Company.Chairman.str(), "");
}

TEST(ToFundDataFile, QuarterlyEarningsJoinTheMonthlyOnes) {
  TrFUNDDATA fund{};
  const auto month = [&](int i, int date, float earnings, float second) {
    fund.Earn.EntryDate[i] = static_cast<std::uint16_t>(date);
    fund.Earn.Figures[TrFundEarn::CumulativeEarnings][i] = earnings;
    fund.Earn.Figures[TrFundEarn::Figure2][i] = second;
    fund.Earn.ItemCount = static_cast<std::uint8_t>(i + 1);
  };
  const auto quarter = [&](int i, int date, float earnings) {
    fund.Profit.EntryDate[i] = static_cast<std::uint16_t>(date);
    fund.Profit.Figures[TrFundProfit::PretaxEarnings][i] = earnings;
    fund.Profit.ItemCount = static_cast<std::uint8_t>(i + 1);
  };
  month(0, 100, 1, 11);
  month(1, 300, 3, kNoValue);
  month(2, 300, 3, kNoValue);  // told twice
  quarter(0, 200, 2.03125f);
  quarter(1, 300, 12.5f);
  const auto merged = [&] {
    const Bytes record = FundRecordBytes("", FileOf(fund));
    return *reinterpret_cast<const TrFUNDDATA*>(record.data());
  };
  const TrFUNDDATA result = merged();
  EXPECT_EQ(EarningDates(result), (Dates{100, 200, 300}));
  const auto& figures = result.Earn.Figures;
  EXPECT_EQ(figures[TrFundEarn::CumulativeEarnings][1], 2.0313f) << "four decimals, a half upwards";
  EXPECT_EQ(figures[TrFundEarn::Figure2][1], 0) << "a month that only the quarter tells of";
  EXPECT_EQ(figures[TrFundEarn::CumulativeEarnings][2], 12.5f);
  EXPECT_FALSE(HasValue(figures[TrFundEarn::Figure2][2])) << "missing stays missing";

  for (int i = 0; i < 60; ++i) month(i, 100 + i, 1, 1);
  for (int i = 0; i < 20; ++i) quarter(i, 200 + i, 2);
  fund.Profit.ItemCount = 255;  // entries beyond the block are no quarters
  const Dates dates = EarningDates(merged());
  EXPECT_EQ(dates.size(), 60u) << "the newest";
  EXPECT_EQ(dates.front(), 120);
  EXPECT_EQ(dates.back(), 219);
}

TEST(ToFundDataFile, OneObjectForManyCompanies) {
  TrFUNDDATA fund{};
  fund.Company.Phone.set("02-1");
  Files::Save("ROOT/FUND/1101.FUN", FileOf(fund));
  ToFundDataFile file("ROOT", "");
  EXPECT_EQ(file.Count(), 1);
  file.SetFundId("1101");
  EXPECT_EQ(file.FundRecord()->Company.Phone.str(), "02-1");
  file.SetFundId("../FUND/1101");
  EXPECT_EQ(file.FundRecord()->Company.Phone.str(), "") << "an id is no path";
}

TEST(ToFundDataFile, AFailedReadLeavesNoOtherCompanysFigures) {
  TrFUNDDATA fund{};
  fund.Company.Chairman.set("王大明");
  Files::Save("FAILED/FUND/1101.FUN", FileOf(fund));
  Files::MakeFolder("FAILED/FUND/1102.FUN");
  ToFundDataFile file("FAILED", "1101");
  for (int retry = 0; retry < 2; ++retry) {
    EXPECT_THROW(file.SetFundId("1102"), std::runtime_error);
    EXPECT_EQ(file.FundRecord()->Company.Chairman.str(), "");
  }
}
