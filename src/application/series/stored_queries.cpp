// Stored data that is no series of bars: whole records, texts, what each broker traded.
#include "application/State.h"
#include "application/live/BrokerDay.h"
#include "application/series/ToGetPqlData.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxDTU.h"
#include "records/service/operations.h"

std::string ToKOVA::GetTextById(int number, std::string_view id) const {
  std::string text;
  return Service() && Service()->GET_INFORMATION(number, Trim(id), text) == kDone ? text : "";
}

Bytes ToKOVA::GetKovaData(int code, int period, std::string_view id, int first, int last) const {
  Bytes records;
  int count = 0;
  return state_->service.Ask(&IKovadata::GetDataWhole, code, period, Trim(id), first, last, records, count) ? records
                                                                                                            : Bytes();
}

std::optional<WeightValues> ToKOVA::GetWeightValuesOfDate(TrDateW date) const {
  const TArrayOfSingle totals = state_->service.Series(&IKovadata::GetMarketCapTotals, date);
  const auto positive = [&](std::size_t i) { return i < totals.size() && HasValue(totals[i]) && totals[i] > 0; };
  return positive(0) && positive(1) ? std::optional(WeightValues{totals[0], totals[1]}) : std::nullopt;
}

std::optional<BrokerDay> ToKOVA::GetBrokerDataRecord(std::string_view id, TrDateW date) const {
  const auto answer = Service() ? razo::BrokerDay(*Service(), Trim(id), date) : std::nullopt;
  if (!answer) return {};
  BrokerDay day{{}, answer->Day};
  for (const auto& broker : answer->BrokerIDs) {
    std::string code = broker.str();
    if (code.empty()) break;
    day.codes.push_back(std::move(code));
  }
  return day;
}

std::optional<BrokerDataList> ToKOVA::GetBrokerDataList(std::string_view id, int period, const TArrayOfInteger& fields,
                                                        PackedDateTime start, PackedDateTime end) const {
  const TArrayOfSingle dates = GetSeriesRange(family::kBrokers, period, id).dates;
  if (dates.empty()) return {};
  BrokerDataList list;
  for (const TrBrokerInfo& broker : Brokers()) {
    list.codes.push_back(broker.Code);
    list.names.push_back(broker.Name);
  }
  const std::string tag = Join(list.codes, ",");
  TrCalcParam request;
  for (const float date : dates) {
    const TrDateW day = TGxDTU::DateWordOf(AsDateTime(date));
    if (!HasValue(date) || day > TGxDTU::DateWordOf(end)) continue;
    if (day < TGxDTU::DateWordOf(start)) break;
    TArraysOfSingle& of_day = list.values.emplace_back();
    for (const int field : fields) {
      FillCalcParam(field, period, id, AsDateTime(date), AsDateTime(date), -1, {}, nullptr, request);
      of_day.push_back(GetFormulaSeriesAt(request, tag));
    }
  }
  return list;
}

PriceVolume ToKOVA::GetPriceVolume(std::string_view id, TrDateW first, TrDateW last) const {
  return ToGetPqlData(state_->service, TradingDate()).GetRangeDistribution(Trim(id), first, last);
}
