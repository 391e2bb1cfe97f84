// Stocks ranked by a statistic of a range of days.
#include <algorithm>

#include "application/ToKOVA.h"
#include "indicators/formulas/TGxSOC.h"
#include "screens/tables/analyses/analyses.h"
#include "screens/tables/base/looks.h"

namespace tables {
namespace {

using namespace code;
using namespace ui;

// clang-format off
TableDescription FacingRanking() {
  return {.setup = {.dates = Dates::RangeFromDayBefore, .group = true}, .zero_slots = {0, 1}, .frame = Frame::Facing,
          .facing_grid = 21};
}

// Two figures in slots 0 and 1, what is ranked in slot 2, and the close.
TableDescription BesideClose(std::vector<Slot> slots, Column first, Column second, const char* ranked) {
  TableDescription table = FacingRanking();
  table.slots = std::move(slots);
  table.slots.push_back({kClose});
  AddPriceTriple(table);
  table.columns = {std::move(first), std::move(second), {ranked, 3, 2, kCents, FuchsiaScale()}, {"收盤", 2.5, 3}};
  return table;
}

TableDescription PriceChange(const TrFuncParam& par) {
  TableDescription table = FacingRanking();
  table.slots = {{kStartClose}, {kEndClose}, {kCloseGrowth}, {kPretaxEps},
                {kStartReference}, {kStartLimitUp}, {kStartLimitDown}, {kEndReference}, {kEndLimitUp}, {kEndLimitDown}};
  table.columns = {{CompactDate(par.DateStart), 3.5, 0, kCents, Price(4)},
                  {CompactDate(par.DateEnd), 3.5, 1, kCents, Price(7)},
                  {"漲幅", 2.5, 2, kCents, FuchsiaScale()},
                  {"前EPS", 3, 3, kCents, BySign()}};
  return table;
}

TableDescription VolumeChange(const TrFuncParam& par) {
  return BesideClose({{kStartVolume}, {kEndVolume}, {kVolumeGrowth}},
                     {CompactDate(par.DateStart), 3.5, 0, kWhole, Fixed(kAqua)},
                     {CompactDate(par.DateEnd), 3.5, 1, kWhole, Fixed(kYellow)}, "增幅");
}

TableDescription Amplitude(const TrFuncParam& par) {
  const int range = Since(StartDay(par));
  TableDescription table = BesideClose({{kHighestHigh, range}, {kLowestLow, range}, {}},
                                {"最高", 3.5, 0, kCents, Fixed(kAqua)},
                               {"最低", 3.5, 1, kCents, Fixed(kYellow)}, "震幅");
  table.zero_slots.clear();
  table.derive = [](TrKovaFile& row) {
    if (GetRecordValue(row, 0) > 0 && GetRecordValue(row, 1) > 0)
      row.Values[2] = Ratio(row.Values[0] - row.Values[1], row.Values[1], 100);
  };
  return table;
}

TableDescription Turnover() {
  constexpr double kLotsOfCapital = 10000;  // for each 億
  TableDescription table = BesideClose({{kRangeVolume}, {kCapital}, {}}, {"成交量", 3.5, 0, kWhole, Fixed(kAqua)},
                     {"股本", 3.5, 1, kCents, Fixed(kSilver)}, "周轉");
  table.derive = [](TrKovaFile& row) {
    if (const auto capital = GetRecordValue(row, 1); capital > 0)
      row.Values[2] = Ratio(GetRecordValue(row, 0).value_or(0), *capital * kLotsOfCapital, 100);
  };
  return table;
}

TableDescription LotsPerTrade() {
  TableDescription table;
  table.setup.stored_day = true;  // the feed does not count trades
  table.slots = {{kRecentLotsPerTrade, 1}, {kRecentLotsPerTrade, 3}, {kRecentLotsPerTrade, 6}, {kRecentLotsPerTrade, 9},
                 {}, {kClose}, {kRise, 3}, {kCapital}, {kMarginUsage},
                {kShortToMargin}, {kDebtRatio}, {kNetValue}, {kPretaxEps}};
  AddPriceTriple(table);
  table.needed_slots = {0, 1, 2, 3};
  table.finish = [](TableResult& result) {
    for (TrKovaFile& row : result.rows)
      row.Values[4] = static_cast<float>(TrendScore(row.Values[0], row.Values[1], row.Values[2], row.Values[3]));
  };
  table.columns = {{"１日", 2, 0, kCents, Fixed(kYellow)},
                  {"３日", 2, 1, kCents, Fixed(kAqua)},
                  {"６日", 2, 2, kCents, Fixed(kLime)},
                  {"９日", 2, 3, kCents, Fixed(kRed)},
                  {"評分", 2, 4, kWhole, BySign()},
                  {"收盤價", 3, 5},
                  {"３漲幅", 2.5, 6, kCents, BySign()},
                  {"股本", 3, 7, kWhole, Fixed(kSilver)},
                  {"資用率", 3, 8, kCents, MarginUsageInk()},
                  {"券資比", 3, 9, kCents, ShortToMarginInk()},
                  {"負債比", 3, 10, kCents, DebtRatioInk()},
                  {"淨值", 2.5, 11, kCents, Around(0, kFuchsia, kAqua, kFuchsia)},
                  {"前EPS", 2.5, 12, kCents, BySign()}};
  return table;
}

constexpr struct { const char* caption; double ratio; Color color; float width = 2.5; } kGoldenLevels[] = {
    {"0.191", 0.191, kAqua},    {"0.382", 0.382, kLightBlue}, {"0.5", 0.5, kRed}, {"0.618", 0.618, kLime},
    {"0.809", 0.809, kWhite},   {"1.191", 1.191, kFuchsia},   {"1.382", 1.382, kYellow}, {"1.5", 1.5, kRed},
    {"1.618", 1.618, kYellow},  {"1.809", 1.809, kFuchsia, 3}};
// clang-format on

TableDescription GoldenSection(const TrFuncParam& par) {
  constexpr int kFirstLevel = 2;
  TableDescription table;
  table.setup = {.dates = Dates::RangeFromDayBefore, .group = true};
  table.slots = {{kClose}};
  table.slots.resize(kFirstLevel + std::size(kGoldenLevels));
  AddPriceTriple(table);
  table.derive = [start = par.DateStart, end = par.DateEnd](TrKovaFile& row) {
    const std::string id = Trim(row.Info.Code.str());
    const auto days = [&](int price) {
      return KOVA().GetFormulaSeries(TGxSOC::BuildCode(price, 0, id), 0, id, start, end);
    };
    const auto span = SpanOf(days(kLow), days(kHigh));
    if (!span) return;
    const double height = static_cast<double>(span->high) - span->low;
    row.Values[1] = static_cast<float>(height);
    for (int slot = kFirstLevel; const auto& level : kGoldenLevels)
      row.Values[slot++] = static_cast<float>(height * level.ratio + span->low);
  };
  table.needed_slots = {0, 1};
  table.columns = {{"收盤價", 3.5, 0}, {"高低差", 3.5, 1, kCents, Fixed(kSilver)}};
  for (int slot = kFirstLevel; const auto& level : kGoldenLevels)
    table.columns.push_back({level.caption, level.width, slot++, kCents, Fixed(level.color)});
  return table;
}

// clang-format off
TableDescription Ranking(const TableArgs& args) {
  switch (args.screen) {
    case 10422: return PriceChange(args.par);
    case 10423: return VolumeChange(args.par);
    case 10424: return Amplitude(args.par);
    case 10425: return Turnover();
    case 10426: return LotsPerTrade();
    default: return GoldenSection(args.par);
  }
}
// clang-format on

}  // namespace

TableDescription RankingTable(const TableArgs& args) {
  TableDescription table = Ranking(args);
  table.heading = "指標排序";
  return table;
}

int TrendScore(float one, float three, float six, float nine) {
  if (six > nine) return three <= six ? 1 : one <= three ? 2 : 3;
  if (six < nine) return three >= six ? -1 : one >= three ? -2 : -3;
  return 0;
}

std::optional<PriceSpan> SpanOf(const TArrayOfSingle& lows, const TArrayOfSingle& highs) {
  std::optional<float> low, high;
  for (const float price : lows)
    if (HasValue(price) && price != 0) low = std::min(price, low.value_or(price));
  for (const float price : highs)
    if (HasValue(price)) high = std::max(price, high.value_or(price));
  if (!low || !high) return {};
  return PriceSpan{*low, *high};
}

}  // namespace tables
