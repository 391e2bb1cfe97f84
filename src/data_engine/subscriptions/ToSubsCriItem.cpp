#include "data_engine/subscriptions/ToSubsCriItem.h"

#include "data_engine/subscriptions/conditions.h"
#include "data_engine/subscriptions/subs_text.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/text/Text.h"
#include "foundation/text/delimited_text.h"
#include "foundation/time/TGxPRD.h"

namespace {

constexpr int kHighestCode = 9999;

int EndOfBar(const Civil& now, int period) {
  constexpr int kLastMinute = 13 * 60 + 45;
  const int length = TGxPRD::MinutesPerBar(period), minute = kOpeningMinute + MinutesSinceOpening(now);
  return length == 0 || minute > kLastMinute ? 0 : length * (minute / length + 1);
}

}  // namespace

bool SubsState::RangeLeft(const SubsView& view) const {
  return (day_high > 0 && view.quote.high > day_high) || (day_low > 0 && view.quote.low < day_low);
}

ToSubsCriItem::ToSubsCriItem(std::string_view text) {
  const TArrayOfString fields = SplitDelimited(text, ',');
  const auto number = [&](std::size_t i, int otherwise) {
    return i < fields.size() ? ParseInt(fields[i], otherwise) : otherwise;
  };
  if (const int code = number(0, -1); code >= 0 && code <= kHighestCode) F_WarnNo = code;
  Written.period = number(1, 0), Written.op = number(2, 0);
  for (std::size_t i = 3; i < fields.size(); ++i) {
    const std::optional<double> value = ParseFloat(fields[i]);
    Written.values.push_back(value && std::fabs(*value) <= kOutOfReach ? std::optional<float>(*value) : std::nullopt);
  }
  Terms = Written;
  if (const StockCondition* condition = FindStockCondition(F_WarnNo); condition && condition->imply)
    condition->imply(Terms);
}

bool ToSubsCriItem::doReset_Warn(const SubsView& stock) {
  const auto found = States.find(stock.id);
  if (found == States.end()) return false;
  SubsState& state = found->second = {.bar_end = EndOfBar(stock.now, Terms.period)};
  const StockCondition* condition = FindStockCondition(F_WarnNo);
  if (!condition) TGxDEBUG::LogExcept(Format("(未處理的MA_CODE)%s, F_WarnNo=%d", stock.id, F_WarnNo));
  const Probe probe{Terms, stock, state};
  if (!condition || condition->prepare) state.threshold = probe.OutOfReach();
  const bool ready = condition && (!condition->prepare || condition->prepare(probe));
  state.preparation = ready ? SubsState::kReady : stock.quote.volume < 1 ? SubsState::kNotYet : SubsState::kImpossible;
  return ready;
}

ToSubsCriItem::Verdict ToSubsCriItem::doCheck_Warn(const SubsView& stock) {
  const auto found = States.find(stock.id);
  if (found == States.end() || stock.quote.volume < 1) return kFails;
  SubsState& state = found->second;
  const StockCondition* condition = FindStockCondition(F_WarnNo);
  const bool bar_ended = state.bar_end != 0 && stock.quote.hour * 60 + stock.quote.minute >= state.bar_end;
  const bool stale = condition && condition->traits & kGoesStale && (state.RangeLeft(stock) || bar_ended);
  if (stale || state.threshold == 0 || state.preparation == SubsState::kNotYet) doReset_Warn(stock);
  if (state.preparation != SubsState::kReady || !condition->test) return kFails;

  const bool reported = state.hit;
  const std::optional<bool> hit = condition->test({Terms, stock, state});
  state.hit = hit.value_or(reported);
  if (!hit.value_or(false)) return kFails;
  return reported && !CountsAgain(condition->traits | kEachHitUnlessCrossing, Terms) ? kHoldsStill : kHolds;
}
