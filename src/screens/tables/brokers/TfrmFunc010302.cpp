#include "screens/tables/brokers/TfrmFunc010302.h"

#include <algorithm>

#include "application/ToCustBrkMgr.h"
#include "application/TolStkGrpMgr.h"
#include "dialogs/ToDlgUtil.h"
#include "dialogs/popups/TfrmDlgDrawMessage.h"
#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"
#include "screens/tables/base/table_rules.h"
#include "screens/tables/brokers/broker_sums.h"

using namespace tables;
using namespace broker_slots;

namespace {

Column BrokerNameColumn() {
  constexpr int kLastListId = 699;
  return {.caption = "券商名稱",
          .width = 4,
          .slot = kNameColumn,
          .ink =
              [](const TrKovaFile& row, float) {
                const int number = ParseInt(row.Info.Code.str(), -1);
                return CellColors{number >= 0 && number <= kLastListId ? ui::kAqua : ui::kYellow};
              },
          .text = [](const TrKovaFile& row) { return TGxU::SpaceOutCode(row.Info.Name.str()); }};
}

ColumnList FacingColumns(int lots) {
  return {{"買進", 3, kBought, lots, Fixed(ui::kRed)},
          {"賣出", 3, kSold, lots, Fixed(kLightBlue)},
          {"差額", 3, kNet, lots, BySign()},
          {"比率%", 2.5, kNetShare, kTwoDecimals, BySign()}};
}

ColumnList DetailColumns(int lots) {
  return {{"買進", 3, kBought, lots, Fixed(ui::kRed)},
          {"成本", 2.5, kBuyCost, kTwoDecimals, Fixed(ui::kRed)},
          {"賣出", 3, kSold, lots, Fixed(kLightBlue)},
          {"成本", 2.5, kSellCost, kTwoDecimals, Fixed(kLightBlue)},
          {"差額", 3, kNet, lots, BySign()},
          {"3買成本", 3.5, kRecentBuyCost, kTwoDecimals, Fixed(ui::kRed)},
          {"3賣成本", 3.5, kRecentSellCost, kTwoDecimals, Fixed(kLightBlue)},
          {"3日", 2.5, kNet3, lots, BySign()},
          {"6日", 2.5, kNet6, lots, BySign()},
          {"9日", 3, kNet9, lots, BySign()},
          {"總分", 2.5, kScore, kTwoDecimals, Fixed(ui::kFuchsia)}};
}

// One for each entry of the broker table. None: the security has no broker data up to the end of the range.
std::vector<BrokerSums> SumBrokers(const TrFuncParam& par) {
  const TArrayOfSingle dates = KOVA().GetSeriesRange(family::kBrokers, 0, par.laStock).dates;
  const BrokerSpan span = SpanOfRange(dates, TGxDTU::DateWordOf(par.DateStart), TGxDTU::DateWordOf(par.DateEnd));
  if (span.days < 1) return {};
  const auto date = [&](int back) { return AsDateTime(dates[static_cast<std::size_t>(span.first + back)]); };
  const auto data = Gateway::GetBrokerDataList(
      par.laStock, 0, {code::kBrokerBuyPrice, code::kBrokerSellPrice, code::kBrokerBought, code::kBrokerSold},
      date(span.days - 1), date(0));
  if (!data) return {};
  std::vector<BrokerSums> sums(data->codes.size());
  for (int back = 0; const TArraysOfSingle& day : data->values) {
    for (std::size_t broker = 0; broker < sums.size(); ++broker) {
      const auto field = [&](std::size_t i) { return broker < day[i].size() ? day[i][broker] : kNoValue; };
      sums[broker].AddDay(back, span.range_days, {field(0), field(1), field(2), field(3)});
    }
    ++back;
  }
  return sums;
}

std::optional<float> AskFigure(ui::Form& owner, const char* caption, const char* prompt) {
  std::string text;
  if (!ToDlgUtil::AskNumber(&owner, {caption, prompt}, text)) return {};
  const float figure = TGxU::TextToFloat(Trim(text));
  return HasValue(figure) && figure > 0 ? std::optional(figure) : std::nullopt;
}

struct Tleh010302 : Tleh010400 {
  using Tleh010400::Tleh010400;
  ui::Color GetTitleColor(int cell, const std::string& text) override {
    return cell < 2 ? GetStockColor({}) : Tleh010400::GetTitleColor(cell, text);
  }
  void OpenStockId(const std::string& broker) override {
    Child.SetSecondID(broker);
    Child.FollowStkID(Screen.Param.laStock);
  }
};

}  // namespace

TfrmFunc010302::TfrmFunc010302(TfrmBaseChild& child, int number) : TfrmFunc010400(child, number) {
  LinkScreen = DoubleClickScreen = kBrokerChartScreen;
}

TableDescription TfrmFunc010302::Describe(const TableArgs& args) {
  const std::string& id = args.par.laStock;
  const bool detailed = args.par.DisplayMode == 1;
  const int lots = KOVA().Groups().IsStock(id) ? kNoDecimals : kTwoDecimals;
  const int broker_days = KOVA().GetRecordCount(family::kBrokers, 0, id);  // they come later than the day's prices
  return {
      .setup = {.dates = Dates::Range, .date_family = family::kBrokers, .stock = true},
      .period = 0,
      .stocks = [] { return TArrayOfString(); },
      .stamp = Format("%d,%d,%s", broker_days, KOVA().LastBrokerDate(), KOVA().BrokerLists().GetAllText()),
      .finish =
          [](TableResult& result) {
            RankScore(result.rows, {kNet3, kNet6, kNet9}, kScore, FirstPlace::Largest);
          },
      .frame = detailed ? Frame::Plain : Frame::Facing,
      .display_modes = 2,
      .code = id,
      .heading = KOVA().Groups().GetStkName(id, StkName::Long),
      .help = "<INS>設定,<DEL>切換顯示,<F2>換股票,<F3>統計名次,<F4>統計張數,<ESC>離開",
      .lead = {{"編號", 2, kRowNumberColumn}, BrokerNameColumn(), {"代碼", 2.5, kCodeColumn}},
      .columns = detailed ? DetailColumns(lots) : FacingColumns(lots),
  };
}

std::unique_ptr<ToLEH> TfrmFunc010302::CreateLEH() { return std::make_unique<Tleh010302>(*this, *Layout); }

std::string TfrmFunc010302::GetFuncDataFileName(const TrFuncParam& given) {
  TrFuncParam par = given;
  par.laBroker.clear();  // it only tells which row the user has looked for
  return TfrmFunc010400::GetFuncDataFileName(par);
}

ResultFile TfrmFunc010302::FuncDataFile_New_Stock(const TrCalcFilePar& par) {
  const std::vector<BrokerSums> sums = SumBrokers(par);
  if (sums.empty()) return {};
  TarKovaFile rows;
  const auto add = [&](const std::string& code, const std::string& name, const BrokerSums& figures) {
    TrKovaFile& row = rows.emplace_back();
    row.Info.Code.set(code);
    row.Info.Name.set(name);
    figures.Fill(row);
  };
  const TarBrokerInfo& brokers = KOVA().Brokers();
  for (std::size_t i = 0; i < sums.size(); ++i)
    if (!brokers[i].UserList && sums[i].Traded()) add(brokers[i].Code, brokers[i].Name, sums[i]);
  for (const auto& [id, name] : KOVA().BrokerLists().GetListTexts()) {
    BrokerSums list;
    for (const int member : KOVA().BrokerLists().GetBrokerIndexes(id))
      list += sums.at(static_cast<std::size_t>(member));
    add(id, name, list);
  }
  return MakeResult(InitFuncDataHeader(par), rows);
}

std::vector<RankItem> TfrmFunc010302::CollectRecords() {
  std::vector<RankItem> items = TfrmFunc::CollectRecords();
  for (RankItem& item : items) item.id = Param.laStock;  // the code of a broker may be that of a stock, too
  return items;
}

void TfrmFunc010302::SetStockId(const std::string& id) {
  const auto broker = std::ranges::find(Child.SecondList, Param.laBroker);
  Child.SecondPosition = broker == Child.SecondList.end() ? 0 : static_cast<int>(broker - Child.SecondList.begin());
  TfrmFunc010400::SetStockId(id);
}

void TfrmFunc010302::DoKeyDown(int& key, unsigned shift) {
  if (key < ui::kF2 || key > ui::kF4) return TfrmFunc::DoKeyDown(key, shift);
  const int pressed = std::exchange(key, ui::kNoKey);
  pressed == ui::kF2 ? ChangeStock() : pressed == ui::kF3 ? ShowRankStatistics() : ShowLotStatistics();
}

void TfrmFunc010302::DoKeyPress(char32_t& character) {
  if (character < U'0' || character > U'9') return TfrmFunc::DoKeyPress(character);
  if (const auto broker = SelectBroker(std::string(1, static_cast<char>(std::exchange(character, 0)))))
    SetScreenBroker(*broker);
}

TarKovaFile TfrmFunc010302::BrokerRows() {
  TarKovaFile rows;
  for (int i = 0; const TrKovaFile* const row = RecordAt(i); ++i)
    if (!KOVA().BrokerLists().IsList(row->Info.Code.str())) rows.push_back(*row);
  return rows;
}

void TfrmFunc010302::ShowRankStatistics() {
  if (const auto count = Result ? AskFigure(Child, "統計名次", "輸入統計券商名次:") : std::nullopt)
    ShowTotals("資料統計(限定券商家數)", TotalsOfEnds(BrokerRows(), RoundToInteger(*count)));
}

void TfrmFunc010302::ShowLotStatistics() {
  if (const auto least = Result ? AskFigure(Child, "統計張數", "輸入最低統計張數:") : std::nullopt)
    ShowTotals("資料統計(限定買賣張數)", TotalsFrom(BrokerRows(), *least));
}

void TfrmFunc010302::ShowTotals(const std::string& caption, const LotTotals& totals) {
  const auto lots = [&](double n) {
    return KOVA().Groups().IsStock(Param.laStock) ? Format("%.0f", n) : Format("%.2f", n);
  };
  const double net = totals.bought - totals.sold;
  TfrmDlgDrawMessage window(&Child);
  window.SetText(caption);
  window["V1"].SetText(lots(totals.bought));
  window["V2"].SetText(lots(totals.sold));
  window["V3"].SetText(lots(net));
  window["L4"].SetText("買賣差率:");
  window["V4"].SetText(Format("%.2f", totals.Rate()) + "%");
  for (const char* label : {"V3", "V4"}) window.SetColor(label, net > 0 ? ui::kRed : net < 0 ? ui::kAqua : ui::kWhite);
  window.ShowModal();
}

// ---- The whole market

TableDescription TfrmFunc010105::Describe(const TableArgs& args) {
  TableDescription table = TfrmFunc010302::Describe(args);
  table.setup = {.date_family = family::kBrokers};
  table.display_modes = 1;
  table.help.clear();
  return table;
}

void TfrmFunc010105::SetStockId(const std::string&) { TfrmFunc010302::SetStockId(Gateway::GetWeightIndexID()); }

void TfrmFunc010105::DoKeyDown(int& key, unsigned shift) {
  if (key >= ui::kF2 && key <= ui::kF4) key = ui::kNoKey;
  TfrmFunc::DoKeyDown(key, shift);
}
