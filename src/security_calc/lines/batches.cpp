// The indicators that compute all their lines in one run.
#include <algorithm>

#include "indicators/kernels/TGxIDXCALC.h"
#include "indicators/series/TGxCALC.h"
#include "security_calc/lines/lines.h"

namespace secu_calc {
namespace {

using C = const Call&;
using BatchKernel = bool(const TGxIDXCALC::BatchCall&, TArraysOfSingle& lines, Series& extra);

TArraysOfSingle UpTo(int last, std::initializer_list<const Series*> columns) {
  TArraysOfSingle in;
  for (const Series* column : columns) in.emplace_back(column->begin(), column->begin() + last + 1);
  return in;
}
TArraysOfSingle Prices(const Bars& bars, int last) { return UpTo(last, {&bars.high, &bars.low, &bars.close}); }

TGxIDXCALC::BatchCall CallOn(const TArraysOfSingle& in, int values, std::span<const float> par = {}) {
  return {.key = {.security = {}, .last_index = values - 1}, .in = in, .par = par, .use_cache = false};
}

TArraysOfSingle Run(BatchKernel* kernel, const TArraysOfSingle& in, const Series& par) {
  TArraysOfSingle lines;
  Series extra;
  if (!kernel(CallOn(in, static_cast<int>(in[0].size()), par), lines, extra)) return {};
  for (Series& line : lines)
    for (float& value : line) value = Tidy(value);
  lines.push_back(std::move(extra));
  return lines;
}

Series Singles(std::initializer_list<int> periods) { return {periods.begin(), periods.end()}; }

// One of the lines that are kept under `first_code`.
Series Pick(C call, int first_code, int which, const std::function<TArraysOfSingle()>& compute) {
  const TArraysOfSingle& lines = call.evaluation.Kept(first_code, call.par, compute);
  return lines.empty() ? Series() : lines[which];
}

int Positive(int n, int otherwise) { return n > 0 ? n : otherwise; }

Series Kdj(C call) {  // the kernel's lines begin with the RSV, whose code is the last
  const int k = Positive(call.n(1), 3), d = HasValue(call.par[2]) ? Positive(call.n(2), 3) : k;
  return Pick(call, kStochasticK, (call.code - kStochasticK + 1) % 4,
              [&] { return Stochastics(call.bars(), call.size() - 1, Positive(call.n(0), 9), k, d); });
}

Series MacdLine(C call) {
  int last = call.size() - 1;  // the kernel refuses bars that end without a price
  while (last > 0 && !(std::fabs(call.bars().close[last]) > 0)) --last;
  Series line = Pick(call, kMacdDifference, call.code - kMacdDifference, [&] {
    return Macd(call.bars(), last, Positive(call.n(0), 9), Positive(call.n(1), 12), Positive(call.n(2), 26));
  });
  if (!line.empty()) line.resize(call.size(), kNoValue);
  return line;
}

Series Dmi(C call) {
  return Pick(call, kPlusDi, call.code - kPlusDi,
              [&] { return DirectionalMovement(call.bars(), call.size() - 1, call.n()); });
}

enum { kUpper, kMiddle, kLower };

Series DeviationChannel(C call) {
  if (call.size() < call.n()) return {};
  return Pick(call, kChannelTop, call.code == kChannelTop ? kUpper : kLower, [&] {
    return Run(TGxIDXCALC::DO_CALC_D2_BATCH_faIDX0034ABC, {call.bars().close}, {call.par[0], call.par[1]});
  });
}

Series TrendChannel(C call) {
  constexpr int kFirst = 0x11036, kLines[] = {kUpper, kLower, kMiddle};
  if (call.size() < call.n()) return {};
  return Pick(call, kFirst, kLines[call.code - kFirst], [&] {
    return Run(TGxIDXCALC::CalcIDX0509, Prices(call.bars(), call.size() - 1), {call.par[0], call.par[1]});
  });
}

Series Tower(C call) {
  constexpr int kTop = 0x224;
  return Pick(call, kTop, call.code == kTowerDirection ? 2 : call.code - kTop, [&] {
    TArraysOfSingle lines;
    if (TGxIDXCALC::CalcTowerLine(CallOn({call.bars().open, call.bars().close}, call.size()), lines))
      lines[0][0] = lines[1][0] = kNoValue;  // the first bar has no close before it, and 0 would be taken for a price
    return lines;
  });
}

enum { kBlockStart, kBlockEnd, kBlockDirection, kBlockDays };

// The newest blocks of the bars up to the window's last, as many as the window has places.
Series Blocks(C call) {
  const Bars& bars = call.bars();
  TArraysOfSingle lines;
  const auto in = UpTo(call.window.last, {&call.line(kDate), &bars.reference, &bars.close, &bars.change});
  if (!TGxIDXCALC::CalcThreeLineBreak(CallOn(in, call.window.size()), lines)) return {};
  if (call.code == 0x246) return lines[kBlockDays];
  if (call.code == 0x247) return lines[kBlockDirection];
  const TGxCALC::SeriesList ends = {lines[kBlockStart], lines[kBlockEnd]};
  return call.code == 0x248 ? TGxCALC::MaxOfSeries(ends) : TGxCALC::MinOfSeries(ends);
}

constexpr Row kBatches[] = {
    {kStochasticK, 0x20F, Kdj, {9, 3, kOptional}},
    {kMacdDifference, kMacdDistance, MacdLine, {9, 12, 26}, Needs::kPrice},
    {kPlusDi, 0x241, Dmi, {kRequired}},
    {kChannelTop, kChannelBottom, DeviationChannel, {20, 1}},
    {0x11036, 0x11038, TrendChannel, {20, 1}},
    {0x224, 0x225, Tower},
    {kTowerDirection, kTowerDirection, Tower},
    {0x246, 0x249, Blocks, {}, Needs::kNothing, Reach::kOwnLength},
};

}  // namespace

TArraysOfSingle Stochastics(const Bars& bars, int last, int n, int k, int d) {
  if (n < 1 || bars.size() < n + k) return {};
  return Run(TGxIDXCALC::DO_CALC_D2_BATCH_faIDX0006ABCD, Prices(bars, last), Singles({n, k, d}));
}

TArraysOfSingle Macd(const Bars& bars, int last, int signal, int fast, int slow) {
  if (bars.size() < std::max(fast, slow) + signal) return {};
  return Run(TGxIDXCALC::CalcMACD, Prices(bars, last), Singles({signal, fast, slow}));
}

TArraysOfSingle DirectionalMovement(const Bars& bars, int last, int n) {
  if (bars.size() < 2 * n) return {};
  return Run(TGxIDXCALC::CalcDMI, Prices(bars, last), Singles({n}));
}

Series ThreeLineBreakTurns(const Bars& bars) {
  // A block names the day that closed it in 16 bits. Each bar gives its number as its day, so blocks are found again by
  // walking on to the next bar whose number ends so.
  Series numbers(bars.size()), turns(bars.size(), 0);
  for (int i = 0; i < bars.size(); ++i) numbers[i] = AsElement(static_cast<PackedDateTime>(i % 0x7000) << 16);
  TArraysOfSingle lines;
  if (!TGxIDXCALC::CalcThreeLineBreak(CallOn({numbers, bars.reference, bars.close, bars.change}, bars.size()), lines))
    return turns;
  const Series& direction = lines[kBlockDirection];
  for (int block = 1, bar = 0; block < bars.size(); ++block) {
    if (!HasValue(direction[block - 1])) continue;
    const PackedDateTime day = AsDateTime(lines[kBlockDays][block]) >> 16;
    while (bar + 1 < bars.size() && AsDateTime(numbers[bar]) >> 16 != day) ++bar;
    if (direction[block] != direction[block - 1]) turns[bar] = direction[block];
  }
  return turns;
}

RowGroup BatchRows() { return {CodeInfo::kIndicator, kBatches}; }

}  // namespace secu_calc
