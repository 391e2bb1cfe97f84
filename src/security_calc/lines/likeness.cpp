#include "security_calc/lines/likeness.h"

#include <algorithm>

#include "indicators/likeness/TGxLIKE.h"
#include "security_calc/ToSecuRawData.h"

namespace secu_calc {
namespace {

constexpr int kLevels = 50;

TrKalcPar SampleOf(int code, const TArraysOfSingle& lines) {
  Series values;
  for (const Series& line : lines) values.insert(values.end(), line.rbegin(), line.rend());
  TrKalcPar sample;
  sample.iFAT = code;
  sample.rLikePar = TGxLIKE::CalcLikeness(LikenessKind(code), values, "", kLevels, static_cast<int>(lines[0].size()));
  return sample;
}

TArraysOfSingle Candles(const Bars& bars, BarSpan window) {
  return {Slice(bars.open, window), Slice(bars.high, window), Slice(bars.low, window), Slice(bars.close, window)};
}

// Parameters: the sample's length, the likeness that counts, the horizons.
Series LikenessStats(const Call& call) {
  constexpr int kBarsSearched = 260, kFirstCode = 0xFFB;
  const int length = call.n(0), last = call.window.last;
  if (length < 1 || last < length - 1) return {};
  Series key(call.par.begin(), call.par.end());
  key.push_back(static_cast<float>(last));
  const TArraysOfSingle& lines = call.evaluation.Kept(kFirstCode, key, [&] {
    const Bars& bars = call.bars();
    const TrKalcPar sample = SampleOf(TGxSOC::kLikeK, Candles(bars, {last - length + 1, last}));
    const int first = std::max(bars.size() - kBarsSearched, 0);
    Series signals = CalcLikenessScan(sample, Candles(bars, {first - length + 1, bars.size() - 1}));
    for (float& score : signals) score = score > call.par[1] ? score : 0;
    std::size_t horizons = 0;
    while (call.n(2 + horizons) > 0) ++horizons;
    return CALC_UpR_DnR(bars, signals, call.par.subspan(2, horizons));
  });
  return lines[(call.code - kFirstCode + 1) % 4];
}

TGxSTKPRC::Grid GridOf(const Call& call) { return call.evaluation.security().identity().grid; }
Series Projection(const Call& call) {
  return Likeness_Predict_K(call.bars(), call.window.last, call.n(1), call.n(0), GridOf(call));
}
Series ComingBars(const Call& call) {
  return Likeness_Predict_K(call.bars(), call.size() - 1, call.n(), 100, GridOf(call));
}

constexpr Row kRows[] = {
    {0xFFB, 0xFFE, LikenessStats, Defaults::AnyNumber(), Needs::kNothing, Reach::kOwnLength},
    {0xFFF, 0xFFF, Projection, {kRequired, kRequired}, Needs::kNothing, Reach::kOwnLength},
    {0x20001, 0x20001, ComingBars, {5}, Needs::kNothing, Reach::kOwnLength},
};

}  // namespace

bool IsLikenessCode(int code) {
  using namespace TGxSOC;
  return (code >= kLikeK && code <= kLikeBar) || code == kLikeKValues || code == kLikeLineValues ||
         code == kLikeBarValues;
}

int LikenessKind(int code) {
  if (code == TGxSOC::kLikeK || code == TGxSOC::kLikeKValues) return TGxLIKE::kCandles;
  return code == TGxSOC::kLikeBar || code == TGxSOC::kLikeBarValues ? TGxLIKE::kBars : TGxLIKE::kLines;
}

Series CalcLikenessScan(const TrKalcPar& sample, TArraysOfSingle lines) {
  const int length = sample.rLikePar.iDayCount, planes = static_cast<int>(lines.size());
  if (lines.empty() || length < 1 || !sample.rLikePar.HasGrid()) return {};
  const int count = static_cast<int>(lines[0].size()) - length + 1;
  int whole = count;  // stretches that do not begin before the history: three bars are like no pattern of twenty
  for (Series& line : lines) {
    if (count < 1 || line.size() != lines[0].size()) return {};
    whole = std::min(whole, count - static_cast<int>(std::ranges::find_if(line, HasValue) - line.begin()));
    std::reverse(line.begin(), line.end());
    for (std::size_t i = 1; i < line.size(); ++i)
      if (!HasValue(line[i])) line[i] = line[i - 1];
  }
  TrLikePar stretch = sample.rLikePar;
  Series scores(count, 0), values(static_cast<std::size_t>(planes) * length);
  for (int back = 0; back < whole; ++back) {
    for (int plane = 0; plane < planes; ++plane)
      std::copy_n(lines[plane].begin() + back, length, values.begin() + plane * length);
    if (TGxLIKE::CalcLikeness(LikenessKind(sample.iFAT), values, stretch))
      scores[count - 1 - back] = Tidy(TGxSOC::LikenessScore(sample, stretch.abGrid, planes));
  }
  return scores;
}

TArraysOfSingle CALC_UpR_DnR(const Bars& bars, const Series& signals, std::span<const float> horizons) {
  std::vector<int> signal_bars;
  for (int i = 0; i < std::ssize(signals); ++i)
    if (HasValue(signals[i]) && signals[i] != 0)
      signal_bars.push_back(bars.size() - static_cast<int>(signals.size()) + i);
  Series summary = {static_cast<float>(signal_bars.size())}, fell, rose, change;
  for (const float horizon : horizons) {
    const int ahead = std::clamp(RoundToInteger(horizon), 0, bars.size());
    double ups = 0, downs = 0, sum = 0, count = 0;
    for (const int bar : signal_bars) {
      const double then = At(bars.close, bar), later = At(bars.close, bar + ahead);
      if (then > 0 && Known(later)) ups += later > then, downs += later < then, sum += later / then - 1, ++count;
    }
    fell.push_back(Tidy(Ratio(downs * 100, count)));
    rose.push_back(Tidy(Ratio(ups * 100, count)));
    change.push_back(Tidy(Ratio(sum * 100, count)));
    summary.insert(summary.end(), {rose.back(), fell.back(), change.back()});
  }
  return {summary, fell, rose, change};
}

Series Likeness_Predict_K(const Bars& bars, int last, int ahead, int history, TGxSTKPRC::Grid grid) {
  constexpr int kLength = 20, kMostRows = 100000;
  if (bars.size() < 2 * kLength || last >= bars.size() || ahead < 0 || last - ahead < kLength) return {};
  if (history < 0 || history > kMostRows) return {};
  const auto closes_up_to = [&](int end) { return Slice(bars.close, {end - kLength + 1, end}); };
  const Series scores =
      CalcLikenessScan(SampleOf(TGxSOC::kLikeLine, {closes_up_to(last)}), {Slice(bars.close, {1, last - ahead})});
  if (scores.empty()) return {};
  const int match = last - ahead - static_cast<int>(std::max_element(scores.rbegin(), scores.rend()) - scores.rbegin());
  const auto spread = [&](int end) {
    const Series closes = closes_up_to(end);
    const auto [low, high] = std::minmax_element(closes.begin(), closes.end());
    return Ratio(*high, *low);
  };
  const double scale = Ratio(spread(match), spread(last));

  Series rows;
  for (int i = last - history + 1; i <= last; ++i) {
    const TrZdtStkData bar = i >= 0 ? bars[i] : TrZdtStkData();
    rows.insert(rows.end(),
                {AsElement(bar.When()), bar.fOpen, bar.fHigh, bar.fLow, bar.fClose, bar.fChange, bar.fVolume});
  }
  double close = bars.close[last];
  float shown = bars.close[last];
  for (int i = match; i < match + ahead; ++i) {
    const double before = close, factor = Ratio(scale, bars.close[i]);
    const auto projected = [&](const Series& field) {
      return before + (field[i + 1] - bars.close[i]) * before * factor;
    };
    const auto on_grid = [&](const Series& field) {
      return TGxSTKPRC::RoundWithTicks(Tidy(projected(field)), grid).price;
    };
    close = projected(bars.close);
    const float next = on_grid(bars.close);
    rows.insert(rows.end(), {0, on_grid(bars.open), on_grid(bars.high), on_grid(bars.low), next, Tidy(next - shown),
                             bars.volume[i + 1]});
    shown = next;
  }
  return rows;
}

RowGroup LikenessRows() { return {CodeInfo::kOwnLength, kRows}; }

}  // namespace secu_calc
