#include "data_engine/subscriptions/ToSubsCri.h"

#include "data_engine/subscriptions/conditions.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "foundation/time/TGxDTU.h"
#include "security_calc/formulas/formula_web.h"

namespace {

constexpr int kTradeVolumeCodes[] = {2031, 2057};
constexpr int kLeastFormulaFields = 4;

}  // namespace

Subscribed::Subscribed(std::string_view criterion) : period(std::max(ParseInt(FieldOf(criterion, '&', 1), 0), 0)) {}

bool Subscribed::Watches(const std::string& id) const {
  return std::ranges::any_of(subscriptions, [&](const Subscription& one) { return one.ids.contains(id); });
}

std::set<std::string> Subscribed::Ids() const {
  std::set<std::string> ids;
  for (const Subscription& one : subscriptions) ids.insert(one.ids.begin(), one.ids.end());
  return ids;
}

void Subscribed::AddOne(Subscription subscription) {
  if (std::ranges::find(subscriptions, subscription.text, &Subscription::text) == subscriptions.end())
    subscriptions.push_back(std::move(subscription));
}

std::optional<TArrayOfString> Subscribed::DeleteOne(std::string_view text) {
  const auto found = std::ranges::find(subscriptions, text, &Subscription::text);
  if (found == subscriptions.end()) return {};
  TArrayOfString freed(found->ids.begin(), found->ids.end());
  subscriptions.erase(found);
  std::erase_if(freed, [this](const std::string& id) { return Watches(id); });
  return freed;
}

void Subscribed::AddHits(TArrayOfString& hits, const std::string& id, float value) const {
  for (const Subscription& one : subscriptions)
    if (one.ids.contains(id)) hits.push_back(Format("%.0f,%s", value, one.reported));
}

ToSubsCri::ToSubsCri(std::string_view criterion) : Subscribed(criterion) {
  for (const std::string& item : SplitDelimited(FieldOf(criterion, '&', 0), '#')) items.emplace_back(item);
}

bool ToSubsCri::Valid() const {
  return !items.empty() && std::ranges::all_of(items, [](const ToSubsCriItem& item) { return item.F_WarnNo > 0; });
}

void ToSubsCri::Reset(const SubsView& security) {
  if (security.future) return ResetFutureItems(items, security);
  for (ToSubsCriItem& item : items) item.doReset_Warn(security);
}

void ToSubsCri::ResetAll() {
  for (ToSubsCriItem& item : items)
    for (auto& [id, state] : item.States) state = {};
}

bool ToSubsCri::Fires(const SubsView& stock, float& value) {
  auto verdict = ToSubsCriItem::kFails;
  for (ToSubsCriItem& item : items) {
    verdict = item.doCheck_Warn(stock);
    if (verdict == ToSubsCriItem::kFails) break;
    if (std::ranges::count(kTradeVolumeCodes, item.F_WarnNo)) value = stock.quote.trade_volume;
  }
  return verdict == ToSubsCriItem::kHolds;
}

ToSubsCriComp::ToSubsCriComp(std::string_view criterion) : Subscribed(criterion) {
  const std::string conditions = FieldOf(criterion, '&', 0);
  valid = IsFormulaCode(ParseInt(FieldOf(conditions, ',', 0), -1));
  for (const std::string& condition : SplitDelimited(conditions, ';')) {
    const TArrayOfString fields = SplitDelimited(condition, ',');
    if (std::ssize(fields) >= kLeastFormulaFields && ParseInt(fields[0], -1) != -1)
      formulas.push_back(ParseStoredFormula(condition));
  }
}

bool ToSubsCriComp::Holds(const SubsView& stock) const {
  return !formulas.empty() && std::ranges::all_of(formulas, [&](const TrStkDataObjParInfo& formula) {
    if (!IsFormulaCode(formula.iCode) || !stock.RawData()) return false;
    ToRawDataBuff buffer;
    buffer.rParInfo = formula;
    buffer.rParInfo.iOverridePeriod = Period::kOneMinute;
    buffer.rParInfo.wOverrideTime = static_cast<TrTimeW>(std::min(MinutesSinceOpening(stock.now), kSessionMinutes));
    const PackedDateTime bar = TGxDTU::BarsSoFarToday(formula.iPeriod, stock.date);
    Evaluation evaluation(*stock.RawData(), formula.iPeriod);
    const TArrayOfSingle values = CalcValue_faVORWEB_500(
        evaluation, {.iFAT = formula.iCode, .iPrd = formula.iPeriod, .zDS = bar, .zDE = bar, .pBuff = &buffer});
    return !values.empty() && HasValue(values.back()) && values.back() != 0;
  });
}
