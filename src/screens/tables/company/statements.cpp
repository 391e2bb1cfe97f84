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
using namespace ui;
constexpr Color kYear = StatementCell::kYear, kSign = StatementCell::kSign, kHalf = StatementCell::kHalf,
                kTurns = StatementCell::kTurns;
constexpr int kProfits = 0x13000, kAssets = 0x14000, kRevenue = 0x15000, kEarnings = 0x16000, kDividends = 0x17000,
              kMeetings = 0x18000;
constexpr int kFromEarnings = 0x18003, kFromReserves = 0x18004, kStockDividend = 0x18005;
constexpr std::size_t kAddressColumns = sizeof(TrFundMeeting::Address[0]);

const std::vector<Statement>& Statements() {
  // clang-format off
  static const std::vector<Statement> all = {
      {10213, {kProfits}, {3, 3.5, 4, 3, 4, 3, 4, 4, 4, 3.5},
       {{kProfits, "日期", "單位", kYear}, {0x13015, "營收", "億", kYear}, {0x13014, "營業毛利", "億", kYear},
        {0x13019, "毛利率", "％"}, {0x1301B, "營業利益", "億"}, {0x1301C, "營利率", "％"}, {0x13018, "業外收入", "億"},
        {0x13016, "稅前盈餘", "億"}, {0x1301D, "稅後盈餘", "億"}, {0x13017, "稅後EPS", "元"}},
       {{3, "%", "毛利率　", 9, "EPS"}, {6, "(億)", "業外收入"}, {8, "(億)", "稅後盈餘"}}},
      {10214, {kAssets}, {3, 5, 5, 5, 4.5, 4.5, 4.5, 4.5},
       {{kAssets, "日期", "單位", kYear}, {0x14016, "資產總額", "億", kRed}, {0x14017, "負債總額", "億", kAqua},
        {0x14011, "負債比率", "％", kHalf}, {0x14012, "資本公積", "億", kYellow}, {0x14013, "保留盈餘", "億"},
        {0x14019, "期末股本", "億", kWhite}, {0x14014, "每股淨值", "元"}}},
      {10215, {kAssets}, {3, 4, 4, 4, 4, 4, 4, 4, 5},
       {{kAssets, "日期", "單位", kYear},
        {0x14001, "流動資產", "億", kYellow, Blank}, {0x14002, "固定資產", "億", kLime, Blank},
        {0x14003, "長期投資", "億", kWhite, Blank}, {0x14005, "流動負債", "億", kYellow, Blank},
        {0x14006, "長期負債", "億", kLime, Blank}, {0x14012, "資本公積", "億", kYellow, Blank},
        {0x14018, "股東權益", "億", kWhite, Blank}, {0x14019, "期末股本", "億", kLime, Blank},
        {0x14016, "資產總額", "億", kRed, Blank, 1, 3}, {0x14017, "負債總額", "億", kAqua, Blank, 1, 4},
        {0x14011, "負債比率", "％", kWhite, Blank, 1, 5}, {0x14013, "保留盈餘", "億", kLime, Blank, 1, 6},
        {0x14014, "每股淨值", "元", kWhite, Blank, 1, 8}}},
      {10216, {kRevenue}, {3, 5, 5, 6, 5, 6, 6},
       {{kRevenue, "日期", "單位", kYear}, {0x1500A, "單月營收", "億", kYear, Blank},
        {0x1500E, "較上月", "％", kSign, Blank}, {0x1500D, "較去年同期", "％", kSign, Blank},
        {0x1500B, "累計營收", "億", kYear, Blank}, {0x1500C, "較去年同期", "％", kSign, Blank},
        {0x13013, "稅前EPS", "％", kSign, Blank}},
       {{1, "(億)", "單月營收", 3, "成長率"}, {4, "(億)", "累計營收", 5, "成長率"}}, 4},
      {10217, {kRevenue, kEarnings, kAssets}, {3, 5, 5, 5, 5, 5, 4, 4},
       {{kRevenue, "日期", "單位", kYear}, {0x1500B, "累計營收", "億", kYear, Blank}, {0x16007, "累計盈餘", "億"},
        {0x16008, "較去年同期", "％(盈餘)", kSign, Blank}, {0x13019, "毛利率", "％", kSign, Blank},
        {0x1301A, "股東報酬率", "％", kSign, Blank}, {0x14014, "每股淨值", "元", kYear, Blank},
        {0x13013, "稅前EPS", "元"}},
       {{2, "(億)", "累計盈餘", 3, "成長率"}, {7, "(元)", "稅前ＥＰＳ"}}},
      {10218, {kRevenue, kProfits, kAssets}, {2.5, 3.5, 3, 3, 4, 3.5, 3, 4, 4, 3, 2.5},
       {{kRevenue, "日 期", "單位", kYear}, {0x1500A, "月營收", "億", kSign, Blank},
        {0x1500E, "上月比", "％", kSign, Blank}, {0x1500D, "去年比", "％", kSign, Blank}, {0x16007, "累計盈餘", "億"},
        {0x13013, "稅前EPS", "元"}, {0x14011, "負債比", "％", kSign, Blank}, {0x14012, "資本公積", "億", kSign, Blank},
        {0x14013, "保留盈餘", "億", kSign, Blank}, {0x13018, "業外", "億", kSign, Blank},
        {0x14014, "淨值", "元", kSign, Blank}}},
      {10219, {kDividends}, {4, 5, 5, 5, 5.5, 6, 5.5},
       {{kDividends, "日　期", "單位", kTurns}, {0x17001, "現金股息", "元/仟股", kTurns, Shown, 1000},
        {0x17002, "無償配股", "股/仟股", kTurns, Shown, 100}, {0x17006, "合計股利", "元/股", kWhite},
        {0x17003, "有償認股", "股/仟股", kAqua, Shown, 10}, {0x17004, "有償認股價", "元/股", kAqua},
        {0x17005, "增資金額", "億", kWhite}}},
      {10220, {kMeetings}, {4, 5, 6, 6, 6, 6},
       {{kMeetings, "日　期", "單位", kSilver}, {0x18002, "預計配息", "元/仟股", kYellow, Shown, 1000},
        {kFromEarnings, "預計盈餘配股", "股/仟股", kFuchsia, Shown, 100},
        {kFromReserves, "預計公積配股", "股/仟股", kAqua, Shown, 100},
        {kStockDividend, "預計總配股", "股/仟股", kWhite, Shown, 100}, {0x18006, "預計總股利", "元/仟股", kYellow},
        {kMeetingAddress, "股東會地址", "", kLime, Shown, 1, 0}}},
  };
  // clang-format on
  return all;
}

DatedValues Figures(const TrFUNDDATA& fund, int code) {
  if (code != kStockDividend) return GetArrayOfFundDataRaw_Calc(fund, code);
  DatedValues sum = Figures(fund, kFromEarnings);
  const DatedValues more = Figures(fund, kFromReserves);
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

bool Statement::ByDay() const { return families[0] >= kDividends; }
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
