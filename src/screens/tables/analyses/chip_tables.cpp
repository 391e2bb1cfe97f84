// What the major players, foreign investors, trusts and dealers bought and sold.
#include <algorithm>

#include "application/reference_records.h"
#include "screens/tables/analyses/analyses.h"
#include "screens/tables/base/looks.h"

namespace tables {
namespace {

using namespace code;
using namespace ui;

// The three ways to tell who the major players are.
struct MainForce {
  const char* name;
  int bought, sold, net, buying_cost, selling_cost, paid, received;  // from the start to the end date
  int net_of_days;
};
constexpr MainForce kMainForces[] = {
    {"依張數計算", 0xA8015, 0xA8016, kRangeMainNet, 0xA8204, 0xA8205, 0xA8037, 0xA8038, kRecentNetByLots},
    {"依名次計算", 0xA802F, 0xA8030, 0xA8039, 0xA8206, 0xA8207, 0xA8033, 0xA8034, kRecentNetByRank},
    {"依主力計算", 0xA8031, 0xA8032, 0xA803A, 0xA8208, 0xA8209, 0xA8035, 0xA8036, kRecentNetByShare},
};

const MainForce& ChooseMainForce(TableDescription& table, const TrFuncParam& par) {
  for (const MainForce& force : kMainForces) table.setup.modes.push_back(force.name);
  const MainForce& chosen = kMainForces[std::clamp(par.CalcMode, 0, 2)];
  table.heading = chosen.name;
  return chosen;
}

// Slots and columns 0 to 3: the sums of the market's last 1, 3, 6 and 9 days.
void AddDaySums(TableDescription& table, const TrFuncParam& par, int net, const Ink& ink) {
  constexpr std::pair<int, const char*> kSums[] = {{1, "１日"}, {3, "３日"}, {6, "６日"}, {9, "９日"}};
  for (int slot = 0; const auto& [days, caption] : kSums) {
    table.slots.push_back({net, LastDays(par, days)});
    table.zero_slots.push_back(slot);
    table.columns.push_back({caption, 3.5, slot++, kWhole, ink});
  }
}

// clang-format off
TableDescription Summary(const TableArgs& args) {
  const int range = Since(StartDay(args.par));
  TableDescription table;
  table.setup = {.dates = Dates::Range, .group = true, .day_counts = HighAndLowDays()};
  table.slots = {{kForeignNet, range}, {kTrustNet, range}, {kDealerNet, range}, {kMainNet, range}, {kMarginUsage},
                {kShortToMargin},
                {kClose}, {kHigh}, {kHigh, MeanOver(args.par.MAC_HP)}, {kLow}, {kLow, MeanOver(args.par.MAC_LP)}};
  AddPriceTriple(table);
  table.zero_slots = {0, 1, 2, 3};
  table.columns = {{"外資", 3.5, 0, kWhole},
                  {"投信", 3.5, 1, kWhole},
                  {"自營", 3.5, 2, kWhole},
                  {"主力", 3.5, 3, kWhole},
                  {"資率", 2.5, 4, kCents, MarginUsageInk()},
                  {"券比", 2.5, 5, kCents, ShortToMarginInk()},
                  {"收盤", 2.5, 6},
                  {"最高", 2.5, 7},
                  {MeanHighCaption(args.par), 3, 8, kCents, Fixed(kRed)},
                  {"最低", 2.5, 9},
                  {MeanLowCaption(args.par), 3, 10, kCents, Fixed(kSilver)}};
  return table;
}

TableDescription TelexSummary(const TrFuncParam& par) {
  const int day = LastDays(par, 1);
  TableDescription table;
  table.title = "籌碼分析";
  table.slots = {{kClose}, {kChange}, {kVolume, day}, {kDealerNet, day}, {kForeignNet, day}, {kTrustNet, day},
                {kMainNet, day}, {kMarginChange},
                {kShortChange}, {kAmplitude}, {kChangePercent}};
  AddPriceTriple(table);
  table.zero_slots = {0, 1, 2, 3, 4, 5, 6, 7, 8, 9, 10};
  table.columns = {{"收盤", 3.5, 0},
                  {"漲跌", 3.5, 1},
                  {"量", 3.5, 2, kWhole, Fixed(kLightBlue)},
                  {"自營", 3.5, 3, kWhole},
                  {"外資", 2.5, 4, kWhole},
                  {"投信", 2.5, 5, kWhole},
                  {"主力", 2.5, 6, kWhole},
                  {"資增", 2.5, 7, kWhole},
                  {"券增", 3, 8, kWhole},
                  {"震幅", 2.5, 9, kCents, Fixed(kYellow)},
                  {"漲跌幅", 3, 10}};
  return table;
}

TableDescription MainForceTrades(const TableArgs& args) {
  const TrFuncParam& par = args.par;
  TableDescription table;
  table.setup = {.dates = Dates::Range, .group = true, .day_counts = HighAndLowDays()};
  const MainForce& force = ChooseMainForce(table, par);
  table.slots = {{force.bought}, {force.sold}, {force.net}, {}, {kRangeVolume}, {force.buying_cost},
                {force.selling_cost}, {}, {kShortToMargin}, {kClose}, {kHighAverage, par.MAC_HP},
                {kLowAverage, par.MAC_LP},
                {par.CalcMode == 0 ? kCapital : -1}, {kReference}, {kLimitUp}, {kLimitDown}, {force.paid},
                {force.received}};
  table.derive = [](TrKovaFile& row) {
    F32* const v = row.Values;
    if (row.Info.Market != kMarketIndex) v[3] = Ratio(v[2], v[4], 100);  // the volume of an index is money
    if (HasValues(row, {16, 17})) v[18] = v[16] - v[17];
    v[7] = Ratio(v[18], v[2]);
  };
  table.zero_slots = {0, 1, 2};
  table.display_modes = 2;
  if (par.DisplayMode != 1) {
    table.frame = Frame::Facing;
    table.columns = {{"買進", 3.5, 0, kWhole, Fixed(kRed)},
                    {"賣出", 3.5, 1, kWhole, Fixed(kLightBlue)},
                    {"差額", 3, 2, kWhole, BySign()},
                    {"差率", 2.5, 3, kCents, BySign()}};
    return table;
  }
  table.columns = {{"買進", 3, 0, kWhole, Fixed(kRed)},
                  {"成本", 3, 5, kCents, Fixed(kRed)},
                  {"賣出", 3, 1, kWhole, Fixed(kLightBlue)},
                  {"成本", 3, 6, kCents, Fixed(kLightBlue)},
                  {"差額", 3.5, 2, kWhole, BySign()},
                  {"成本", 3, 7, kCents, Fixed(kRed)},
                  {"比率", 2.5, 3, kCents, Around(0, kFuchsia, kLime, kLime)},
                  {"券比", 2.5, 8, kCents, ShortToMarginInk()},
                  {"收盤", 3, 9},
                  {MeanHighCaption(par), 3, 10, kCents, Fixed(kFuchsia)},
                  {MeanLowCaption(par), 3, 11, kCents, Fixed(kSilver)}};
  return table;
}

TableDescription MainForceChanges(const TableArgs& args) {
  TableDescription table;
  table.setup = {.group = true};
  const int net = ChooseMainForce(table, args.par).net_of_days;
  if (args.telex) {
    table.slots = {{kClose}, {kHigh}, {kLow}, {kChange}};
    table.columns = {{"收盤", 2.5, 0}, {"最高", 3, 1}, {"最低", 3, 2}, {"漲跌", 3, 3}};
  } else {
    table.slots = {{kClose}, {kRangeForeignNet}, {kRangeTrustNet}, {kRangeDealerNet}};
    table.columns = {{"收盤", 2.5, 0}, {"外資", 3, 1, kWhole}, {"投信", 3, 2, kWhole}, {"自營商", 3, 3, kWhole}};
  }
  table.slots.push_back({kVolume, LastDays(args.par, 1)});
  for (const int days : {1, 3, 6, 9, 12}) table.slots.push_back({net, LastDays(args.par, days)});
  table.slots.push_back({});
  AddPriceTriple(table);
  table.zero_slots = {1, 2, 3, 4, 5, 6, 7, 8, 9};
  table.finish = [](TableResult& result) { RankScore(result.rows, {5, 6, 7, 8, 9}, 10, FirstPlace::Smallest); };
  table.columns.insert(table.columns.end(), {{args.telex ? "量" : "成交量", 3, 4, kWhole, Fixed(kLightBlue)},
                                           {"１日", 3, 5, kWhole},
                                           {"３日", 3, 6, kWhole},
                                           {"６日", 3, 7, kWhole},
                                           {"９日", 3, 8, kWhole},
                                           {"１２日", 3.5, 9, kWhole},
                                           {"總分", 2.5, 10, kCents, Fixed(kFuchsia)}});
  return table;
}

TableDescription FacingRange() {
  return {.setup = {.dates = Dates::Range, .group = true}, .frame = Frame::Facing, .facing_grid = 21};
}

TableDescription ForeignTrades(const TrFuncParam& par) {
  const int range = Since(StartDay(par));
  TableDescription table = FacingRange();
  table.slots = {{kForeignBought, range}, {kForeignSold, range}, {kForeignNet, range}, {kCapital}, {kForeignHeldRate}};
  table.zero_slots = {0, 1, 2};
  table.columns = {{"買進", 2.8f, 0, kWhole, Fixed(kRed)},
                  {"賣出", 2.8f, 1, kWhole, Fixed(kLightBlue)},
                  {"差額", 2.9f, 2, kWhole, BySign()},
                  {"股本", 2, 3, kWhole, Fixed(kWhite)},
                  {"持股", 2, 4, kOneDecimal, Fixed(kLime)}};
  return table;
}

TableDescription ForeignChanges(const TrFuncParam& par) {
  TableDescription table;
  AddDaySums(table, par, kForeignNet, {});
  table.slots.insert(table.slots.end(),
                    {{kClose}, {kCapital}, {kForeignHeld}, {kForeignHeldRate}, {kForeignRoom}, {kForeignRoomRate}});
  AddPriceTriple(table);
  table.columns.insert(table.columns.end(), {{"收盤", 2.5, 4},
                                           {"股本", 2.5, 5, kWhole},
                                           {"外資持股", 4, 6, kWhole},
                                           {"持股", 2.5, 7},
                                           {"尚可投資", 4.5, 8, kWhole},
                                           {"比率", 2.5, 9}});
  return table;
}

TableDescription TrustTrades(const TrFuncParam& par) {
  const int range = Since(StartDay(par));
  TableDescription table = FacingRange();
  table.slots = {{kClose}, {kCapital}, {kTrustNet, range}, {}, {kShortToMargin}, {kReference}, {kLimitUp}, {kLimitDown},
                {kVolume, range}};
  table.derive = [](TrKovaFile& row) {
    if (GetRecordValue(row, 8) > 0) row.Values[3] = Ratio(row.Values[2], row.Values[8], 100);
  };
  table.zero_slots = {2};
  table.columns = {{"收盤", 3, 0},
                  {"股本", 2.5, 1, kWhole, Fixed(kLime)},
                  {"買超", 2.5, 2, kWhole, BySign()},
                  {"比率", 2.5, 3, kCents, Around(0, kFuchsia, kLightBlue, kLime)},
                  {"券比", 2, 4, kCents, ShortToMarginInk()}};
  return table;
}

TableDescription InstitutionChanges(const TrFuncParam& par, int net) {
  TableDescription table;
  table.setup = {.group = true, .day_counts = HighAndLowDays()};
  AddDaySums(table, par, net, BySign());
  table.slots.insert(table.slots.end(), {{kShortToMargin}, {kClose}, {kHigh}, {kHigh, MeanOver(par.MAC_HP)}, {kLow},
                                       {kLow, MeanOver(par.MAC_LP)}, {kCapital}});
  AddPriceTriple(table);
  table.columns.insert(table.columns.end(), {{"券比", 2.5, 4, kCents, ShortToMarginInk()},
                                           {"收盤", 2.5, 5},
                                           {"最高", 2.5, 6},
                                           {MeanHighCaption(par), 3, 7, kCents, Fixed(kFuchsia)},
                                           {"最低", 2.5, 8},
                                           {MeanLowCaption(par), 3, 9, kCents, Fixed(kSilver)},
                                           {"股本", 2.5, 10, kWhole, Fixed(kLime)}});
  return table;
}

TableDescription Chips(const TableArgs& args) {
  switch (args.screen) {
    case 10401: return MainForceTrades(args);
    case 10402: return MainForceChanges(args);
    case 10403: return ForeignTrades(args.par);
    case 10404: return ForeignChanges(args.par);
    case 10405: return TrustTrades(args.par);
    case 10406: return InstitutionChanges(args.par, kTrustNet);
    case 10407: return InstitutionChanges(args.par, kDealerNet);
    default: return args.telex ? TelexSummary(args.par) : Summary(args);
  }
}
// clang-format on

}  // namespace

TableDescription ChipTable(const TableArgs& args) {
  TableDescription table = Chips(args);
  AskLastKnownBalances(table, args.par);
  table.setup.stored_day = true;
  return table;
}

}  // namespace tables
