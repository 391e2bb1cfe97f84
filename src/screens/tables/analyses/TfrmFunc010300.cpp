#include "screens/tables/analyses/TfrmFunc010300.h"

#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"

using namespace tables;

TfrmFunc010300::TfrmFunc010300(TfrmBaseChild& child, int number) : TfrmFunc010400(child, number) {
  LinkScreen = DoubleClickScreen = kBrokerChartScreen;
}

void TfrmFunc010300::InitDefaultParams() {
  TfrmFunc010400::InitDefaultParams();
  if (KOVA().FindBrokerName(Child.SecondID())) SetScreenBroker(Child.SecondID());
}

// clang-format off
TableDescription TfrmFunc010300::Describe(const TableArgs& args) {
  using namespace code;
  using namespace ui;
  const TrFuncParam& par = args.par;
  const bool detailed = par.DisplayMode == 1;
  TableDescription table;
  table.setup = {.dates = Dates::Range, .date_family = family::kBrokers, .day_counts = HighAndLowDays(detailed)};
  table.stocks = AllStocks;
  table.stamp = GetBrokerName(par);  // a list of brokers keeps its code when its members change
  table.slots = {{kRangeBrokerBought}, {kRangeBrokerSold}, {kRangeBrokerNet}, {kRangeBrokerNetShare},
                 {kRangeBrokerBuyPrice}, {kRangeBrokerSellPrice}, {kRangeBrokerLockedShare}, {kClose},
                {kHighAverage, par.MAC_HP}, {kLowAverage, par.MAC_LP}, {kCapital}};
  AddPriceTriple(table);
  table.zero_slots = {0, 1, 2};  // else the stocks without broker figures would lead the table of the sales
  table.display_modes = 2;
  table.code = par.laBroker;
  table.heading = TGxU::StripSpaces(KOVA().GetBrokerName(par.laBroker));
  if (!detailed) {
    table.frame = Frame::Facing;
    table.columns = {{"買進", 3, 0, kWhole, Fixed(kRed)},
                    {"賣出", 3, 1, kWhole, Fixed(kLightBlue)},
                    {"差額", 4, 2, kWhole, BySign()},
                    {"差率%", 2.5, 3, kCents, BySign()}};
    return table;
  }
  table.columns = {{"買進", 3.5, 0, kWhole, Fixed(kRed)},
                  {"成本", 2.5, 4, kCents, Fixed(kRed)},
                  {"賣出", 3.5, 1, kWhole, Fixed(kLightBlue)},
                  {"成本", 2.5, 5, kCents, Fixed(kLightBlue)},
                  {"差額", 3.5, 2, Signed(kWhole), BySign()},
                  {"差率%", 3, 3, kCents, BySign()},
                  {"鎖定率", 3, 6, kCents, BySign()},
                  {"收盤", 2.5, 7},
                  {MeanHighCaption(par), 3, 8, kCents, Fixed(kFuchsia)},
                  {MeanLowCaption(par), 3, 9, kCents, Fixed(kLime)},
                  {"股本", 2.5, 10, kCents, Fixed(kWhite)}};
  return table;
}
// clang-format on

void TfrmFunc010300::DoKeyPress(char32_t& character) {
  if (character < U'0' || character > U'9') return;
  const auto broker = SelectBroker(std::string(1, static_cast<char>(std::exchange(character, 0))));
  if (!broker) return;
  SetScreenBroker(*broker);
  Cancelled = false;
  DoReload(Reload::Reset);
}

void TfrmFunc010300::ExportToChild(int index) {
  ExportStockIds(index);
  Child.SetSecondID(Param.laBroker);
}
