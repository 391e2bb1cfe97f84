#include "calc_manager/date_axis.h"

#include "calc_manager/DataSources.h"
#include "calc_manager/codes/price_volume.h"
#include "foundation/market/calc_codes.h"
#include "security_calc/ToSecuRawData.h"

namespace {

bool IsReportFamily(int family) { return family >= family::kStatements && family <= family::kMeetings; }
bool IsWithoutData(int family) { return family == 0x2000 || family == 0x9000 || family == 0xD000 || family == 0x10000; }

}  // namespace

std::optional<HistoryKind> RecordKindOf(int family, bool of_weight_index) {
  using namespace history;
  switch (family) {
    case family::kForeign:
      return kForeign;
    case family::kBreadth:
      return kUpDown;
    case family::kDayTrades:
      return kDayTrades;
    case family::kBrokerCounts:
      return kBrokerCounts;
    case family::kDealers:
      return kDealers;
    case family::kTrusts:
      return kTrusts;
    case family::kMainForce:
      return kMainForce;
    case family::kMarketMargin:
      return kMarketMargin;
    case family::kMargin:
      return of_weight_index ? kMarketMargin : kMargin;
    case family::kPriceVolume:
      return kPriceVolume;
    case family::kBrokers:
      return kEachBroker;
    case family::kDealerFirms:
      return kEachDealer;
    default:
      return {};
  }
}

TArrayOfInteger BarsWithRecords(const ToDatedFile* file, const Bars& bars) {
  TArrayOfInteger found;
  for (int i = 0; file && i < file->Count(); ++i) {
    const TrDateW date = DateOfRecord(*file, i);
    const int bar = bars.NotEarlierThan(StartOfDay(date));
    const bool belongs = bar < bars.size() && date >= bars.FirstDay();
    if (belongs && (found.empty() || found.back() < bar)) found.push_back(bar);
  }
  return found;
}

std::vector<PackedDateTime> DateAxisOf(int family, Evaluation& evaluation, DataSources& sources) {
  std::vector<PackedDateTime> dates;
  if (IsWithoutData(family)) return dates;
  if (IsReportFamily(family)) {
    for (const float date : evaluation.Get(family)) dates.push_back(AsDateTime(date));
    return dates;
  }
  const std::string& id = evaluation.security().identity().id;
  const auto kind = RecordKindOf(family, id == sources.weight_id);
  if (!kind) return evaluation.bars().when;
  if (!HasDayRecords(evaluation.period())) return dates;

  const auto file = sources.files.Get(*kind, id);
  if (evaluation.period() > kind->period) {
    for (const int bar : BarsWithRecords(file.get(), evaluation.bars())) dates.push_back(evaluation.bars().when[bar]);
    return dates;
  }
  for (int i = 0; file && i < file->Count(); ++i) dates.push_back(StartOfDay(DateOfRecord(*file, i)));
  if (const auto today = family == family::kPriceVolume ? TodaysDistribution(sources, id) : std::nullopt)
    dates.push_back(StartOfDay(today->Date));
  return dates;
}
