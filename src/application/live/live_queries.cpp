// What the feed holds of today: quotes, trades, foreign markets, news, the hits of warnings.
#include "application/State.h"
#include "application/lines.h"
#include "application/live/TickPage.h"

namespace {

template <class Method>
std::optional<float> PriceOf(const HeldService& service, Method method, int item) {
  float price = 0;
  return service.Ask(method, item, price) ? std::optional(price) : std::nullopt;
}

// The price of a combined futures contract is a difference, and may be 0 or less.
bool IsSound(const TrTick& tick, TickKind kind) {
  return tick.Hour <= 23 && tick.Minute <= 59 && tick.Second <= 59 && (kind == TickKind::Futures || tick.Price > 0);
}

}  // namespace

TArrayOfSingle ToKOVA::GetRealValues(std::string_view id, const TArrayOfString& items) {
  return state_->live_values.Get(state_->service, Trim(id), items);
}

TArrayOfSingle ToKOVA::GetRealValueList(std::string_view id, int argument, const TArrayOfInteger& codes) {
  TArrayOfString items;
  for (const int code : codes) items.push_back(std::to_string(code) + ',' + std::to_string(argument));
  return GetRealValues(id, items);
}

TArrayOfSingle ToKOVA::GetRealDataBatch(std::string_view id, const TArrayOfString& items) const {
  return LiveValues::Ask(state_->service, Trim(id), items);
}

void ToKOVA::ClearLiveValues() { state_->live_values.Clear(); }

TickPage ToKOVA::GetTickList(TickKind kind, std::string_view id, int last, int count) const {
  const std::string_view function = kind == TickKind::Futures  ? "107108"
                                    : kind == TickKind::Option ? "107109"
                                                               : "107107";
  Bytes bytes;
  TickPage page;
  if (!state_->service.Ask(&IKovadata::GET_TICKLIST, Trim(id), function, last, std::min(count, TickPage::kMostTicks),
                           bytes, page.first, page.total) ||
      bytes.size() < sizeof(TrTick))
    return {};
  page.ticks = TGxVAR::FromVariant<TrTick>(bytes);
  std::erase_if(page.ticks, [&](const TrTick& tick) { return !IsSound(tick, kind); });
  if (std::ssize(page.ticks) > TickPage::kMostTicks) page.ticks.resize(TickPage::kMostTicks);
  return page;
}

TArrayOfSingle ToKOVA::GetTodayTickValues(int field, std::string_view id, int period) const {
  if (TradingDate() == 0) return {};
  return state_->service.Series(&IKovadata::GetTickListVariant,
                                period == Period::kOneMinute ? period : Period::kFiveMinutes, Trim(id), field);
}

TArrayOfSingle ToKOVA::GetMarketStat(int code, int period) const {
  return state_->service.Series(&IKovadata::GetMarketStatVariant, code, period);
}

MinuteDays ToKOVA::GetRealDataNumberList(int period, std::string_view id) const {
  Bytes days, counts;
  if (!state_->service.Ask(&IKovadata::GetMinuteBars, period, Trim(id), days, counts)) return {};
  return {TGxVAR::VariantToSingles(days), TGxVAR::VariantToSingles(counts)};
}

TArrayOfString ToKOVA::GetSortedIdList(int kind) const {
  std::string text;
  return state_->service.Ask(&IKovadata::GetSortedIdList, kind, text) ? SplitLines(text) : TArrayOfString();
}

std::optional<float> ToKOVA::GetForexRate(int item) const {
  return PriceOf(state_->service, &IKovadata::GetForexRate, item);
}
std::optional<float> ToKOVA::GetForexBid(int item) const {
  return PriceOf(state_->service, &IKovadata::GetForexBid, item);
}
std::optional<float> ToKOVA::GetForexAsk(int item) const {
  return PriceOf(state_->service, &IKovadata::GetForexAsk, item);
}

std::optional<IntlQuote> ToKOVA::GetIntlIndexOHLC(int item) const {
  IntlQuote q;
  if (!state_->service.Ask(&IKovadata::GetIntlIndexOHLC, item, q.reference, q.change, q.latest, q.low, q.high))
    return {};
  return q;
}

TArrayOfSingle ToKOVA::GetIntlIndexTicks(int item) const {
  return state_->service.Series(&IKovadata::GetIntlIndexTicks, item);
}

NewsList ToKOVA::GetNewsTitles() const {
  Bytes numbers;
  std::string titles;
  if (!state_->service.Ask(&IKovadata::GetNewsList, numbers, titles)) return {};
  NewsList news{TGxVAR::VariantToIntegers(numbers), SplitLines(titles)};
  news.titles.resize(news.numbers.size());
  return news;
}

std::optional<std::string> ToKOVA::GetNewsContent(int number) const {
  std::string text;
  return state_->service.Ask(&IKovadata::GetNewsText, number, text) ? std::optional(text) : std::nullopt;
}

std::string ToKOVA::GetFutureExecDate(std::string_view id) const {
  std::string date;
  return Kovadata() && Kovadata()->GetFutureExecDate(Trim(id), date) == kDone ? date : "";
}

std::string ToKOVA::ConvertText(std::string_view id) const {
  std::string text;
  return Kovadata() && Kovadata()->GetTradeAttrText(Trim(id), text) == kDone ? text : "";
}

void ToKOVA::OpenWarnStk(std::string_view formula, int period, std::string_view key, const TArrayOfString& ids) const {
  if (Kovadata() && Kovadata()->OpenWarnStk(formula, period, key, Join(ids, ",")) != kDone)
    TGxDEBUG::LogExcept(Format("<KOVA>_sSOC=%s", formula));
}

bool ToKOVA::CalcWarnStk(std::string_view key, const TArrayOfString& ids) const {
  return state_->service.Ask(&IKovadata::ProcessWarnObj, key, Join(ids, "\r\n"));
}

std::optional<TArrayOfString> ToKOVA::GetWarnStkResult(std::string_view key) const {
  std::string ids;
  return state_->service.Ask(&IKovadata::GetWarnStkRetStkList, key, ids) ? std::optional(SplitItems(ids))
                                                                         : std::nullopt;
}
