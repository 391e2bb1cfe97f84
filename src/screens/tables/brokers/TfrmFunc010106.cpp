#include "screens/tables/brokers/TfrmFunc010106.h"

#include <algorithm>

#include "application/live/BrokerDay.h"
#include "records/layouts/list_records.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"
#include "screens/tables/base/table_rules.h"
#include "screens/tables/brokers/TfrmFunc010302.h"
#include "screens/tables/brokers/broker_sums.h"

using namespace tables;

namespace {

constexpr int kBrokerNameColumn = -5, kBrokerCodeColumn = -4;  // as which a result is sorted by its two texts

std::string BrokerOf(const TrKovaFile& row) { return row.BrokerText().Code.str(); }
std::string BrokerNameOf(const TrKovaFile& row) { return row.BrokerText().Name.str(); }

TArrayOfString FourDigitStocks() {
  TArrayOfString ids;
  for (const TrStkInfoRec& stock : KOVA().Stocks())
    if (std::string id = Trim(stock.StockID.str()); id.size() == 4) ids.push_back(std::move(id));
  return ids;
}

}  // namespace

TfrmFunc010106::TfrmFunc010106(TfrmBaseChild& child, int number) : TfrmFunc010100(child, number) {
  LinkScreen = DoubleClickScreen = kBrokerChartScreen;
}

TableDescription TfrmFunc010106::Describe(const TableArgs& args) {
  using namespace hot_slots;
  const TArrayOfString modes = {"依總額順序 ", "依差額順序 ", "依買進順序 ", "依賣出順序 "};
  const auto mode = static_cast<std::size_t>(args.par.CalcMode);
  return {
      .setup = {.date_family = family::kBrokers, .modes = modes},
      .period = 0,
      .stocks = FourDigitStocks,
      .slots = {{code::kBrokerBought},
                {code::kBrokerSold},
                {code::kBrokerTotal},
                {code::kBrokerNet},
                {code::kVolume},
                {},
                {code::kBrokerBuyPrice},
                {code::kBrokerSellPrice}},  // only for their looks
      .heading = mode < modes.size() ? Trim(modes[mode]) : "",
      .lead = {{"編號", 2, kRowNumberColumn},
               {"證券名", 4, kNameColumn},
               {.caption = "券商名稱",
                .width = 4,
                .slot = kBrokerNameColumn,
                .ink = Fixed(ui::kAqua),
                .text = BrokerNameOf},
               {.caption = "代碼", .width = 2.5, .slot = kBrokerCodeColumn, .text = BrokerOf}},
      .columns = {{"買進量", 3.5, kBought, kNoDecimals, Fixed(ui::kRed)},
                  {"賣出量", 3.5, kSold, kNoDecimals, Fixed(ui::kAqua)},
                  {"總額", 4, kTotal, kNoDecimals, Fixed(ui::kYellow)},
                  {"差額", 3.5, kNet, kNoDecimals},
                  {"成交量", 3.5, kVolume, kNoDecimals, Fixed(ui::kSilver)},
                  {"比率%", 3.5, kShare, kTwoDecimals, Fixed(ui::kFuchsia)},
                  {"買進價", 3, kBuyPrice, kTwoDecimals, Fixed(ui::kRed)},
                  {"賣出價", 3, kSellPrice, kTwoDecimals, Fixed(ui::kAqua)}},
  };
}

TrDateW TfrmFunc010106::GetDataDate() { return KOVA().LastBrokerDate(); }

ResultFile TfrmFunc010106::FuncDataFile_New_Stock(const TrCalcFilePar& par) {
  constexpr int kBatch = 160;
  const TArrayOfString ids = Func_GetActiveStockIdList();
  const int count = static_cast<int>(ids.size());
  HotTrades hot(par.CalcMode);
  for (int first = 0; first < count; first += kBatch) {
    const TArrayOfString batch(ids.begin() + first, ids.begin() + std::min(first + kBatch, count));
    const std::string name = ToKOVA::FormatCodeName(batch[0], " ", KOVA().GetSecuInfo(batch[0]).Name.str());
    if (!ShowProgress({}, Format("%s[%d/%d]", name, first + 1, count), (first + 1) * 100 / count)) return {};
    const TArrayOfSingle bars = GetCodeValues({code::kDate, code::kVolume}, {}, batch, par, "");
    for (std::size_t i = 0; i < batch.size(); ++i) {
      const float date = bars[2 * i], volume = bars[2 * i + 1];
      if (!IsOfDay(date, par.DateEnd) || !HasValue(volume) || volume < HotTrades::kLeastVolume) continue;
      const auto day = Gateway::zGetBrkDataFileRec(batch[i], TGxDTU::DateWordOf(par.DateEnd));
      if (!day || day->record.Date != TGxDTU::DateWordOf(par.DateEnd)) continue;
      const TrSecuInfo stock = KOVA().GetSecuInfo(batch[i]);
      for (std::size_t broker = 0; broker < std::min(day->codes.size(), std::size(day->record.Items)); ++broker)
        hot.Offer(stock, volume, day->codes[broker], day->record.Items[broker]);
    }
  }
  return MakeResult(InitFuncDataHeader(par), hot.Rows([](const std::string& broker) {
    return KOVA().GetBrokerName(broker, NameSpacing::Spaced);
  }));
}

void TfrmFunc010106::ExportToChild(int index) {
  ExportStockIds(index);
  Child.SecondList.clear();
  for (int i = 0; const TrKovaFile* const row = RecordAt(i); ++i) Child.SecondList.push_back(BrokerOf(*row));
  Child.SecondPosition = index;
  if (const TrKovaFile* const row = RecordAt(index)) Child.SetSecondID(BrokerOf(*row));
}
