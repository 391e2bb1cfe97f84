#include "screens/tables/company/statements.h"

#include <algorithm>
#include <map>
#include <stdexcept>

#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "records/layouts/fund_records.h"
#include "screens/base/cells/cell_text.h"
#include "security_calc/fundamentals.h"

namespace {

using enum StatementCell::Zero;
using namespace code;
using namespace ui;
constexpr Color kYear = StatementCell::kYear, kSign = StatementCell::kSign, kHalf = StatementCell::kHalf,
                kTurns = StatementCell::kTurns;
constexpr std::size_t kAddressColumns = sizeof(TrFundMeeting::Address[0]);

const std::vector<Statement>& Statements() {
  // clang-format off
  static const std::vector<Statement> all = {
      {10213, {family::kStatements}, {3, 3.5, 4, 3, 4, 3, 4, 4, 4, 3.5},
       {{family::kStatements, "日期", "單位", kYear}, {kReportedRevenue, "營收", "億", kYear},
        {kReportedGrossProfit, "營業毛利", "億", kYear},
        {kReportedGrossMargin, "毛利率", "％"}, {kReportedOperatingProfit, "營業利益", "億"},
        {kReportedOperatingMargin, "營利率", "％"}, {kReportedOtherIncome, "業外收入", "億"},
        {kReportedPretaxEarnings, "稅前盈餘", "億"}, {kReportedEarnings, "稅後盈餘", "億"},
        {kReportedEps, "稅後EPS", "元"}},
       {{3, "%", "毛利率　", 9, "EPS"}, {6, "(億)", "業外收入"}, {8, "(億)", "稅後盈餘"}}},
      {10214, {family::kBalanceSheets}, {3, 5, 5, 5, 4.5, 4.5, 4.5, 4.5},
       {{family::kBalanceSheets, "日期", "單位", kYear}, {kReportedAssets, "資產總額", "億", kRed},
        {kReportedLiabilities, "負債總額", "億", kAqua},
        {kReportedDebtRatio, "負債比率", "％", kHalf}, {kReportedCapitalReserve, "資本公積", "億", kYellow},
        {kReportedRetainedEarnings, "保留盈餘", "億"},
        {kReportedShareCapital, "期末股本", "億", kWhite}, {kReportedNetValue, "每股淨值", "元"}}},
      {10215, {family::kBalanceSheets}, {3, 4, 4, 4, 4, 4, 4, 4, 5},
       {{family::kBalanceSheets, "日期", "單位", kYear},
        {kCurrentAssets, "流動資產", "億", kYellow, Blank}, {kFixedAssets, "固定資產", "億", kLime, Blank},
        {kLongTermInvestments, "長期投資", "億", kWhite, Blank},
        {kCurrentLiabilities, "流動負債", "億", kYellow, Blank},
        {kLongTermLiabilities, "長期負債", "億", kLime, Blank},
        {kReportedCapitalReserve, "資本公積", "億", kYellow, Blank},
        {kReportedEquity, "股東權益", "億", kWhite, Blank}, {kReportedShareCapital, "期末股本", "億", kLime, Blank},
        {kReportedAssets, "資產總額", "億", kRed, Blank, 1, 3},
        {kReportedLiabilities, "負債總額", "億", kAqua, Blank, 1, 4},
        {kReportedDebtRatio, "負債比率", "％", kWhite, Blank, 1, 5},
        {kReportedRetainedEarnings, "保留盈餘", "億", kLime, Blank, 1, 6},
        {kReportedNetValue, "每股淨值", "元", kWhite, Blank, 1, 8}}},
      {10216, {family::kRevenue}, {3, 5, 5, 6, 5, 6, 6},
       {{family::kRevenue, "日期", "單位", kYear}, {kReportedMonthRevenue, "單月營收", "億", kYear, Blank},
        {kReportedRevenueOverLastMonth, "較上月", "％", kSign, Blank},
        {kReportedRevenueOverLastYear, "較去年同期", "％", kSign, Blank},
        {kReportedYearRevenue, "累計營收", "億", kYear, Blank},
        {kReportedYearRevenueGrowth, "較去年同期", "％", kSign, Blank},
        {kReportedPretaxEps, "稅前EPS", "元", kSign, Blank}},
       {{1, "(億)", "單月營收", 3, "成長率"}, {4, "(億)", "累計營收", 5, "成長率"}}, 4},
      {10217, {family::kRevenue, family::kEarnings, family::kBalanceSheets}, {3, 5, 5, 5, 5, 5, 4, 4},
       {{family::kRevenue, "日期", "單位", kYear}, {kReportedYearRevenue, "累計營收", "億", kYear, Blank},
        {kReportedYearEarnings, "累計盈餘", "億"},
        {kReportedYearEarningsGrowth, "較去年同期", "％(盈餘)", kSign, Blank},
        {kReportedGrossMargin, "毛利率", "％", kSign, Blank},
        {kReportedReturnOnEquity, "股東報酬率", "％", kSign, Blank},
        {kReportedNetValue, "每股淨值", "元", kYear, Blank},
        {kReportedPretaxEps, "稅前EPS", "元"}},
       {{2, "(億)", "累計盈餘", 3, "成長率"}, {7, "(元)", "稅前ＥＰＳ"}}},
      {10218, {family::kRevenue, family::kStatements, family::kBalanceSheets},
       {2.5, 3.5, 3, 3, 4, 3.5, 3, 4, 4, 3, 2.5},
       {{family::kRevenue, "日 期", "單位", kYear}, {kReportedMonthRevenue, "月營收", "億", kSign, Blank},
        {kReportedRevenueOverLastMonth, "上月比", "％", kSign, Blank},
        {kReportedRevenueOverLastYear, "去年比", "％", kSign, Blank}, {kReportedYearEarnings, "累計盈餘", "億"},
        {kReportedPretaxEps, "稅前EPS", "元"}, {kReportedDebtRatio, "負債比", "％", kSign, Blank},
        {kReportedCapitalReserve, "資本公積", "億", kSign, Blank},
        {kReportedRetainedEarnings, "保留盈餘", "億", kSign, Blank}, {kReportedOtherIncome, "業外", "億", kSign, Blank},
        {kReportedNetValue, "淨值", "元", kSign, Blank}}},
      {10219, {family::kDividends}, {4, 5, 5, 5, 5.5, 6, 5.5},
       {{family::kDividends, "日　期", "單位", kTurns}, {kCashDividend, "現金股息", "元/仟股", kTurns, Shown, 1000},
        {kStockDividend, "無償配股", "股/仟股", kTurns, Shown, 100}, {kPayout, "合計股利", "元/股", kWhite},
        {kRightsShares, "有償認股", "股/仟股", kAqua, Shown, 10}, {kRightsPrice, "有償認股價", "元/股", kAqua},
        {kRightsAmount, "增資金額", "億", kWhite}}},
      {10220, {family::kMeetings}, {4, 5, 6, 6, 6, 6},
       {{family::kMeetings, "日　期", "單位", kSilver}, {kExpectedCash, "預計配息", "元/仟股", kYellow, Shown, 1000},
        {kExpectedStockOfEarnings, "預計盈餘配股", "股/仟股", kFuchsia, Shown, 100},
        {kExpectedStockOfReserve, "預計公積配股", "股/仟股", kAqua, Shown, 100},
        {kExpectedStock, "預計總配股", "股/仟股", kWhite, Shown, 100},
        {kExpectedPayout, "預計總股利", "元/股", kYellow},
        {kMeetingAddress, "股東會地址", "", kLime, Shown, 1, 0}}},
  };
  // clang-format on
  return all;
}

DatedValues Figures(const TrFUNDDATA& fund, int code) {
  if (code != kExpectedStock) return GetArrayOfFundDataRaw_Calc(fund, code);
  DatedValues sum = Figures(fund, kExpectedStockOfEarnings);
  const DatedValues more = Figures(fund, kExpectedStockOfReserve);
  for (int i = 0; i < std::min(sum.size(), more.size()); ++i)
    sum.values[i] = HasValue(sum.values[i]) && HasValue(more.values[i]) ? sum.values[i] + more.values[i] : kNoValue;
  return sum;
}

// The address stands in the place of the values from its slot on.
void PutAddress(TrKovaFile& row, int slot, const std::string& address) {
  const Bytes text = ToBig5(PadColumns(CutColumns(address, kAddressColumns), kAddressColumns));
  std::ranges::copy(text, reinterpret_cast<std::uint8_t*>(&row.Values[slot]));
}

}  // namespace

const Statement& StatementOf(int screen) {
  const auto found = std::ranges::find(Statements(), screen, &Statement::screen);
  if (found == Statements().end()) throw std::out_of_range(Format("no statement %d", screen));
  return *found;
}

bool Statement::ByDay() const { return families[0] >= family::kDividends; }
int Statement::Lines() const { return cells.back().lower_column < 0 ? 1 : 2; }

int Statement::SlotAt(int line, int column) const {
  if (line == 0) return column;
  const auto found = std::ranges::find(cells, column, &StatementCell::lower_column);
  return found == cells.end() ? -1 : static_cast<int>(found - cells.begin());
}

TarKovaFile Statement::Rows(const TrFUNDDATA& fund) const {
  // The families need not agree on the day that stands for a month.
  const auto key = [this](TrDateW date) { return ByDay() ? date : date >> 5; };
  std::map<int, TrKovaFile, std::greater<>> rows;
  for (const int family : families)
    for (const TrDateW date : Figures(fund, family).dates) {
      if (date == 0 || date == kNoDate || rows.contains(key(date))) continue;
      TrKovaFile& row = rows[key(date)] = {};
      for (F32& value : row.Values) value = kNoValue;
      row.Values[0] = std::bit_cast<float>(TGxDTU::PackDateTime(date, 0));
    }
  for (int slot = 1; slot < std::ssize(cells); ++slot) {
    const StatementCell& cell = cells[slot];
    if (cell.code == kMeetingAddress) {
      for (int i = 0; i < fund.Meeting.Count(); ++i)
        if (const auto row = rows.find(key(fund.Meeting.EntryDate[i])); row != rows.end())
          PutAddress(row->second, slot, fund.Meeting.Address[i].str());
      continue;
    }
    const DatedValues figures = Figures(fund, cell.code);
    for (int i = 0; i < figures.size(); ++i)
      if (const auto row = rows.find(key(figures.dates[i])); row != rows.end() && HasValue(figures.values[i]))
        row->second.Values[slot] = figures.values[i] * cell.factor;
  }
  TarKovaFile newest_first;
  for (const auto& [date, row] : rows) newest_first.push_back(row);
  return newest_first;
}

std::string Statement::Text(const TrKovaFile& row, int slot, bool show_zeros) const {
  constexpr int kDayStyle = 0, kMonthStyle = 14;
  const StatementCell& cell = cells.at(slot);
  const float value = row.Values[slot];
  if (!HasValue(value)) return {};
  if (slot == 0)
    return TGxUnionDate::FormatDate(TGxDTU::DateWordOf(AsDateTime(value)), ByDay() ? kDayStyle : kMonthStyle);
  if (cell.code == kMeetingAddress)
    return Trim(FromBig5({reinterpret_cast<const std::uint8_t*>(&row.Values[slot]), kAddressColumns}));
  return FormatFieldValue(
      cell.code, TGxU::FormatByCode(cell.zero == Shown || show_zeros ? kTwoDecimals : kTwoOrBlank, value), value);
}

ui::Color Statement::Ink(const TrKovaFile& row, int slot, int line_of_page) const {
  const float value = row.Values[slot];
  switch (const Color ink = cells.at(slot).ink) {
    case kYear:
      return TGxDTU::TimeColor(AsDateTime(row.Values[0]));
    case kSign:
      return TGxU::ColorOfChange(value);
    case kHalf:
      return TGxU::ColorOfChange(HasValue(value) ? value - 50 : value);
    case kTurns:
      return line_of_page % 2 ? kYellow : kLime;
    default:
      return ink;
  }
}
