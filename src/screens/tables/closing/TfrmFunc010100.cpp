#include "screens/tables/closing/TfrmFunc010100.h"

#include <algorithm>
#include <cmath>

#include "foundation/files/TGxlFileMgr.h"
#include "foundation/text/utility_text.h"
#include "screens/base/Screen.h"
#include "screens/tables/base/looks.h"
#include "screens/tables/base/table_rules.h"

using namespace tables;

bool IsOfDay(float date, PackedDateTime day) {
  return HasValue(date) && TGxDTU::DateWordOf(AsDateTime(date)) == TGxDTU::DateWordOf(day);
}

void KeepOnlySlots(TrKovaFile& row, std::initializer_list<int> slots) {
  const TrKovaFile before = row;
  ClearValues(row);
  for (const int slot : slots) row.Values[slot] = before.Values[slot];
}

ColumnList NameOnlyColumns(const std::string& caption) {
  return {{"編號", 0, kRowNumberColumn}, {caption, 3, kNameColumn}, {"代碼", 0, kCodeColumn}};
}

namespace {

enum { kListedScreen = 10100, kOtcScreen, kFuturesScreen, kBondScreen = 10110 };
enum { kClose, kChange, kRate, kNextUp, kNextDown };                        // the first slots of all four
constexpr int kLotsOfTrade = 9, kVolume = 11, kTriple = 14, kBarDate = 17;  // of stocks and bonds

struct TrIndexSummary {
  U16 Date;
  F32 Close, Open, High, Low, Change, Turnover;
  std::uint8_t Unused[12];
  F32 Reference, LimitUp, LimitDown;
  U16 Counts[6];  // by TGxU::PriceState; those up and down include the ones at their limit
};
constexpr std::size_t kSummaryAt = 224;
static_assert(kSummaryAt + offsetof(TrIndexSummary, Counts) == 274);

void Summarize(TableResult& result, const std::string& index, const TrFuncParam& par) {
  auto& summary = result.header.At<TrIndexSummary>(kSummaryAt);
  const TArrayOfSingle values =
      TfrmFunc::GetCodeValues({code::kDate, code::kClose, code::kOpen, code::kHigh, code::kLow, code::kChange,
                               code::kVolume, code::kReference, code::kLimitUp, code::kLimitDown},
                              {}, index, par);
  const bool traded = IsOfDay(values[0], par.DateEnd);
  summary.Date = traded ? TGxDTU::DateWordOf(par.DateEnd) : kNoDate;
  for (std::size_t i = 1; F32 * field : {&summary.Close, &summary.Open, &summary.High, &summary.Low, &summary.Change,
                                         &summary.Turnover, &summary.Reference, &summary.LimitUp, &summary.LimitDown})
    *field = traded ? values[i++] : kNoValue;

  const auto count = [&](int state) { summary.Counts[state] = static_cast<std::uint16_t>(summary.Counts[state] + 1); };
  for (const TrKovaFile& row : result.rows) {
    const F32* const triple = row.Values + kTriple;
    const TGxU::PriceState state = HasValue(row.Values[kBarDate])
                                       ? TGxU::CompareState(row.Values[kClose], triple[0], triple[1], triple[2])
                                       : TGxU::kNoPrice;
    count(state);
    if (state == TGxU::kAtLimitUp) count(TGxU::kUp);
    if (state == TGxU::kAtLimitDown) count(TGxU::kDown);
  }
}

TableDescription QuoteTable(const TableArgs& args) {
  return {
      .period = 0,
      // clang-format off
      .slots = {{code::kClose}, {code::kChange}, {code::kChangePercent}, {code::kNextLimitUp}, {code::kNextLimitDown},
                {code::kOpen}, {code::kHigh}, {code::kLow}, {code::kAmplitude}, {code::kLotsPerTrade},
                {code::kFourPriceMean}, {code::kVolume}, {code::kTurnover}, {code::kForeignNet},
                {code::kReference}, {code::kLimitUp}, {code::kLimitDown}, {code::kDate}},
      // clang-format on
      .derive =
          [day = args.par.DateEnd](TrKovaFile& row) {
            // On the feed's day a security without a trade has a bar too: flat, at its reference price.
            const bool traded = IsOfDay(row.Values[kBarDate], day) && GetRecordValue(row, kVolume) != 0;
            if (!traded) KeepOnlySlots(row, {kClose, kNextUp, kNextDown});
            if (GetRecordValue(row, kLotsOfTrade) == 0) row.Values[kLotsOfTrade] = kNoValue;  // the feed counts none
          },
      .zero_slots = {kClose, kChange, kRate, kNextUp},
      .lead = NameOnlyColumns(),
      .columns = {{"收盤", 2.5, 0},
                  {"漲跌", 2.5, 1},
                  {"漲幅%", 2.5, 2},
                  {"次漲停", 3, 3},
                  {"次跌停", 3, 4},
                  {"開盤", 2.5, 5},
                  {"最高", 2.5, 6},
                  {"最低", 2.5, 7},
                  {"震幅%", 2.5, 8},
                  {"均張", 2, 9},
                  {"均價", 2.5, 10},
                  {"張數", 3, 11, kNoDecimals},
                  {"成交值", 4.5, 12, kThreeDecimals},
                  {"外資", 2.5, 13, kNoDecimals}},
  };
}

TableDescription StockTable(const TableArgs& args) {
  constexpr int kLongerCodes = 5;  // are warrants and bonds
  const bool otc = args.screen == kOtcScreen;
  TableDescription table = QuoteTable(args);
  table.stocks = [otc] { return KOVA().GetStockCodesOfBoards({otc ? kMarketOtc : kMarketListed}, kLongerCodes); };
  table.finish = [otc, par = args.par](TableResult& result) {
    Summarize(result, otc ? Gateway::GetOtcIndexID() : Gateway::GetWeightIndexID(), par);
  };
  table.frame = Frame::Summary;
  return table;
}

TableDescription BondTable(const TableArgs& args) {
  constexpr float kWidths[] = {3, 2.5, 2.5, 3, 3, 3, 3, 3, 2.5, 2, 2.5, 2.5, 4.5};
  TableDescription table = QuoteTable(args);
  table.stocks = [] { return KOVA().GetBondCodes(); };
  table.slots[static_cast<std::size_t>(table.columns.back().slot)] = {};  // no foreign investors
  table.columns.pop_back();
  table.columns.back().format = kFourDecimals;
  for (Column& column : table.columns) column.width = kWidths[column.slot];
  return table;
}

TArrayOfString Contracts() {
  constexpr int kLastContract = 9614;  // behind it the list has indices
  TArrayOfString ids;
  for (const TrFutInfoRec& contract : KOVA().Futures())
    if (contract.Code != kWeightIndexId && !contract.Name.empty() &&
        TGxU::LeadingNumberToInt(contract.Code) <= kLastContract)
      ids.push_back(contract.Code);
  return ids;
}

TableDescription FuturesTable(const TableArgs& args) {
  constexpr int kLots = 10, kInterest = 11, kDate = 16, kTrades = 17;  // slots
  const auto is_figure = [](float value) { return HasValue(value) && value != 0 && std::abs(value) <= 1e6f; };
  return {
      .period = 0,
      .stocks = Contracts,
      // clang-format off
      .slots = {{code::kClose}, {code::kChange}, {code::kChangePercent}, {code::kNextLimitUp}, {code::kNextLimitDown},
                {code::kOpen}, {code::kHigh}, {code::kLow}, {code::kAmplitude}, {code::kFourPriceMean},
                {code::kVolume}, {code::kOpenInterest}, {code::kBasis},
                {code::kReference}, {code::kLimitUp}, {code::kLimitDown}, {code::kDate}, {code::kTradeCount}},
      // clang-format on
      .finish =
          [=, day = args.par.DateEnd](TableResult& result) {
            std::erase_if(result.rows, [&](const TrKovaFile& row) {
              // An expired contract may have a flat bar too, by the feed or in a file that goes on. Without a trade one
              // is listed that the exchange has settled at another price, or that somebody holds. The feed settles
              // none: only files tell how many trades there were.
              const bool settled =
                  HasValue(row.Values[kTrades]) && (is_figure(row.Values[kChange]) || is_figure(row.Values[kInterest]));
              return !IsOfDay(row.Values[kDate], day) || (GetRecordValue(row, kLots) == 0 && !settled) ||
                     std::none_of(row.Values, row.Values + kDate, is_figure);
            });
          },
      .lead = NameOnlyColumns("期貨名"),
      .columns = {{"收盤", 3, 0},
                  {"漲跌", 2.5, 1},
                  {"漲幅%", 2.5, 2},
                  {"次漲停", 3, 3, kTwoDecimals, Fixed(ui::kFuchsia)},
                  {"次跌停", 3, 4, kTwoDecimals, Fixed(kLightBlue)},
                  {"開盤", 3, 5},
                  {"最高", 3, 6},
                  {"最低", 3, 7},
                  {"震幅%", 2.5, 8, kTwoDecimals, Fixed(ui::kFuchsia)},
                  {"均價", 3, 9},
                  {"成交口數", 3.5, 10, kNoDecimals, Fixed(ui::kSilver)},
                  {"未平倉", 2.5, 11, kNoDecimals},
                  {"價差", 2.5, 12}},
  };
}

class Tleh010100 : public Tleh010400 {
 public:
  using Tleh010400::Tleh010400;

  void DrawPane7(ToPict& pane) override {
    const struct {
      const char* text;
      float left, top, width;
    } labels[] = {{Screen.FuncType == kOtcScreen ? "櫃檯指數" : "加權指數", 0, 0, 4},
                  {"開盤", 8, 0, 2},
                  {"最高", 14, 0, 2},
                  {"最低", 20, 0, 2},
                  {"收盤", 26, 0, 2},
                  {"成交量", 32, 0, 3},
                  {"億", 39, 0, 1},
                  {"上漲", 1.5, 1, 2},
                  {"家", 5, 1, 1},
                  {"(漲停", 6, 1, 2.5},
                  {"家)", 10, 1, 1.5},
                  {"下跌", 13, 1, 2},
                  {"家", 16.5, 1, 1},
                  {"(跌停", 17.5, 1, 2.5},
                  {"家)", 21.5, 1, 1.5},
                  {"平盤", 24.5, 1, 2},
                  {"家", 28, 1, 1},
                  {"未成交", 30.5, 1, 3},
                  {"家", 35, 1, 1}};
    for (const auto& label : labels) Draw(pane, label.left, label.top, label.width, label.text, {ui::kYellow});
    if (TrResultHeader* const header = HeaderOf(Screen.Result))
      DrawValues(pane, header->At<TrIndexSummary>(kSummaryAt));
  }

 private:
  static void DrawValues(ToPict& pane, const TrIndexSummary& index) {
    const auto value = [&](float left, float figure, CellColors colors, int format = kTwoDecimals) {
      if (HasValue(figure)) Draw(pane, left, 0, 4, TGxU::FormatByCode(format, figure), colors);
    };
    const auto price = [&](float left, float figure) {
      value(left, figure,
            GetUpDownColors(0, TGxU::CompareState(figure, index.Reference, index.LimitUp, index.LimitDown)));
    };
    const auto count = [&](float left, TGxU::PriceState state) {
      Draw(pane, left, 1, 1.5, std::to_string(index.Counts[state]), GetUpDownColors(0, state));
    };

    value(4, index.Change, {TGxU::ColorOfChange(index.Change)}, Signed(kTwoDecimals));
    price(10, index.Open);
    price(16, index.High);
    price(22, index.Low);
    price(28, index.Close);
    value(35, index.Turnover, {ui::kWhite});
    count(3.5, TGxU::kUp);
    count(8.5, TGxU::kAtLimitUp);
    count(15, TGxU::kDown);
    count(20, TGxU::kAtLimitDown);
    count(26.5, TGxU::kFlat);
    count(33.5, TGxU::kNoPrice);
  }

  static void Draw(ToPict& pane, float left, float top, float width, std::string text, CellColors colors) {
    pane.SetCanvasFontHeight(1);
    pane.Coord.DrawTextRect(SetTextRectInfo(pane.Grid.GetBoxRect(left, top, width, 1), std::move(text), colors.font,
                                            colors.back.value_or(pane.BackColor())));
  }
};

}  // namespace

TableDescription TfrmFunc010100::Describe(const TableArgs& args) {
  return FuncType == kFuturesScreen ? FuturesTable(args) : FuncType == kBondScreen ? BondTable(args) : StockTable(args);
}

std::unique_ptr<ToLEH> TfrmFunc010100::CreateLEH() { return std::make_unique<Tleh010100>(*this, *Layout); }

TrDateW TfrmFunc010100::GetDataDate() {
  return FuncType == kOtcScreen || FuncType == kBondScreen ? KOVA().LastOtcDataDate() : KOVA().LastDataDate();
}

void TfrmFunc010100::AfterCreate() {
  if (Child.WayToScreen() == TfrmBaseChild::Way::Back) return;  // to the day that it showed
  if (GetDataDate() != 0 && !TGxlFileMgr::FileExists(GetFuncDataFileName(Param)))
    Param.DateStart = Param.DateEnd = TGxDTU::PackDateTime(GetDataDate(), 0);
}
