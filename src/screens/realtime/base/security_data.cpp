#include "screens/realtime/base/security_data.h"

#include <algorithm>

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "foundation/text/Text.h"
#include "records/layouts/fund_records.h"
#include "screens/base/TfrmFunc.h"
#include "screens/realtime/base/cells.h"

namespace {

std::string SectorIndexOf(const std::string& id, bool otc) {
  const auto industry = KOVA().Groups().GetStkIndustry(id);
  const int number = industry ? ParseInt(Trim(industry->code), -1) : -1;
  return number < 0 ? "" : Format("%6.6d", number * 10000 + (otc ? 2000 : 1000));
}

// A minute at 0 has no price yet. Only a spread trades at it, from its first trade on.
void WithoutZeros(TArrayOfSingle& prices, std::size_t count) {
  std::ranges::replace(std::span(prices).first(std::min(count, prices.size())), 0.0f, kNoValue);
}

}  // namespace

CellColors PriceLimits::ColorsOf(float price, ui::Color otherwise) const {
  if (!HasValue(price) || !HasValue(reference)) return {otherwise};
  return GetUpDownColors(0, TGxU::CompareState(price, reference, up, up == 0 && down == 0 ? kNoValue : down));
}

float SecurityQuote::operator[](int code) const {
  const auto found = values.find(code);
  return found == values.end() ? kNoValue : found->second;
}

PriceLimits SecurityQuote::Limits() const {
  const auto limit = [this](int code) { return HasValue((*this)[code]) ? (*this)[code] : 0; };
  return {(*this)[live::kReference], limit(live::kLimitUp), limit(live::kLimitDown), PriceGridOf(id)};
}

int SecurityQuote::StatusColorKind() const {
  const float status = (*this)[live::kStatus];
  const int word = HasValue(status) ? RoundToInteger(status) : 0;
  return (word >> 20) << 8 | (word >> 12 & 0xF);
}

std::string SecurityQuote::PriceText(float price, int width) const {
  return FullPriceText(Gateway::GetFloatPos(id, price), false, price, false, width);
}

std::string SecurityQuote::OfferText(int side, float price, int width) const {
  const PriceLimits limits = Limits();
  return IsAtTheMarket(side, price, limits.up, limits.down) ? kAtTheMarket : PriceText(price, width);
}

SecurityQuote LoadQuote(const std::string& id) {
  using namespace live;
  SecurityQuote quote{Trim(id), KOVA().Groups().GetStkName(id), getMktTypeOfSecuID(id)};
  TArrayOfInteger codes{kLast, kVolume, kReference, kLimitUp, kLimitDown, kOpen, kHigh, kLow, kStatus, kChange};
  const int last = quote.Ticks() == TickKind::Stock ? kPreviousVolume : kLotsPerTradeDifference;
  for (int code = kInsideVolume; code <= last && quote.kind != SecuKind::Index; ++code) codes.push_back(code);
  const TArrayOfSingle answer = Gateway::PreGet_RealDataBatch(quote.id, kLatestRecord, codes);
  if (answer.size() == codes.size())
    for (std::size_t i = 0; i < codes.size(); ++i) quote.values[codes[i]] = answer[i];
  return quote;
}

OrderBook LoadOrderBook(const std::string& id, int levels) {
  TArrayOfString items;
  for (int level = 0; level < levels; ++level)
    for (const int code : {live::kBid, live::kAsk, live::kBidVolume, live::kAskVolume})
      items.push_back(Format("%d,%d", code, level));
  const TArrayOfSingle v = Gateway::zGET_REAL_DATA_Batch(Trim(id), items);
  OrderBook book(static_cast<std::size_t>(levels));
  if (v.size() == items.size())
    for (std::size_t i = 0; i < book.size(); ++i) book[i] = {v[4 * i], v[4 * i + 1], v[4 * i + 2], v[4 * i + 3]};
  return book;
}

MinuteSeries LoadMinuteSeries(const std::string& id) {
  const auto load = [&](int field) { return Gateway::GetRealValueListOfT(field, id, Period::kOneMinute); };
  MinuteSeries series{load(code::kHigh), load(code::kLow), load(code::kClose), load(code::kVolume)};
  const TrFutInfoRec* const contract = KOVA().Groups().FindFutRec(id);
  const auto first_trade =
      contract && contract->IsCombined() ? std::ranges::find_if(series.volumes, IsPositive) : series.volumes.end();
  for (TArrayOfSingle* prices : {&series.highs, &series.lows, &series.closes})
    WithoutZeros(*prices, static_cast<std::size_t>(first_trade - series.volumes.begin()));
  if (getMktTypeOfSecuID(id) != SecuKind::Index)
    series.inner = load(code::kInsideVolume), series.outer = load(code::kOutsideVolume);
  return series;
}

TArrayOfSingle LoadMinuteCloses(const std::string& id) {
  TArrayOfSingle closes = Gateway::GetRealValueListOfT(code::kClose, id, Period::kOneMinute);
  WithoutZeros(closes, closes.size());
  return closes;
}

float LoadReference(const std::string& id) {
  const TArrayOfSingle answer = Gateway::PreGet_RealDataBatch(id, kLatestRecord, {live::kReference});
  return answer.size() == 1 ? answer[0] : kNoValue;
}

StockOverlay LoadStockOverlay(StockOverlay::Kind kind, const std::string& id, bool otc) {
  StockOverlay overlay{kind};
  if (kind == StockOverlay::kVolumeByPrice) {
    const PackedDateTime today = TGxDTU::PackDateTime(KOVA().TradingDate(), 0);
    overlay.by_price = Gateway::StatisticOfPqlData_Sum(id, today, today);
  } else if (kind == StockOverlay::kCdp) {
    const TArrayOfInteger kLevels{0x229, 0x22A, code::kMiddlePrice, 0x22C, 0x22D};
    overlay.cdp =
        Gateway::GetOneValueFromServer(kLevels, {.id = id, .bar = TGxDTU::PackDateTime(KOVA().LastDataDate(), 0)});
  } else if (kind != StockOverlay::kNone) {
    const std::string index = kind == StockOverlay::kSectorIndex ? SectorIndexOf(id, otc)
                              : otc                              ? Gateway::GetOtcIndexID()
                                                                 : Gateway::GetWeightIndexID();
    if (!index.empty()) overlay.index_reference = LoadReference(index), overlay.index = LoadMinuteCloses(index);
  }
  return overlay;
}

std::string IndustryText(const std::string& id) {
  const auto industry = KOVA().Groups().GetStkIndustry(id);
  return industry ? CutColumns(industry->code + industry->name, 6) : "";
}

std::string DescriptionText(const std::string& id, const TrFUNDDATA* company) {
  const std::string text = KOVA().ConvertText(id), products = company ? company->Company.MainProducts.str() : "";
  return text + (text.empty() || products.empty() ? "" : ",") + products;
}
