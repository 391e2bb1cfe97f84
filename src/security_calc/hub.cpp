// ToSecuRawData::CalcValue: from the range and the parameter text of a request to the lines of an evaluation.
#include <algorithm>
#include <cstring>

#include "foundation/Guard.h"
#include "foundation/market/calc_codes.h"
#include "foundation/text/TGxVI.h"
#include "foundation/text/Text.h"
#include "foundation/time/TGxDTU.h"
#include "indicators/likeness/TGxLIKE.h"
#include "security_calc/CalcRequest.h"
#include "security_calc/Formula.h"
#include "security_calc/ToSecuRawData.h"
#include "security_calc/conditions/condition_list.h"
#include "security_calc/formulas/formula_web.h"
#include "security_calc/lines/likeness.h"
#include "security_calc/rows.h"

using namespace secu_calc;
using TGxVI::InRange;

namespace {

constexpr PackedDateTime kLargestCount = 20000;
constexpr std::size_t kSevenValues = 7;
constexpr int kComingBars = 0x20001, kConditionList = 0x20064;

// The bars of a field or a chip, and `warm` more in front. Besides two date-times a range can be two indexes from the
// oldest bar, or a date-time and a count of bars: of fields before that bar, and so many again in place of `warm`; of
// chips up to it.
std::optional<BarSpan> FieldRange(const Bars& bars, const CalcRequest& request, int warm, bool chips) {
  auto [start, end] = std::minmax(request.zDS, request.zDE);
  BarSpan window{static_cast<int>(start), static_cast<int>(end)};
  if (end > kLargestCount) window.last = bars.NotLaterThan(end);
  if (start > kLargestCount) {
    window.first = bars.NotEarlierThan(TGxDTU::TimeWordOf(bars.when.back()) == 0 ? start & 0xFFFF0000 : start);
  } else if (end > kLargestCount) {
    const int count = static_cast<int>(start);
    window.first = window.last - count + chips;
    if (count < 1 || window.first < 0) return {};
    if (!chips) warm = count;
  }
  return BarSpan{FirstBar(window.first, std::max(1.0 * warm + request.iPreDay, 0.0)), window.last};
}

int WarmUpOf(int code, const CodeInfo& info, std::span<const float> par) {
  if (InRange(code, code::kMarginChange, code::kShortChangePercent)) return 1;
  if (code == code::kCapital) return 0;  // its parameter is a factor
  return info.parameters == 1 && info.group != CodeInfo::kLiveField ? DecodeChipParams(par).bars : 0;
}

// From the bar of the start, or the first, to that of the end. Conditions and signals also take counts of bars back.
BarSpan LineRange(const Bars& bars, const CalcRequest& request) {
  const bool counts = InRange(request.iFAT, 0x20000, 0x3FFFF);
  const auto find = [&](PackedDateTime key) { return counts ? bars.Find(key).value_or(-1) : bars.NotLaterThan(key); };
  return {FirstBar(std::max(find(request.zDS), 0), request.iPreDay), find(request.zDE)};
}

Series GapsAsZero(Series values) {
  std::replace_if(
      values.begin(), values.end(), [](float value) { return !HasValue(value); }, 0.0f);
  return values;
}

Series OfTable(Evaluation& evaluation, const CalcRequest& request, const CodeInfo& info) {
  const int code = request.iFAT;
  const Bars& bars = evaluation.bars();
  const Series par =
      code == kComingBars ? Series{static_cast<float>(ParseInt(request.sPar, 5))} : UnpackParameters(request.sPar);
  if (InRange<int>(code, live::kNoneAtAsk, live::kNewLow))
    return evaluation.Answer(code, par, {bars.size() - 1, bars.size() - 1});
  if (info.group <= CodeInfo::kFundamental) {
    const auto window = FieldRange(bars, request, WarmUpOf(code, info, par), info.group == CodeInfo::kChip);
    Series values = window ? evaluation.Answer(code, par, *window) : Series();
    return info.group == CodeInfo::kFundamental ? GapsAsZero(std::move(values)) : values;
  }
  const BarSpan window = LineRange(bars, request), newest{window.last, window.last};
  if (info.group == CodeInfo::kCondition) {
    if (info.parameters > 0 && par.size() < kSevenValues) return {};
    return window.last < 0 ? Series{0} : evaluation.Answer(code, par, newest);
  }
  if (info.group == CodeInfo::kSignal) {
    const bool one_value =
        InRange(code, 0x303E8, 0x303FC) || InRange(code, 0x30400, 0x307D0);  // of the company's figures
    return GapsAsZero(evaluation.Answer(code, par, one_value && window.size() > 0 ? newest : window));
  }
  const bool of_newest_bar = info.group == CodeInfo::kOwnLength && InRange(code, 0x20000, 0x20FFF);
  return evaluation.Answer(code, par, of_newest_bar ? bars.all() : window);
}

Series Likeness(Evaluation& evaluation, const CalcRequest& request) {
  if (!request.pBuff) return {};
  const TrKalcPar& sample = request.pBuff->rLikeness;
  const Bars& bars = evaluation.bars();
  const int first = std::max(FirstBar(bars.NotLaterThan(request.zDS), request.iPreDay), 0);
  const BarSpan over{FirstBar(first + 1, sample.rLikePar.iDayCount), std::max(bars.NotLaterThan(request.zDE), 0)};
  TArrayOfString terms = sample.asPar;
  const bool candles = LikenessKind(sample.iFAT) == TGxLIKE::kCandles;
  while (terms.size() < (candles ? 4 : 1)) terms.push_back(std::to_string(candles ? kOpen + terms.size() : +kClose));
  TArraysOfSingle lines;
  for (const std::string& term : terms) {
    const auto formula = Formula::Parse(term);
    if (!formula) return {};
    lines.push_back(formula->Run(evaluation, over));
  }
  Series scores = CalcLikenessScan(sample, std::move(lines));
  if (!IsLikenessCode(request.iFAT))
    for (float& score : scores) score = score > request.pBuff->fThreshold ? score : 0;
  return scores;
}

Series RatesAfterSignals(const Bars& bars, const CalcRequest& request) {
  const Series values = UnpackParameters(request.sPar);
  const int horizons = values.empty() ? -1 : std::bit_cast<int>(values[0]);
  if (horizons < 0 || horizons >= std::ssize(values)) return {};
  const Series signals(values.rbegin(), values.rend() - 1 - horizons);
  return CALC_UpR_DnR(bars, signals, std::span(values).subspan(1, horizons))[request.iFAT - 0xFF8 + 1];
}

Series Screen(Evaluation& evaluation, std::string_view list) {
  TArrayOfString labels = MatchConditionList(evaluation, list);
  const bool any = !labels.empty();
  evaluation.security().SetConditionLabels(std::move(labels));
  return {any ? 1.0f : 0.0f};
}

Series Dispatch(Evaluation& evaluation, const CalcRequest& request) {
  const int code = request.iFAT;
  if (evaluation.bars().empty()) return {};
  if (const auto info = FindCode(code)) return OfTable(evaluation, request, *info);
  if (code == kConditionList) return Screen(evaluation, request.sPar);
  if (InRange(code, 0xFF8, 0xFFA)) return RatesAfterSignals(evaluation.bars(), request);
  if (InRange<int>(code, FormulaWeb::kCross, FormulaWeb::kOneTerm)) return CalcValue_faVORWEB_500(evaluation, request);
  if (IsLikenessCode(code) || code == 0x20000 || InRange(code, 0x30384, 0x30385) || InRange(code, 0x30387, 0x30388))
    return Likeness(evaluation, request);
  return {};
}

}  // namespace

TArrayOfSingle ToSecuRawData::CalcValue(const CalcRequest& request) {
  return Guard("ToSecuRawData.CalcValue", Series(), [&](std::string& step) {
    step = Format(": F_sSecuID=%s, _iFAT=%d", identity_.id, request.iFAT);
    Evaluation evaluation(*this, request.iPrd);
    return Dispatch(evaluation, request);
  });
}

std::string PackParameters(std::span<const float> values) {
  return {reinterpret_cast<const char*>(values.data()), values.size_bytes()};
}

TArrayOfSingle UnpackParameters(std::string_view bytes) {
  TArrayOfSingle values(bytes.size() / sizeof(float));
  if (!values.empty()) std::memcpy(values.data(), bytes.data(), values.size() * sizeof(float));
  return values;
}
