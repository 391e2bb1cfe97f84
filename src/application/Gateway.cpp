#include "application/Gateway.h"

#include <algorithm>
#include <future>

#include "application/ToKOVA.h"
#include "application/TolStkGrpMgr.h"
#include "application/live/BrokerDay.h"
#include "application/live/OptionLists.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/TGxDTU.h"
#include "foundation/time/TGxPRD.h"
#include "records/service/IFiles.h"
#include "records/service/IKovadata.h"
#include "records/service/ITolvanData.h"
#include "records/service/operations.h"

namespace {

using TGxDTU::DateWordOf;

bool Ready(std::string_view service) {
  if (!KovaExists()) TGxDEBUG::LogExcept(Format("F_oKOVA=nil: TfrmMain.%s", service));
  return KovaExists();
}

// The body of a service that is one call of the application object.
#define FORWARD(call) return Ready(__func__) ? KOVA().call : decltype(KOVA().call)()

template <class Interface>
Ref<Interface> Maintenance(std::string_view service, Status (ITolvanData::*make)(Ref<Interface>&)) {
  Ref<ITolvanData> factory;
  Ref<Interface> made;
  if (Ready(service) && KOVA().Service() && KOVA().Service()->CreateTolvanData(factory) == kDone && factory)
    (*factory.*make)(made);
  return made;
}

constexpr struct {
  int Gateway::SaveDays::*days;
  Status (ISaveDay::*get)(int&);
  Status (ISaveDay::*set)(int);
} kSaveDays[] = {
    {&Gateway::SaveDays::stock, &ISaveDay::GetSTKDAY, &ISaveDay::SetSTKDAY},
    {&Gateway::SaveDays::week, &ISaveDay::GetWEEKDAY, &ISaveDay::SetWEEKDAY},
    {&Gateway::SaveDays::real, &ISaveDay::GetREALDAY, &ISaveDay::SetREALDAY},
    {&Gateway::SaveDays::broker, &ISaveDay::GetBRKDAY, &ISaveDay::SetBRKDAY},
    {&Gateway::SaveDays::price_volume, &ISaveDay::GetPQLDAY, &ISaveDay::SetPQLDAY},
    {&Gateway::SaveDays::margin, &ISaveDay::GetMARDAY, &ISaveDay::SetMARDAY},
};

constexpr struct {
  int kind;
  Status (IRecheckData::*recheck)(int&, std::string&, bool&);
} kRechecks[] = {
    {0, &IRecheckData::RecheckSTKDATA},     {1, &IRecheckData::RecheckSTKDATA_WEK},
    {2, &IRecheckData::RecheckSTKDATA_MON}, {4, &IRecheckData::RecheckREALDATA_M05},
    {5, &IRecheckData::RecheckBRKDATA},     {6, &IRecheckData::RecheckPQLDATA},
    {7, &IRecheckData::RecheckMARDATA},     {8, &IRecheckData::RecheckFORDATA},
    {9, &IRecheckData::RecheckOFFDATA},     {11, &IRecheckData::RecheckDSLFDATA},
    {13, &IRecheckData::RecheckTRUDATA},
};

TArrayOfSingle AsSeries(std::optional<float> value) { return value ? TArrayOfSingle{*value} : TArrayOfSingle(); }

}  // namespace

namespace Gateway {

std::string GetWeightIndexID() { return std::string(kWeightIndexId); }
std::string GetWeightIndexName() { return std::string(kWeightIndexName); }
std::string GetOtcIndexID() { return std::string(kOtcIndexId); }
std::string GetOtcIndexName() { return std::string(kOtcIndexName); }

bool IsConnected() { return KovaExists() && KOVA().link.connected; }
bool IsReceiverConnected() { return KovaExists() && KOVA().link.receiver; }
bool IsResenderConnected() { return KovaExists() && KOVA().link.resender; }
bool HasNewData() { return KovaExists() && KOVA().link.new_data; }

std::optional<Bytes> RAZO_OP(int operation, const Bytes& arguments) {
  if (!Ready(__func__)) return {};
  if (KOVA().Service()) return razo::Call(*KOVA().Service(), static_cast<razo::Operation>(operation), arguments);
  TGxDEBUG::LogExcept(Format("F_oKOVA.Pty_oVORDB=nil: TfrmMain.RAZO_OP: no=%d", operation));
  return {};
}

void RequestKernelOp21() {
  if (KovaExists() && KOVA().Service()) razo::SetDecoding(*KOVA().Service(), true);
}

TArrayOfSingle GetArrayOfData(const TrCalcParam& given, Order order, std::string_view tag,
                              const TArrayOfInteger& bars) {
  TrCalcParam request = given;
  if (!bars.empty()) {
    request.Start = static_cast<PackedDateTime>(bars.front());
    request.End = static_cast<PackedDateTime>(bars.back());
  }
  FORWARD(GetArrayOfData(request, order, tag));
}

TArrayOfString GetArrayOfDataStr(const TrCalcParam& request) { FORWARD(GetFieldTextLines(request)); }

TArraysOfSingle GetArraysOfDataX(const TrCalcParam& request, const TArrayOfInteger& codes) {
  FORWARD(GetArraysOfDataX(request, codes));
}

DateChoices GetPeriodSeries(int field, int period, std::string_view id, int date_style) {
  FORWARD(GetDateAxisTexts(field, period, id, date_style));
}

TArrayOfSingle GetOneValueFromServer(const TArrayOfInteger& codes, const ValueRequest& given) {
  if (!Ready(__func__)) return TArrayOfSingle(codes.size(), 0);
  TArrayOfSingle values;
  ValueRequest request = given;
  for (const int code : codes) {
    request.code = code;
    values.push_back(KOVA().GetValueAt(request));
  }
  return values;
}

TArrayOfSingle zGET_DATA_TABLE2C(const TArrayOfString& ids, const TArrayOfString& formulas, PackedDateTime start,
                                 PackedDateTime end, std::string_view tag) {
  FORWARD(RunScreeningEx(ids, formulas, start, end, tag));
}

int ReqDataCntFromServer(int field, int period, std::string_view id) { FORWARD(GetRecordCount(field, period, id)); }

void ERASE_PREX_VALUE(TArrayOfSingle& series, std::string_view id, int field, int period, int count, int first,
                      int last) {
  FORWARD(EraseBeyondServerCount(series, id, field, period, count, first, last));
}

std::optional<ConditionAverages> DO_CALC_TEST_K_Results(const ConditionTrial& trial) {
  FORWARD(CalcConditionAverages(trial));
}

TArrayOfSingle PreGet_RealDataBatch(std::string_view id, int argument, const TArrayOfInteger& codes) {
  FORWARD(GetRealValueList(id, argument, codes));
}

TArrayOfSingle PreGet_RealDataBatch_Parameters(std::string_view id, const TArrayOfString& items) {
  FORWARD(GetRealValues(id, items));
}

TArrayOfSingle zGET_REAL_DATA_Batch(std::string_view id, const TArrayOfString& items) {
  FORWARD(GetRealDataBatch(id, items));
}

TArrayOfSingle GetRealValueListOfT(int field, std::string_view id, int period) {
  FORWARD(GetTodayTickValues(field, id, period));
}

TArraysOfSingle GetRealDataList_BCDKLM(const TArrayOfInteger& codes, int period) {
  if (!Ready(__func__)) return {};
  TArraysOfSingle all;
  for (const int code : codes) all.push_back(KOVA().GetMarketStat(code, period));
  return all;
}

MinuteDays zGET_REALDATA_NUMBER_LIST(int period, std::string_view id) { FORWARD(GetRealDataNumberList(period, id)); }
TickPage GetTickList(TickKind kind, std::string_view id, int last, int count) {
  FORWARD(GetTickList(kind, id, last, count));
}
TArrayOfString zGetSortedIdList(int kind) { FORWARD(GetSortedIdList(kind)); }
TArrayOfString zGET_SORTED_IDLIST(int kind, int count) { FORWARD(GetListByKind(kind, count)); }
NewsList zGET_NEWS_TITLE() { FORWARD(GetNewsTitles()); }
std::optional<std::string> zGET_NEWS_CONTENT(int number) { FORWARD(GetNewsContent(number)); }
std::string zGET_FUTURE_EXECDATE(std::string_view id) { FORWARD(GetFutureExecDate(id)); }

TArrayOfSingle zGetForexPer(ForexKind kind, int item) {
  if (!Ready(__func__)) return {};
  switch (kind) {
    case ForexKind::Rate:
      return AsSeries(KOVA().GetForexRate(item));
    case ForexKind::LowerPrice:  // the feed calls it the ask
      return AsSeries(KOVA().GetForexAsk(item));
    case ForexKind::HigherPrice:
      return AsSeries(KOVA().GetForexBid(item));
    case ForexKind::IndexQuote:
      if (const auto q = KOVA().GetIntlIndexOHLC(item)) return {q->reference, q->high, q->low, q->latest, q->change};
      break;
    case ForexKind::IndexTicks:
      return KOVA().GetIntlIndexTicks(item);
  }
  return {};
}

void Update_PID_OBJLIST() { FORWARD(Options().ReloadProducts()); }
void UpdateOptionObjList(std::string_view product, int month) { FORWARD(Options().ReloadChain(product, month)); }

void zOpenWarnStk(std::string_view formula, int period, std::string_view key, const TArrayOfString& ids) {
  FORWARD(OpenWarnStk(formula, period, key, ids));
}
bool zCalcWarnStk(std::string_view key, const TArrayOfString& ids) { FORWARD(CalcWarnStk(key, ids)); }
std::optional<TArrayOfString> zGetWarnStkRetStkList(std::string_view key) { FORWARD(GetWarnStkResult(key)); }

PriceVolume StatisticOfPqlData(std::string_view id, PackedDateTime date) {
  FORWARD(GetPriceVolume(id, DateWordOf(date), DateWordOf(date)));
}

PriceVolume StatisticOfPqlData_Sum(std::string_view id, PackedDateTime first, PackedDateTime last) {
  FORWARD(GetPriceVolume(id, DateWordOf(first), DateWordOf(last)));
}

Bytes zGET_KOVA_DATA(int code, int period, std::string_view id, int first, int last) {
  FORWARD(GetKovaData(code, period, id, first, last));
}

std::optional<BrokerDay> zGetBrkDataFileRec(std::string_view id, TrDateW date) {
  FORWARD(GetBrokerDataRecord(id, date));
}

std::optional<BrokerDataList> GetBrokerDataList(std::string_view id, int period, const TArrayOfInteger& fields,
                                                PackedDateTime start, PackedDateTime end) {
  FORWARD(GetBrokerDataList(id, period, fields, start, end));
}

std::optional<WeightValues> GetWeightValues(PackedDateTime date) {
  if (!Ready(__func__)) return {};
  auto computed = std::async(std::launch::async, [date] { return KOVA().GetWeightValuesOfDate(DateWordOf(date)); });
  while (computed.wait_for(std::chrono::milliseconds(5)) != std::future_status::ready) Loop::Pump();
  return computed.get();
}

SaveDays GetSaveDay() {
  SaveDays days;
  if (const auto kept = Maintenance(__func__, &ITolvanData::GetSaveDay))
    for (const auto& family : kSaveDays) (*kept.*family.get)(days.*family.days);
  return days;
}

void SetSaveDay(const SaveDays& days) {
  if (const auto kept = Maintenance(__func__, &ITolvanData::GetSaveDay))
    for (const auto& family : kSaveDays) (*kept.*family.set)(days.*family.days);
}

Outcome OnOffMarket(Listing what, std::string_view id, std::string_view name) {
  Outcome outcome;
  const auto list = Maintenance(__func__, &ITolvanData::GetOnOffMarket);
  if (!list) return outcome;
  auto& [code, message] = outcome;
  bool changed = false;
  switch (what) {
    case Listing::Add:
      list->AddOneSecu(id, name, code, message, changed);
      break;
    case Listing::Remove:
      list->AddSecuList(id, code, message, changed);
      break;
    case Listing::RemoveWarrants:
      list->ApplyDelistingList(code, message, changed);
      break;
    case Listing::RemoveBonds:
      list->ApplyListingList(code, message, changed);
      break;
    case Listing::Restore:
      list->RestoreSecuList(code, message, changed);
      break;
  }
  if (changed || what == Listing::Remove) KOVA().ReloadStkTable();
  return outcome;
}

Outcome RecheckData(int kind) {
  Outcome outcome;
  bool ok = false;
  if (const auto data = Maintenance(__func__, &ITolvanData::GetRecheckData))
    for (const auto& family : kRechecks)
      if (family.kind == kind) (*data.*family.recheck)(outcome.code, outcome.message, ok);
  return outcome;
}

void StopUpkeep() {
  Ref<ITolvanData> upkeep;
  if (Ready(__func__) && KOVA().Service() && KOVA().Service()->CreateTolvanData(upkeep) == kDone && upkeep)
    upkeep->StopUpkeep();
}

std::shared_ptr<IModifyData> GetModifyData() { return Maintenance(__func__, &ITolvanData::GetModifyData); }

void CLEAR_REAL_DATA() {
  if (!Ready(__func__) || !KOVA().Kovadata()) return;
  KOVA().Kovadata()->ForceClearMarket();
  KOVA().ClearLiveValues();
}

void CHECK_USERID(std::string_view account_id, std::string_view account_no) {
  if (!Ready(__func__)) return;
  Settings& settings = KOVA().settings;
  const std::string current = settings.USER_GLOBAL_ID;
  settings.user.SetString("USER_GLOBAL_ID", KOVA().MakeGlobalId(account_no));
  settings.USER_GLOBAL_ID = current;
  settings.account_id = account_id;
  settings.account_no = account_no;
}

std::string BarDateTimeText(std::string_view id, int period, PackedDateTime bar, std::optional<int> date_style) {
  const int step = TGxPRD::MinutesPerStep(period);
  if (step == 0 && period != -1 && !TGxPRD::IsDayWeekMonth(period)) return {};
  const std::string day =
      TGxUnionDate::FormatDate(DateWordOf(bar), date_style.value_or(step ? GetMinuteDateFormat() : GetDayDateFormat()));
  return step ? day + ' ' + IndexToTimeText(step, id, 0, TGxDTU::TimeWordOf(bar)) : day;
}

std::string DateRangeText(PackedDateTime first, PackedDateTime last) {
  return TGxUnionDate::DateRangeToText(first, last, GetRangeDateFormat());
}

std::string IndexToTimeText(int step, std::string_view id, int mode, int index) {
  return TGxUnionDate::MinutesToText(KovaExists() ? KOVA().OpeningMinute(id) : kOpeningMinute, index, step, mode);
}

std::string GetFuncFileName(std::string_view folder, int screen) { return Format("%s\\F%6.6d", folder, screen); }

int GetMarketOfCode(std::string_view id) { return KovaExists() ? KOVA().Groups().GetCodeMarket(id) : kMarketUnknown; }
int GetFloatPos(std::string_view id, float price) { FORWARD(GetFloatPos(id, price)); }
bool IsInMsciList(std::string_view id) { return !KovaExists() || !KOVA().Groups().IsStock(id); }

}  // namespace Gateway
