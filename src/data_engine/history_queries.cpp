#include "data_engine/history_queries.h"

#include "calc_manager/date_axis.h"
#include "data_engine/DataService.h"
#include "foundation/market/calc_codes.h"
#include "foundation/time/TGxPRD.h"
#include "records/files/ToIDedFile.h"
#include "records/files/file_types.h"
#include "records/layouts/fund_records.h"
#include "records/service/operations.h"
#include "security_calc/ToSecuRawData.h"

namespace {

TrSTKDATA RecordOf(const TrZdtStkData& bar) {
  TrSTKDATA record{};
  record.Date = bar.wDate;
  record.Close = bar.fClose, record.Open = bar.fOpen, record.High = bar.fHigh, record.Low = bar.fLow;
  record.Change = bar.fChange, record.Volume = bar.fVolume;
  record.TradeCount = bar.iTrades, record.InnerVolume = bar.iInnerVol, record.OuterVolume = bar.iOuterVol;
  return record;
}

void Add(RecordRun& run, std::span<const std::uint8_t> record) {
  run.bytes.insert(run.bytes.end(), record.begin(), record.end());
  ++run.count;
}

}  // namespace

RecordRun GetDataWhole(DataService& service, int code, int period, std::string_view id, int first, int last) {
  constexpr int kFamilyShift = 12;
  if (code < code::kBarRecords || code > code::kStoredBars) return {};
  const DateRange range{static_cast<PackedDateTime>(first), static_cast<PackedDateTime>(last)};
  DataSources& sources = service.Sources();
  RecordRun run;
  if (code == code::kCompanyRecord) {
    FileWatch watch(history::FileName(history::kCompany, id));
    if (const auto company = sources.files.ReadCompany(id, watch)) Add(run, BytesOf(*company));
  } else if (code == code::kBarRecords) {
    const auto bars = service.Calculations().GetBars(period, id);
    const BarSpan window = BarsAsked(*bars, range);
    for (int i = window.last; i >= window.first; --i) Add(run, BytesOf(RecordOf((*bars)[i])));
  } else if (const auto kind = code != code::kStoredBars
                                   ? RecordKindOf((code - code::kBarRecords) << kFamilyShift, id == sources.weight_id)
                               : TGxPRD::IsDayWeekMonth(period) ? std::optional(history::Bars(period))
                                                                : std::nullopt) {
    const auto file = sources.files.Get(*kind, id);
    if (!file) return run;
    Bars dates;
    dates.Resize(file->Count());
    for (int i = 0; i < dates.size(); ++i) dates.when[i] = StartOfDay(DateOfRecord(*file, i));
    const BarSpan window = BarsAsked(dates, range);
    for (int i = window.last; i >= window.first; --i)
      Add(run, {file->Record(i), static_cast<std::size_t>(file->RecordSize())});
  }
  return run;
}

AxisPart GetFamilyDataArray(DataService& service, int family, int period, std::string_view id, int first, int last) {
  const std::vector<PackedDateTime> dates = service.Calculations().GetDateAxis(family, period, id);
  AxisPart part{{}, static_cast<int>(dates.size())};
  for (int i = std::max(std::min(first, last), 0); i <= std::min(std::max(first, last), part.total - 1); ++i)
    part.dates.push_back(AsElement(dates.rbegin()[i]));
  return part;
}

MinuteDayCounts GetMinuteBars(DataService& service, int period, std::string_view id) {
  MinuteDayCounts counts;
  if (TGxPRD::MinutesPerBar(period) == 0) return counts;
  const auto bars = service.Calculations().GetBars(period, id);
  for (int i = bars->size() - 1; i >= 0; --i) {
    if (i == bars->size() - 1 || bars->date(i) != bars->date(i + 1))
      counts.days.push_back(AsElement(StartOfDay(bars->date(i)))), counts.bars.push_back(0);
    ++counts.bars.back();
  }
  return counts;
}

TArrayOfSingle GetMarketCapTotals(DataService& service, TrDateW date) {
  const auto securities = service.Sources().lists.GetStkInfoRecs();
  const std::string indices[] = {service.Sources().weight_id, "00000"};
  const TArrayOfString close = {"[4,0,X]"};
  TArrayOfSingle totals;
  for (const int market : {TrStkInfoRec::kListed, TrStkInfoRec::kOverTheCounter}) {
    TArrayOfString ids = {indices[market]};
    TArrayOfDouble capitals = {0};
    for (const TrStkInfoRec& security : *securities)
      if (security.Kind == TrStkInfoRec::kStock && security.Market == market && security.Capital > 0)
        ids.push_back(security.StockID.str()), capitals.push_back(security.Capital);
    const TArrayOfSingle closes = service.Calculations().GetTable(ids, close, {StartOfDay(date), StartOfDay(date)});
    double value = 0;
    for (std::size_t i = 1; i < closes.size(); ++i)
      if (HasValue(closes[i])) value += capitals[i] * closes[i];
    totals.push_back(HasValue(closes[0]) && closes[0] > 0 ? static_cast<float>(value / closes[0]) : 0);
  }
  return totals;
}

Bytes GetBrokerDay(DataService& service, std::string_view id, TrDateW date) {
  const auto file = service.Sources().files.Get(history::kEachBroker, id);
  const auto brokers = service.Sources().lists.List(file_type::kBrokers);
  const auto* day = file ? file->Record<TrBRKDATA>(file->IndexOfDateOrAge(date)) : nullptr;
  if (!day || !brokers) return {};
  razo::TrBrokerDay answer;
  answer.Day = *day;
  for (int i = 0; FixedText<6> & code : answer.BrokerIDs) {
    const auto* broker = brokers->Record<TrBrokerLst>(i++);
    code.set(PadColumns(broker ? broker->BrokerID.str() : "", sizeof code));
  }
  return razo::Pack(answer);
}

std::string GetMeetingTexts(DataService& service, std::string_view id) {
  const auto security = service.Calculations().Store().FindSecuData(id);
  std::string text;
  if (security)
    for (const std::string& line : security->GetStringArray(code::kMeetingAddress)) text += line + "\r\n";
  return text;
}
