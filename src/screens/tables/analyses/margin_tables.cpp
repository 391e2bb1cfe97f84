// Margin balances, day trades and popularity between two dates.
#include "screens/tables/analyses/analyses.h"
#include "screens/tables/base/looks.h"

namespace tables {
namespace {

using namespace code;
using namespace ui;

struct Credit {
  const char* heading;
  std::string letter;
  const char *sides_caption, *share_caption;
  int balance, opened, closed, usage;
};

// clang-format off
Credit ChooseCredit(TableDescription& table, const TrFuncParam& par) {
  const Credit credit = par.CalcMode == 1 ? Credit{"融券", "券", "賣買比", "券賣比", kShortBalance, kShortSold,
                                                   kShortBought, kShortUsage}
                                          : Credit{"融資", "資", "買賣比", "資買比", kMarginBalance, kMarginBought,
                                                   kMarginSold, kMarginUsage};
  table.setup = {.dates = Dates::RangeFromDayBefore, .group = true, .modes = {"融　資", "融　券"}};
  table.heading = credit.heading;
  return credit;
}

// Balances are compared with those of the start date, or for a single day with those of the day before.
Slot CompareWith(int balance, const TrFuncParam& par) {
  const TrDateW start = StartDay(par);
  return {balance, LastKnownOn(start < TGxDTU::DateWordOf(par.DateEnd) ? start : MarketDay(par.DateEnd, 1))};
}

TableDescription Balances(const TableArgs& args) {
  const int range = Since(StartDay(args.par));
  TableDescription table;
  const Credit credit = ChooseCredit(table, args.par);
  table.slots = {{}, {}, {credit.balance}, {}, {}, {credit.usage}, {kShortToMargin}, {kDayTrades, range},
                {kVolume, range}, {kCapital}, {code::kMarginMarks}, CompareWith(credit.balance, args.par), {},
                {credit.opened, range}, {credit.closed, range}};
  table.derive = [](TrKovaFile& row) {
    F32* const v = row.Values;
    Compare(row, 11, 2, 0);
    if (HasValues(row, {13, 14})) v[3] = Ratio(v[13], v[14], 100);
    if (HasValues(row, {13, 2})) v[4] = Ratio(v[13], v[2], 100);
  };
  table.zero_slots = {7, 8};
  const Ink lots = Around(0, kYellow, kLime, kAqua);
  table.columns = {{credit.letter + "增量", 3, 0, kWhole, lots},
                  {credit.letter + "增率", 3, 1, kCents, BySign()},
                  {credit.letter + "餘額", 3.5, 2, kWhole, lots},
                  {credit.sides_caption, 3, 3, kCents, Around(0, kLightBlue, kLime, kLightBlue)},
                  {credit.share_caption, 3, 4, kCents, Fixed(kRed)},
                  {credit.letter + "率", 2.5, 5, kCents, MarginUsageInk()},
                  {"券比", 2.5, 6, kCents, ShortToMarginInk()},
                  {"當沖量", 3, 7, kWhole, Fixed(kLime)},
                  {"成交量", 3.5, 8, kWhole, Fixed(kAqua)},
                  {"股本", 2.5, 9, kWhole, Fixed(kLime)},
                  {"信用別", 3, 10}};
  return table;
}

TableDescription BalanceChanges(const TableArgs& args) {
  const TrDateW start = StartDay(args.par);
  TableDescription table;
  const Credit credit = ChooseCredit(table, args.par);
  table.slots = {{kClose, LastKnownOn(start)}, {credit.balance, LastKnownOn(start)}, {kClose}, {credit.balance}, {}, {},
                {kVolume, MeanSince(start)}, {}, {credit.usage}, {kShortToMargin}, {code::kMarginMarks}};
  AddPriceTriple(table, {.parameter = LastKnownOn(start)});
  AddPriceTriple(table);
  table.slots.push_back(CompareWith(credit.balance, args.par));
  table.derive = [](TrKovaFile& row) {
    Compare(row, 17, 3, 4);
    row.Values[7] = Ratio(row.Values[3], row.Values[6]);
  };
  table.columns = {{"前收盤", 3, 0, kCents, Price(11)},
                  {"前餘額", 3.5, 1, kWhole, Fixed(kLightBlue)},
                  {"後收盤", 3, 2, kCents, Price(14)},
                  {"後餘額", 3.5, 3, kWhole, Fixed(kSilver)},
                  {"增加量", 3, 4, kWhole, BySign()},
                  {"增率", 2.5, 5, kCents, Around(0, kFuchsia, kLightBlue, kLime)},
                  {"均量", 3, 6, kWhole, Fixed(kYellow)},
                  {"餘/量", 3, 7, kCents, Around(0, kLightBlue, kLime, kAqua)},
                  {credit.letter + "率", 2.5, 8, kCents, MarginUsageInk()},
                  {"券比", 2.5, 9, kCents, ShortToMarginInk()},
                  {"信用別", 3, 10}};
  return table;
}

TableDescription DayTrades(const TableArgs& args) {
  const int first = OfDay(StartDay(args.par)), last = OfDay(TGxDTU::DateWordOf(args.par.DateEnd));
  TableDescription table;
  table.setup = {.dates = Dates::RangeFromDayBefore, .group = true};
  table.slots = {{kDayTrades, first}, {kDayTradeRate, first}, {kDayTrades, last}, {kDayTradeRate, last}, {}, {},
                {kShortBalance}, {kMarginBalance}, {kMarginUsage}, {kShortToMargin}, {code::kMarginMarks}};
  table.zero_slots = {0, 1, 2, 3};
  table.finish = [](TableResult& result) {
    for (TrKovaFile& row : result.rows) Compare(row, 0, 2, 4);
  };
  const Ink rate = Around(30, kRed, kYellow, kRed);
  table.columns = {{CompactDate(args.par.DateStart), 3, 0, kWhole, Fixed(kLime)},
                  {"比率%", 2.5, 1, kCents, rate},
                  {CompactDate(args.par.DateEnd), 3, 2, kWhole, Fixed(kLime)},
                  {"比率%", 2.5, 3, kCents, rate},
                  {"增加量", 3, 4, kWhole, BySign()},
                  {"增加率", 3, 5, kCents, BySign()},
                  {"券餘額", 3.5, 6, kWhole, Fixed(kLightBlue)},
                  {"資餘額", 4, 7, kWhole, Fixed(kSilver)},
                  {"資率", 2.5, 8, kCents, MarginUsageInk()},
                  {"券比", 2.5, 9, kCents, ShortToMarginInk()},
                  {"信用別", 3, 10}};
  return table;
}

TableDescription Popularity() {
  TableDescription table;
  table.setup = {.dates = Dates::Range, .group = true};
  table.slots = {{kRangeForeignNet}, {kRangeTrustNet}, {kRangeMainNet}, {kMainStrength}, {kPopularity, 5}, {},
                {kQingchuan100, 13}, {kSongtao, 13}, {kQingchuanRb, 5}, {kMarginUsage}, {kShortToMargin}};
  table.zero_slots = {0, 1, 2, 3, 6, 7, 8};
  table.finish = [](TableResult& result) { RankScore(result.rows, {0, 1, 2, 3, 4}, 5, FirstPlace::Smallest); };
  table.columns = {{"外資", 4, 0, kWhole, BySign()},
                  {"投信", 4, 1, kWhole, BySign()},
                  {"主力", 4, 2, kWhole, BySign()},
                  {"強弱", 2.5, 3, kCents, BySign()},
                  {"人氣", 2.5, 4, kCents, Around(50, kYellow, kLime, kLime)},
                  {"總分", 2.5, 5, kOneDecimal, Around(80, kRed, kFuchsia, kLime)},
                  {"晴川", 3, 6, kOneDecimal, BySign()},
                  {"松濤", 2.5, 7, kCents, FuchsiaScale()},
                  {"RB值", 2.5, 8, kOneDecimal, BySign()},
                  {"資率", 2.5, 9, kCents, MarginUsageInk()},
                  {"券比", 2.5, 10, kCents, Around(30, kRed, kYellow, kLime)}};
  return table;
}

TableDescription Margins(const TableArgs& args) {
  switch (args.screen) {
    case 10408: return Balances(args);
    case 10409: return BalanceChanges(args);
    case 10410: return DayTrades(args);
    default: return Popularity();
  }
}
// clang-format on

}  // namespace

TableDescription MarginTable(const TableArgs& args) {
  TableDescription table = Margins(args);
  AskLastKnownBalances(table, args.par);
  table.setup.stored_day = true;
  return table;
}

}  // namespace tables
