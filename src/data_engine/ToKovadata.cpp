#include "data_engine/ToKovadata.h"

#include "data_engine/DataService.h"
#include "data_engine/Served.h"
#include "data_engine/history_queries.h"
#include "feed/ToKernel.h"
#include "foundation/market/calc_codes.h"
#include "foundation/values/TGxVAR.h"
#include "indicators/likeness/TGxLIKE.h"

namespace {

using TGxVAR::SinglesToVariant;

std::string TagOf(std::string_view requester) {
  const std::size_t bar = requester.find('|');
  return Trim(bar == requester.npos ? requester : requester.substr(bar + 1));
}

DateRange RangeOf(int start, int end) { return {static_cast<PackedDateTime>(start), static_cast<PackedDateTime>(end)}; }

TArrayOfSingle TodaysMinuteField(ToKernel& kernel, int period, std::string_view id, int field) {
  constexpr std::pair<int, float MinuteBar::*> kFields[] = {
      {1, &MinuteBar::Open},   {2, &MinuteBar::High},         {3, &MinuteBar::Low},           {4, &MinuteBar::Close},
      {6, &MinuteBar::Volume}, {8, &MinuteBar::InsideVolume}, {9, &MinuteBar::OutsideVolume},
  };
  const auto row = std::ranges::find_if(kFields, [field](const auto& one) { return one.first == field; });
  const std::shared_ptr<ToSecu> security = kernel.CaseOfSecuType(id);
  if (row == std::end(kFields) || !security) return {};
  const MinuteBars today = period == Period::kOneMinute ? security->GetRealData_M01() : security->GetRealData_M05();
  TArrayOfSingle values;
  if (today.Date != 0)
    for (const MinuteBar& bar : today.Bars) values.push_back(bar.*row->second);
  return values;
}

class ToKovadata : public IKovadata {
  // As Served and ServedIfAny, for what the kernel answers. Without one the results stay empty.
  template <class... Results>
  auto Live(std::string_view method, Results&... results) {
    return [kernel = service_->Kernel(), served = Served(method, results...)](auto&& body) {
      return served([&] {
        if (kernel) body(*kernel);
      });
    };
  }
  template <class Result, class Ask>
  Status LiveIfAny(std::string_view method, Result& result, bool& ok, Ask ask) {
    return ServedIfAny(method, result, ok, [&] { return service_->Kernel() ? ask(*service_->Kernel()) : Result(); });
  }

 public:
  explicit ToKovadata(Ref<DataService> service) : service_(std::move(service)) {}

  // ---- Calculations

  Status GetFormulaValues(std::string_view formula, int period, std::string_view id, PackedDateTime start,
                          PackedDateTime end, std::string_view requester, Bytes& series, bool& ok) override {
    return ServedIfAny("ToKovadata.GetFormulaValues", series, ok, [&] {
      return SinglesToVariant(
          calculations().GetArrayOfDataVariant({formula, period, id, {start, end}, TagOf(requester)}));
    });
  }
  Status CalcFormulaArray(std::string_view formula, std::string_view id, int date, std::string_view requester,
                          Bytes& series, bool& ok) override {
    return ServedIfAny("ToKovadata.CalcFormulaArray", series, ok, [&] {
      return SinglesToVariant(
          calculations().CalcFormulaArray({formula, -1, id, RangeOf(date, date), TagOf(requester)}));
    });
  }
  Status RunScreeningEx(std::string_view ids, std::string_view requests, int start, int end, std::string_view requester,
                        Bytes& values, bool& ok) override {
    return ServedIfAny("ToKovadata.RunScreeningEx", values, ok, [&] {
      const TArrayOfString rows = SplitLines(Replace(ids, ",", "\n"));
      return SinglesToVariant(
          calculations().GetTable(rows, SplitLines(requests), RangeOf(start, end), TagOf(requester)));
    });
  }
  Status CalcLikeness(int kind, const Bytes& values, int level_count, int length, std::string_view options, Bytes& grid,
                      int& rows, int& columns, bool& ok) override {
    return Served("ToKovadata.CalcLikeness", grid, rows, columns, ok)([&] {
      const TrLikePar like = TGxLIKE::DoCalcLikeness(kind, values, options, level_count, length);
      grid = like.abGrid, rows = like.iGridRows, columns = like.iGridCols, ok = like.HasGrid();
    });
  }

  // ---- History

  Status GetFamilyDataArray(int family, int period, std::string_view id, int first, int last, Bytes& series, int& count,
                            bool& ok) override {
    return Served("ToKovadata.GetFamilyDataArray", series, count, ok)([&] {
      const AxisPart part = ::GetFamilyDataArray(*service_, family, period, id, first, last);
      series = SinglesToVariant(part.dates), count = part.total, ok = !series.empty();
    });
  }
  Status GetFamilyDataVariant(int family, int period, std::string_view id, int& count) override {
    return Served("ToKovadata.GetFamilyDataVariant",
                  count)([&] { count = ::GetFamilyDataArray(*service_, family, period, id, 0, 0).total; });
  }
  Status GetDataWhole(int code, int period, std::string_view id, int first, int last, Bytes& records, int& count,
                      bool& ok) override {
    return Served("ToKovadata.GetDataWhole", records, count, ok)([&] {
      RecordRun run = ::GetDataWhole(*service_, code, period, Trim(id), first, last);
      records = std::move(run.bytes), count = run.count, ok = count > 0;
    });
  }
  Status GetFieldTexts(int field, std::string_view id, int, int, std::string& lines, bool& ok) override {
    return ServedIfAny("ToKovadata.GetFieldTexts", lines, ok,
                       [&] { return field == code::kMeetingAddress ? GetMeetingTexts(*service_, id) : ""; });
  }
  Status GetMinuteBars(int period, std::string_view id, Bytes& days, Bytes& counts, bool& ok) override {
    return Served("ToKovadata.GetMinuteBars", days, counts, ok)([&] {
      const MinuteDayCounts found = ::GetMinuteBars(*service_, period, id);
      days = SinglesToVariant(found.days), counts = SinglesToVariant(found.bars), ok = !days.empty();
    });
  }
  Status GetMinuteBars2(int period, std::string_view id, int& count) override {
    return Served("ToKovadata.GetMinuteBars2", count)([&] {
      for (const float bars : ::GetMinuteBars(*service_, period, id).bars) count += ToInteger(bars);
    });
  }
  Status GetMarketCapTotals(TrDateW date, Bytes& totals, bool& ok) override {
    return ServedIfAny("ToKovadata.GetMarketCapTotals", totals, ok,
                       [&] { return SinglesToVariant(::GetMarketCapTotals(*service_, date)); });
  }
  Status ReleaseFileBuff105() override { return service_->Sources().files.Drop(history::kMarketMargin, ""), kDone; }

  // ---- Warnings

  Status OpenWarnStk(std::string_view formula, int period, std::string_view key, std::string_view ids) override {
    return Served("ToKovadata.OpenWarnStk")([&] { service_->Warnings().OpenWarnStk(formula, period, key, ids); });
  }
  Status ProcessWarnObj(std::string_view key, std::string_view ids, bool& ok) override {
    return Served("ToKovadata.ProcessWarnObj", ok)([&] { ok = service_->Warnings().ProcessWarnObj(key, ids); });
  }
  Status GetWarnStkRetStkList(std::string_view key, std::string& ids, bool& ok) override {
    return Served("ToKovadata.GetWarnStkRetStkList", ids, ok)([&] {
      const auto hits = service_->Warnings().GetWarnStkRetStkList(key);
      ids = hits.value_or(""), ok = hits.has_value();
    });
  }

  // ---- Today: securities

  Status GetClearDate(TrDateW& date) override {
    return Live("ToKovadata.GetClearDate", date)([&](ToKernel& k) { date = k.GetClearDate(); });
  }
  Status ForceClearMarket() override {
    return Live("ToKovadata.ForceClearMarket")([](ToKernel& k) { k.ClearTheRealMarket(); });
  }
  Status GET_REAL_DATA_Batch(std::string_view ids, std::string_view requests, Bytes& values, bool& ok) override {
    return LiveIfAny("ToKovadata.GET_REAL_DATA_Batch", values, ok,
                     [&](ToKernel& k) { return SinglesToVariant(k.GET_REAL_DATA_Batch(ids, requests)); });
  }
  Status GET_TICKLIST(std::string_view id, std::string_view function, int last, int count, Bytes& ticks, int& first,
                      int& total, bool& ok) override {
    const Status status = Live("ToKovadata.GET_TICKLIST", ticks, first, total, ok)([&](ToKernel& k) {
      const TickWindow window = k.GET_TICKLIST(id, count, last, ParseInt(function, 0));
      ticks = TGxVAR::ToVariant(window.Ticks), first = window.First, total = window.Total, ok = !ticks.empty();
    });
    if (!ok) first = 0, total = -1;
    return status;
  }
  Status GetTickListVariant(int period, std::string_view id, int field, Bytes& series, bool& ok) override {
    return LiveIfAny("ToKovadata.GetTickListVariant", series, ok,
                     [&](ToKernel& k) { return SinglesToVariant(TodaysMinuteField(k, period, id, field)); });
  }
  Status GetTradeAttrText(std::string_view id, std::string& text) override {
    return Live("ToKovadata.GetTradeAttrText", text)([&](ToKernel& k) { text = k.GetTradeAttrText(id); });
  }
  Status GetStkListByKind(int kind, int count, std::string& ids) override {
    return Live("ToKovadata.GetStkListByKind", ids)([&](ToKernel& k) { ids = k.GetStkListByKind(kind, count); });
  }
  Status GetSortedIdList(int kind, std::string& ids, bool& ok) override {
    return LiveIfAny("ToKovadata.GetSortedIdList", ids, ok, [&](ToKernel& k) { return k.GetSortedIdList(kind); });
  }
  Status GetSpotIdList(std::string& ids) override {
    return Live("ToKovadata.GetSpotIdList", ids)([&](ToKernel& k) { ids = k.GetSpotIdList(); });
  }
  Status GetOptIdList(std::string_view product, int kind, std::string& ids, bool& ok) override {
    return LiveIfAny("ToKovadata.GetOptIdList", ids, ok, [&](ToKernel& k) { return k.GetOptIdList(product, kind); });
  }
  Status GetFutureExecDate(std::string_view id, std::string& date) override {
    return Live("ToKovadata.GetFutureExecDate", date)([&](ToKernel& k) { date = k.GetFutureExecDate(id); });
  }

  // ---- Today: the whole market, abroad, news

  Status GetMarketStatVariant(int code, int period, Bytes& statistics, bool& ok) override {
    return LiveIfAny("ToKovadata.GetMarketStatVariant", statistics, ok,
                     [&](ToKernel& k) { return SinglesToVariant(k.GetMarketStatArray(code, period)); });
  }
  Status GetListB(Bytes& list, bool& ok) override { return Series('B', list, ok); }
  Status GetListC(Bytes& list, bool& ok) override { return Series('C', list, ok); }
  Status GetListD(Bytes& list, bool& ok) override { return Series('D', list, ok); }
  Status GetListK(Bytes& list, bool& ok) override { return Series('K', list, ok); }
  Status GetListL(Bytes& list, bool& ok) override { return Series('L', list, ok); }
  Status GetListM(Bytes& list, bool& ok) override { return Series('M', list, ok); }
  Status GetForexBid(int item, float& price, bool& ok) override {
    return Forex(&ToKernel::GetForexBid, item, price, ok);
  }
  Status GetForexAsk(int item, float& price, bool& ok) override {
    return Forex(&ToKernel::GetForexAsk, item, price, ok);
  }
  Status GetForexRate(int item, float& price, bool& ok) override {
    return Forex(&ToKernel::GetForexRate, item, price, ok);
  }
  Status GetIntlIndexOHLC(int item, float& reference, float& change, float& latest, float& low, float& high,
                          bool& ok) override {
    return Live("ToKovadata.GetIntlIndexOHLC", reference, change, latest, low, high, ok)([&](ToKernel& k) {
      const IntlIndexValues values = k.GetIntlIndexOHLC(item);
      reference = values.Reference, change = values.Change, latest = values.Latest, low = values.Low,
      high = values.High;
      ok = values.Complete();
    });
  }
  Status GetIntlIndexTicks(int index, Bytes& ticks, bool& ok) override {
    return LiveIfAny("ToKovadata.GetIntlIndexTicks", ticks, ok,
                     [&](ToKernel& k) { return SinglesToVariant(k.GetIntlIndexTicks(index)); });
  }
  Status GetNewsText(int number, std::string& text, bool& ok) override {
    return Live("ToKovadata.GetNewsText", text, ok)([&](ToKernel& k) {
      const auto news = k.GetNewsText(number);
      text = news.value_or(""), ok = news.has_value();
    });
  }
  Status GetNewsList(Bytes& numbers, std::string& headlines, bool& ok) override {
    return Live("ToKovadata.GetNewsList", numbers, headlines, ok)([&](ToKernel& k) {
      TArrayOfInteger found;
      for (const Headline& headline : k.GetNewsList())
        found.push_back(headline.Number), headlines += headline.Text + "\r\n";
      numbers = TGxVAR::IntegersToVariant(found), ok = !found.empty();
    });
  }

 private:
  ToKalcDataMgr& calculations() { return service_->Calculations(); }

  Status Series(char letter, Bytes& list, bool& ok) {
    return LiveIfAny("ToKovadata.GetListBCDKLM", list, ok, [&](ToKernel& k) { return k.DoGetListBCDKLM(letter); });
  }
  Status Forex(float (ToKernel::*get)(int), int item, float& price, bool& ok) {
    return Live("ToKovadata.GetForex", price, ok)([&](ToKernel& k) {
      price = (k.*get)(item);
      ok = HasValue(price) && price != 0;
    });
  }

  const Ref<DataService> service_;
};

}  // namespace

Ref<IKovadata> CreateKovadata(Ref<DataService> service) { return std::make_shared<ToKovadata>(std::move(service)); }
