#include "security_calc/formulas/formula_web.h"

#include <algorithm>

#include "foundation/market/calc_codes.h"
#include "foundation/text/Text.h"
#include "foundation/text/utility_text.h"
#include "foundation/time/TGxDTU.h"
#include "security_calc/Formula.h"
#include "security_calc/ToSecuRawData.h"
#include "security_calc/rows.h"

using namespace secu_calc;
using namespace FormulaWeb;

namespace {

enum { kAbove, kBelow, kEqual, kAtLeast, kAtMost, kOtherThan };  // any other number is taken for the last

TArrayOfString TermsOf(std::string_view formula) {
  return formula.starts_with('[') ? TGxSOC::SplitTokens(formula) : TGxU::SplitFields(formula, ',');
}

Series OfTicks(Evaluation& evaluation, int code, const TrStkDataObjParInfo& stored) {
  constexpr int kFields[][2] = {{live::kNoneAtBid, live::kNoneAtAsk},
                                {live::kRisingRun, live::kFallingRun},
                                {live::kLargeTrades, live::kLargeTrades},
                                {live::kLockedUp, live::kLockedDown},
                                {live::kNewHigh, live::kNewLow}};
  LiveMarket* market = evaluation.security().store().Market();
  if (!market || code > kLastOfTicks) return {};
  const auto value =
      market->LiveField(evaluation.security().identity().id, kFields[code - kFirstOfTicks][stored.iCompare == kBelow],
                        stored.iCount, stored.iValue1, stored.iValue2);
  return value ? Series{*value} : Series();
}

// The judgements at place q of the terms' values.
struct Judge {
  const TArraysOfSingle& terms;
  int type, n;

  double at(std::size_t term, int q) const { return At(terms[term], q); }
  int direction() const { return type != kAbove ? kBelow : kAbove; }
  // Whether the test holds at q and the n - 1 places before it.
  template <class Test>
  bool throughout(int q, Test test) const {
    for (int d = q; d > q - n && d >= 0; --d)
      if (!test(d)) return false;
    return Known(at(0, q));
  }

  bool cross(int q) const {
    return terms.size() > 1 && CompareWithTolerance(direction(), at(0, q - 1), at(1, q - 1)) &&
           CompareWithTolerance(direction(), at(1, q), at(0, q));
  }
  bool turn(int q) const {
    return CompareWithTolerance(direction(), at(0, q - 1), at(0, q)) &&
           CompareWithTolerance(direction(), at(0, q - 1), at(0, q - 2));
  }
  bool rise(int q) const { return CompareWithTolerance(direction(), at(0, q - 1), at(0, q)); }

  bool order(int q) const {
    bool compared = false;
    const auto in_order = [&](int d) {
      for (std::size_t i = 1; i < terms.size() && Known(at(0, d)); ++i) {
        if (!Known(at(i, d) + at(i - 1, d))) continue;
        if (!CompareWithTolerance(type, at(i, d), at(i - 1, d))) return false;
        compared = true;
      }
      return true;
    };
    return throughout(q, in_order) && compared;
  }

  bool spread(int q) const {
    return throughout(q, [&](int d) {
      for (std::size_t j = 2; j < terms.size(); ++j) {
        for (std::size_t i = 1; i < j; ++i) {
          const double a = at(i, d), b = at(j, d), apart = a == b ? 0 : std::fabs(b - a) / (b != 0 ? b : a);
          if (Known(apart) && !CompareWithTolerance(direction(), at(0, d), apart)) return false;
        }
      }
      return true;
    });
  }

  bool new_extreme(int q) const {
    for (int d = q - 1; d >= 0 && q - d <= RoundToInteger(at(2, q)); --d)
      if (Known(at(1, d)) && !CompareWithTolerance(direction(), at(1, d), at(0, q))) return false;
    return Known(at(0, q) + at(2, q));
  }

  bool pairs(int q, bool sums) const {
    return throughout(q, [&](int d) {
      const auto pair = [&](int i) { return Tidy(sums ? at(i, d) + at(i + 1, d) : at(i, d) * at(i + 1, d)); };
      return !Known(pair(0) + pair(2)) || CompareWithTolerance(type, pair(2), pair(0));
    });
  }

  double operator()(int code, int q) const {
    switch (code) {
      case kCross:
        return cross(q);
      case kTurn:
        return turn(q);
      case kOrder:
        return order(q);
      case kSpread:
        return spread(q);
      case kNewExtreme:
        return new_extreme(q);
      case kProducts:
        return pairs(q, false);
      case kSums:
        return pairs(q, true);
      case FormulaWeb::kRise:
        return rise(q);
      default:
        return Known(at(0, q)) ? at(0, q) : 0;
    }
  }
};

}  // namespace

bool CompareWithTolerance(int type, double x, double y) {
  constexpr double kTolerance = 0.00001;
  const bool above = y > x + kTolerance, below = y < x - kTolerance;
  switch (type) {
    case kAbove:
      return above;
    case kBelow:
      return below;
    case kEqual:
      return std::fabs(y - x) <= kTolerance;
    case kAtLeast:
      return y > x - kTolerance;
    case kAtMost:
      return y < x + kTolerance;
    default:
      return above || below;
  }
}

TrStkDataObjParInfo ParseStoredFormula(std::string_view condition) {
  const TArrayOfString fields = TGxU::SplitFields(condition, ',');
  const auto number = [&](std::size_t i) { return i < fields.size() ? ParseInt(fields[i], 0) : 0; };
  TrStkDataObjParInfo stored{.iKind = static_cast<int>(fields.size()),
                             .iCode = number(0),
                             .iPeriod = number(1),
                             .iCompare = number(2),
                             .iCount = number(3),
                             .iValue1 = number(4),
                             .iValue2 = number(5),
                             .sFormula = {}};
  if (fields.size() > 4) stored.sFormula = Join(std::span(fields).subspan(4), ",");
  return stored;
}

TArrayOfSingle DO_CALC_faVORWEB_DSDE_500(Evaluation& evaluation, int code, const TrStkDataObjParInfo& stored,
                                         BarSpan window) {
  if (code < kCross || code > kOneTerm || Slice(evaluation.bars().close, window).empty()) return {};
  const auto run = [&](std::string_view term, BarSpan over) {
    const auto formula = Formula::Parse(term);
    return formula ? formula->Run(evaluation, over, {.stored = &stored}) : Formula::Result();
  };
  if (code == kOneTerm) return run(stored.sFormula, window).values;
  if (code >= kFirstOfTicks) return OfTicks(evaluation, code, stored);

  TArrayOfString texts = TermsOf(stored.sFormula);
  const std::size_t least = code == kOrder || code == kSpread    ? 2
                            : code == kNewExtreme                ? 3
                            : code == kProducts || code == kSums ? 4
                                                                 : 1;
  if (texts.size() < least || code > kValue) return Series(window.size(), 0);
  const int n = code >= kOrder && code <= kSums ? std::min(stored.iCount, window.last + 1) : 1;
  int before = std::max(n, 2);
  if (code == kNewExtreme) {
    texts.resize(3);
    for (const float bars : run(texts[2], window).values) before = std::max(before, RoundToInteger(bars));
  }
  const BarSpan over{std::min(window.first, std::max(window.first - std::min(before, window.last), 0)), window.last};
  TArraysOfSingle terms;
  for (const std::string& text : texts) {
    Formula::Result term = run(text, over);
    if (term.values.empty()) return {};
    if (term.usable || (code != kOrder && code != kSpread)) terms.push_back(std::move(term.values));
  }
  if (terms.empty()) return Series(window.size(), 0);
  const Judge judge{terms, stored.iCompare, n};
  return PerBar(window, [&](int i) { return judge(code, i - over.first); });
}

TArrayOfSingle CalcValue_faVORWEB_500(Evaluation& evaluation, const CalcRequest& request) {
  if (!request.pBuff) return {};
  const TrStkDataObjParInfo& stored = request.pBuff->rParInfo;
  if (request.iFAT >= kFirstOfTicks && request.iFAT < kOneTerm) return OfTicks(evaluation, request.iFAT, stored);
  if (stored.iKind <= 2) return {};
  Evaluation& own = evaluation.InPeriod(stored.iPeriod);
  const Bars& bars = own.bars();
  PackedDateTime start = request.zDS, end = request.zDE;
  if (&own != &evaluation) {
    const PackedDateTime now = TGxDTU::BarsSoFarToday(stored.iPeriod, evaluation.security().TradeDate());
    const bool minutes = !bars.empty() && TGxDTU::TimeWordOf(bars.when.back()) != 0;
    const int current = bars.NotEarlierThan(minutes ? now : now & 0xFFFF0000);
    if (current == bars.size() || bars[current].IsUntraded()) return {};
    for (PackedDateTime* moment : {&start, &end})
      if (*moment > 0xFFFF) *moment = (*moment & 0xFFFF0000) | TGxDTU::TimeWordOf(bars.when[current]);
  }
  const auto last = bars.Find(end);
  if (!last) return {};
  return DO_CALC_faVORWEB_DSDE_500(own, request.iFAT, stored,
                                   {FirstBar(bars.Find(start).value_or(0), request.iPreDay), *last});
}
