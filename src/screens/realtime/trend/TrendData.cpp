#include "screens/realtime/trend/TrendData.h"

#include "application/Gateway.h"
#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/live/OptionLists.h"
#include "foundation/market/OptionInfoList.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "screens/realtime/base/Pager.h"

namespace {

std::string GetRelatedId(const SecurityQuote& quote) {
  if (const TrFutInfoRec* const contract = KOVA().Groups().FindFutRec(quote.id)) return contract->Underlying;
  if (quote.kind == SecuKind::Option) {
    const TOptPID* const product = KOVA().Options().FindProduct(quote.id.substr(0, 3));
    return product ? Trim(product->UnderlyingId) : "";
  }
  const int kind = KOVA().GetCodeKind(quote.id).value_or(CodeKind{}).kind;
  const std::string market = kind == 1 ? Gateway::GetWeightIndexID() : kind == 2 ? Gateway::GetOtcIndexID() : "";
  return market == quote.id ? "" : market;
}

RelatedLine LoadRelated(const SecurityQuote& quote) {
  const std::string id = GetRelatedId(quote);
  return id.size() > 3 ? RelatedLine{LoadReference(id), LoadMinuteCloses(id), id} : RelatedLine{};
}

void LoadPressureSeries(TrendData& data) {
  const auto& codes = data.mode.variant == TrendMode::kPressureByVolume ? kFlowOfVolumes : kFlowOfValues;
  TArraysOfSingle series = Gateway::GetRealDataList_BCDKLM({codes.begin(), codes.end()}, Period::kOneMinute);
  if (series.size() != codes.size()) return;
  data.selling = std::move(series[0]), data.buying = std::move(series[1]), data.pressure = std::move(series[2]);
}

void LoadContract(TrendData& data) {
  const std::string& id = data.quote.id;
  const float reference = data.quote[live::kReference];
  if (KOVA().IsFutSession(id)) data.hours.lead = kLeadOfContracts;
  data.settlement = Gateway::zGET_FUTURE_EXECDATE(id);
  data.related = LoadRelated(data.quote);
  if (const TrFutInfoRec* const contract = KOVA().Groups().FindFutRec(id)) {
    data.combined = contract->IsCombined();
    if (data.combined) data.related = {};  // on one scale with the underlying, a difference would be a flat line
    data.prices = FuturesScale(reference, data.minutes, data.related);
  } else if (const auto option = TOptObj::ParseSymbol(id)) {
    const float strike = static_cast<float>(option->Strike) / static_cast<float>(OptionInfoOf(option->Product).divisor);
    data.related = IntrinsicValues(std::move(data.related), strike, option->IsCall);
    data.prices = OptionScale(reference, data.minutes);
  }
  if (data.mode.HasPressure()) LoadPressureSeries(data);
}

}  // namespace

int GetRowsPerPage(TrendMode::Kind kind) {
  constexpr int kRows[] = {8, 9, 20, kTickListPage};
  return kRows[kind];
}

void LoadQuoteAndTrades(TrendData& data, const std::string& id, Pager& pager) {
  data.quote = LoadQuote(id);
  if (data.mode.kind == TrendMode::kStock || data.mode.kind == TrendMode::kContract)
    data.book = LoadOrderBook(id, data.quote.kind == SecuKind::Futures ? 6 : 5);  // the sixth is derived
  do data.trades = Gateway::GetTickList(data.quote.Ticks(), id, pager.Offset(), GetRowsPerPage(data.mode.kind) + 1);
  while (pager.Fit(data.trades.total));
}

TrendData LoadTrend(const TrendRequest& request, Pager& pager) {
  TrendData data;
  data.mode = request.mode;
  LoadQuoteAndTrades(data, request.id, pager);
  if (data.mode.kind == TrendMode::kTickList) return data;

  data.minutes = LoadMinuteSeries(request.id);
  data.volumes = VolumeScaleOf(data.minutes.volumes);
  if (data.mode.kind == TrendMode::kStock) {
    data.overlay = LoadStockOverlay(static_cast<StockOverlay::Kind>(data.mode.variant), request.id, request.otc);
    data.prices = StockPriceScale(data.quote.Limits(), data.minutes, request.enlarged);
  } else if (data.mode.kind == TrendMode::kContract) {
    LoadContract(data);
  } else {
    data.related = LoadRelated(data.quote);
    data.prices = IndexScale(data.quote[live::kReference], data.minutes, data.related);
  }
  return data;
}
