#include "screens/tables/editing/record_kinds.h"

#include <algorithm>
#include <cstring>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/TGxU.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "records/layouts/history_records.h"
#include "screens/base/cells/cell_text.h"

namespace {

using enum RecordColumn::Digits;
using enum RecordKind::Source;
using namespace ui;
using Columns = std::vector<RecordColumn>;
constexpr Color kSign = RecordColumn::kSign, kPrice = RecordColumn::kPrice;

Columns BrokerColumns(int family) {
  return {{family, "日期", 4},
          {family + 5, "買進量", 4, kRed},
          {family + 6, "賣出量", 4, kLightBlue},
          {family + 3, "買進價", 4, kRed, Two},
          {family + 4, "賣出價", 4, kLightBlue, Two},
          {family + 9, "買超量", 4, kSign},
          {family + 10, "買超價(萬元)", 6, kSign, Two}};
}

const std::vector<RecordKind>& Kinds() {
  // clang-format off
  static const Columns prices = {
      {0, "日期", 4}, {code::kClose, "收盤價", 4, kPrice, Two}, {code::kOpen, "開盤價", 4, kPrice, Two},
      {code::kHigh, "最高價", 4, kPrice, Two},
      {code::kLow, "最低價", 4, kPrice, Two}, {code::kChange, "漲跌", 4, kSign, Two},
      {code::kTradeCount, "成交筆", 4, kYellow},
      {code::kVolume, "成交量", 4, kLightBlue, TwoForIndex}, {code::kInsideVolume, "內盤量", 4, kRed},
      {code::kOutsideVolume, "外盤量", 4, kYellow}};
  static const Columns minutes = {{0, "時間", 3}, {code::kClose, "成交價", 3.5, kPrice, Two},
                                  {code::kVolume, "成交量", 3.5, kYellow, TwoForIndex}};
  static const std::vector<RecordKind> kinds = {
      {20100, Prices, 0, 1, prices}, {20101, Prices, 1, 1, prices}, {20102, Prices, 2, 1, prices},
      {20103, Minutes, 11, 4, minutes}, {20104, Minutes, 3, 4, minutes},
      {20105, Broker, 0, 1, BrokerColumns(family::kBrokers)},
      {20106, RecordKind::PriceVolume, 0, 6, {{0, "價 位", 3, kSign, Two}, {0, "數 量", 3, kLightBlue}}},
      {20107, Chips, 0, 1,
       {{family::kMargin, "日期", 4}, {code::kMarginBought, "資買", 4, kRed, TwoForIndex},
        {code::kMarginSold, "資賣", 4, kLightBlue, TwoForIndex},
        {code::kMarginRepaid, "資償", 4, kFuchsia, TwoForIndex},
        {code::kMarginBalance, "資餘額", 4, kYellow, TwoForIndex},
        {code::kShortSold, "券賣", 4, kLightBlue, TwoForIndex}, {code::kShortBought, "券買", 4, kRed, TwoForIndex},
        {code::kShortRepaid, "券償", 4, kLightBlue, TwoForIndex},
        {code::kShortBalance, "券餘額", 4, kYellow, TwoForIndex}}},
      {20108, Chips, 0, 1,
       {{family::kForeign, "日期", 4}, {code::kForeignHeld, "持股張數", 4, kYellow},
        {code::kForeignHeldRate, "持股率", 4.5, kRed, Four},
        {code::kForeignRoom, "尚可投資張數", 6, kLime}, {code::kForeignRoomRate, "尚可投資比率", 6.5, kFuchsia, Four},
        {code::kForeignNet, "買超張數", 4, kSign, TwoForIndex}}},
      {20109, Chips, 0, 4, {{family::kDayTrades, "日期", 4}, {code::kDayTrades, "張數", 4, kSign}}},
      {20111, Chips, 0, 2,
       {{family::kDealers, "日 期", 4}, {code::kDealerBought, "買 進", 4, kRed},
        {code::kDealerSold, "賣 出", 4, kLightBlue},
        {code::kDealerNet, "買 超", 4, kSign, TwoForIndex}}},
      {20112, Dealer, 1, 1, BrokerColumns(family::kDealerFirms)},
      {20113, Chips, 0, 4, {{family::kTrusts, "日期", 4}, {code::kTrustNet, "買賣張數", 4, kSign, TwoForIndex}}},
  };
  // clang-format on
  return kinds;
}

RecordPage PageOf(int total, int first, int size) {
  RecordPage page{{}, std::clamp(first, 0, std::max(0, total - size)), total};
  page.rows.resize(static_cast<std::size_t>(std::min(size, total)));
  return page;
}
int PlaceOf(const RecordPage& page, int row) { return page.first + static_cast<int>(page.rows.size()) - 1 - row; }

// Series lie on bars, so each row takes the bar of its date; one of a week the bar of that week.
void FillFromSeries(const RecordKind& kind, const RecordKey& key, std::vector<RecordPage::Row>& rows) {
  for (RecordPage::Row& row : rows) row.values.assign(kind.columns.size(), kNoValue);
  if (rows.empty()) return;
  const bool weekly = kind.source == Dealer;
  const PackedDateTime last = weekly ? 0 : rows.back().date;  // 0: the newest bar, which may end a record's week
  const auto series = [&](int code) {
    return KOVA().GetFormulaSeries(Format("[%d,-1,X]", code), kind.period, key.id, last, rows.front().date,
                                   kind.NeedsBroker() ? key.broker : "");
  };
  const TArrayOfSingle bars = series(0);
  for (std::size_t column = 1; column < kind.columns.size(); ++column) {
    const TArrayOfSingle values = series(kind.columns[column].code);
    for (RecordPage::Row& row : rows) {
      const auto older = std::ranges::partition_point(bars, [&](float bar) { return AsDateTime(bar) >= row.date; });
      const auto bar = older - bars.begin() - 1;
      if (bar >= 0 && bar < std::ssize(values) && (weekly || AsDateTime(bars[bar]) == row.date))
        row.values[column] = values[bar];
    }
  }
}

void ScaleAmounts(const RecordKind& kind, bool index, TArrayOfSingle& v) {
  enum { kBought = 1, kSold, kBuying, kSelling, kNet, kNetAmount };
  const auto scale = [&](int column, double factor) {
    if (HasValue(v[column])) v[column] = static_cast<float>(v[column] * factor);
  };
  if (!index) return scale(kNetAmount, 0.1);
  scale(kBuying, 1e-4), scale(kSelling, 1e-4);  // the market has amounts in the place of prices
  if (kind.source == Dealer) return scale(kNetAmount, 1e4);
  v[kBought] = v[kSold] = v[kNet] = 0;
  v[kNetAmount] = HasValue(v[kBuying]) && HasValue(v[kSelling]) ? v[kBuying] - v[kSelling] : kNoValue;
}

RecordPage LoadPrices(const RecordKind& kind, const RecordKey& key, int first, int size) {
  const Bytes stored = KOVA().GetKovaData(code::kStoredBars, kind.period, key.id, 0, kOldestBar);
  const auto bars = RecordsIn<TrSTKDATA>(stored);
  RecordPage page = PageOf(static_cast<int>(bars.size()), first, size);
  for (int i = 0; RecordPage::Row & row : page.rows) {
    const TrSTKDATA& bar = bars[PlaceOf(page, i++)];
    const auto whole = [](std::int32_t count) { return static_cast<float>(count); };
    row = {TGxDTU::PackDateTime(bar.Date, 0),
           {0, bar.Close, bar.Open, bar.High, bar.Low, bar.Change, whole(bar.TradeCount), bar.Volume,
            whole(bar.InnerVolume), whole(bar.OuterVolume)},
           HasValue(bar.Close) && HasValue(bar.Change) ? bar.Close - bar.Change : 0};
  }
  return page;
}

RecordPage LoadChips(const RecordKind& kind, const RecordKey& key, int first, int size) {
  const int own = kind.columns[0].code,
            family = own == family::kMargin && key.id == kWeightIndexId ? family::kMarketMargin : own;
  const TArrayOfSingle dates = KOVA().GetSeriesRange(family, kind.period, key.id).dates;
  RecordPage page = PageOf(static_cast<int>(dates.size()), first, size);
  for (int i = 0; RecordPage::Row & row : page.rows) row.date = AsDateTime(dates[PlaceOf(page, i++)]);
  FillFromSeries(kind, key, page.rows);
  const bool index = TGxU::IsAllZeroId(key.id);
  for (RecordPage::Row& row : page.rows) {
    if (kind.NeedsBroker()) ScaleAmounts(kind, index, row.values);
    if (family == family::kForeign && index) std::fill(row.values.begin(), row.values.end() - 1, kNoValue);
  }
  return page;
}

RecordPage LoadMinutes(const RecordKind& kind, const RecordKey& key) {
  RecordPage page;
  const float reference =
      KOVA().GetValueAt({.code = code::kReference, .id = key.id, .bar = TGxDTU::PackDateTime(key.date, 0)});
  for (const float bar : KOVA().GetSeriesRange(0, kind.period, key.id).dates)
    if (TGxDTU::DateWordOf(AsDateTime(bar)) == key.date)
      page.rows.push_back({AsDateTime(bar), {}, HasValue(reference) ? reference : 0});
  std::ranges::reverse(page.rows);
  FillFromSeries(kind, key, page.rows);
  return page;
}

RecordPage LoadPriceVolume(const RecordKey& key) {
  RecordPage page;
  const auto day = Gateway::StatisticOfPqlData(key.id, TGxDTU::PackDateTime(key.date, 0));
  for (std::size_t i = 0; i < day.prices.size(); ++i) page.rows.push_back({0, {day.prices[i], day.volumes[i]}});
  return page;
}

}  // namespace

const RecordKind* FindRecordKind(int screen) {
  const auto found = std::ranges::find(Kinds(), screen, &RecordKind::screen);
  return found == Kinds().end() ? nullptr : &*found;
}

RecordPage LoadRecordPage(const RecordKind& kind, const RecordKey& key, int first, int size) {
  if (key.id.empty() || (kind.NeedsDate() && !TGxUnionDate::IsDateWord(key.date))) return {};
  if (kind.NeedsDate()) return kind.source == Minutes ? LoadMinutes(kind, key) : LoadPriceVolume(key);
  return kind.source == Prices ? LoadPrices(kind, key, first, size) : LoadChips(kind, key, first, size);
}

std::string RecordText(const RecordKind& kind, const RecordKey& key, const RecordPage::Row& row, int column) {
  if (column == 0 && kind.source == Minutes)
    return Gateway::IndexToTimeText(TGxPRD::MinutesPerStep(kind.period), key.id, 0, TGxDTU::TimeWordOf(row.date));
  if (column == 0 && !kind.NeedsDate()) return TGxUnionDate::FormatDate(TGxDTU::DateWordOf(row.date), 0);
  const RecordColumn& shown = kind.columns[column];
  const bool index = TGxU::IsAllZeroId(key.id) || KOVA().Groups().FindIndexNameRec(key.id);
  const int decimals = shown.digits == Four ? 4 : shown.digits == Two || (shown.digits == TwoForIndex && index) ? 2 : 0;
  return HasValue(row.values[column])
             ? TGxU::FloatToText(decimals, true, row.values[column], false, RoundToInteger(2 * shown.width))
             : "";
}

ui::Color RecordInk(const RecordKind& kind, const RecordPage::Row& row, int column) {
  const Color ink = kind.columns[column].ink;
  const float value = row.values[column];
  if ((ink != kSign && ink != kPrice) || !HasValue(value)) return ink == kSign || ink == kPrice ? kWhite : ink;
  const float change = ink == kPrice ? value - row.reference : value;
  return TGxU::ColorOfChange(std::fabs(change) < 0.001f ? 0 : change);  // a reference is a difference of two singles
}
