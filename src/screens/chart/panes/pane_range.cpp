#include "screens/chart/panes/pane_range.h"

#include <cmath>

#include "chart/renderers/bar_plot.h"
#include "foundation/market/TGxSTKPRC.h"
#include "foundation/market/calc_codes.h"
#include "indicators/catalogue/TGxKOVAU.h"
#include "indicators/catalogue/by_indicator.h"

namespace {

constexpr float kHuge = 2147483648.0f;
constexpr ValueRange kNothing{-kHuge, kHuge}, kBlank{0.01f, -0.01f};
constexpr int kPriceMargin = 20, kLineMargin = 8;  // pixels

constexpr int kNoCentre = -1;
constexpr ByIndicator kScaledByMainChart[] = {{true, {20, 23, 33, 412, 615, 818}}};
constexpr ByIndicator kCentres[] = {{0, {7, 403, 407, 503, 508, 812}}, {50, {804}}};
constexpr ByIndicator kWithoutZeros[] = {{true, {108, 300, 301, 308, 309}}};
constexpr ByIndicator kPercentages[] = {{true, {4, 5, 6, 8, 104, 406, 505, 604, 607, 611, 614, 801}}};
enum Floor { kFree, kAtZero, kAtLowest };
constexpr ByIndicator kFloors[] = {{kAtZero, {1, 314, 315, 316}}, {kAtLowest, {300, 301, 312, 313}}};
constexpr ByIndicator kPercentFields[] = {{true, {code::kForeignHeldRate, code::kMarginUsage, code::kShortUsage}}};

bool IsEmpty(const ValueRange& range) { return range.high < range.low; }
ValueRange Joined(const ValueRange& a, const ValueRange& b) {
  return {std::max(a.high, b.high), std::min(a.low, b.low)};
}
ValueRange Widened(const ValueRange& range, float part) {
  const float extra = (range.high - range.low) * part;
  return {range.high + extra, range.low - extra};
}
ValueRange Centred(const ValueRange& range, float centre) {
  const float reach = std::max(range.high - centre, centre - range.low);
  return {centre + reach, centre - reach};
}
ValueRange Unflattened(const ValueRange& range) {
  if (range.high != range.low) return range;
  const float extra = range.high == 0 ? 0.01f : std::fabs(range.high) * 0.01f;
  return {range.high + extra, range.low - extra};
}

bool ShowsDualBars(const TrDispInfo& record) {
  return record.MainVisible && IsInFamily(record.MainChartType, GT_DUAL_BAR);
}

ValueRange RangeOfLine(const TrDispInfo& record, const RangeInput& in, int item, bool with_zeros = true) {
  const bool arrows = IsInFamily(record.IdxChartTypes[item], GT_ARROW);
  const std::array<int, 2> slots = arrows ? ArrowSlots(item) : std::array{item, item};
  return RangeOfSlots(in.slots, std::span(slots).first(arrows ? 2 : 1), 0, in.bars.count - 1, with_zeros)
      .value_or(kNothing);
}

ValueRange CalcLineRange(const TrDispInfo& record, const RangeInput& in) {
  const int indicator = record.IdxNumber;
  const bool with_zeros = !ValueFor(indicator, kWithoutZeros, false);
  std::optional<float> centre;
  if (const int given = ValueFor(indicator, kCentres, kNoCentre); given != kNoCentre) centre = given;

  ValueRange range = kNothing;
  for (int item = kFirstLine; item < LinesEnd(record); ++item) {
    if (record.OwnScaleItems.Has(item) || !record.ScaleItems.Has(item)) continue;
    if (!centre) centre = in.look.CentreOf(record, item);
    if (record.IdxItemIds[item] > 0 && !record.HiddenItems.Has(item))
      range = Joined(range, RangeOfLine(record, in, item, with_zeros));
  }
  if (IsEmpty(range) && record.Count() > kFirstLine) {
    range = RangeOfLine(record, in, kFirstLine, with_zeros);
    if (!centre && record.OwnScaleItems.Has(kFirstLine)) centre = in.look.CentreOf(record, kFirstLine);
  }

  if (ValueFor(indicator, kPercentages, false)) range = Joined(range, {100, 0});
  if (indicator == 16) range = {std::max(range.high, 10.0f), 0};
  if (indicator == 608) range = Joined(range, {100, -100});
  if (IsEmpty(range)) return indicator == 300 || indicator == 301 ? ValueRange{1, 0} : range;
  if (range.high == range.low) range.high += 1;
  return centre ? Centred(range, *centre) : range;
}

struct MainParts {
  std::vector<int> highs, lows;  // slots
  float margin = 0;              // as a part of the range
};

MainParts PartsOf(int type, const std::array<int, TrDispInfo::kBaseItems>& sources) {
  constexpr float kMargin = 1.0f / 25;
  if (IsInFamily(type, GT_KLINE) || type == GT_PACK_KLINE) return {{sources[kHighSlot]}, {sources[kLowSlot]}};
  if (type >= GT_OHLC && type < GT_VOLUME) return {{sources[1], sources[2]}, {sources[1], sources[2]}};
  switch (type) {
    case GT_TOWER:
      return {{7, 8}, {7, 8}};
    case GT_VOLUME:
      return {{sources[kVolumeSlot]}, {sources[kVolumeSlot]}};
    case GT_CLOCK:
      return {{7}, {7}, kMargin};
    case GT_OX:
    case GT_THREE_PRICE:
      return {{8, 9}, {8, 9}, kMargin};
    case GT_TWIN_STAR:
      return {{sources[0]}, {sources[3]}};
    default:
      return {};
  }
}

// The range with the main chart in it. It notes the extremes, and the width of a clock's world.
ValueRange WithMainChart(ValueRange range, TrDispInfo& record, const RangeInput& in, const MainParts& parts) {
  const int type = record.MainChartType, last = in.bars.count - 1;
  const bool with_zeros = parts.lows != std::vector<int>{kLowSlot};  // a price of 0 is none
  ValueRange found{};
  int high_at = 0, low_at = 0;
  if (!TGxKOVAU::HighestOf(in.slots, with_zeros, found.high, high_at, last, 0, parts.highs) ||
      !TGxKOVAU::LowestOf(in.slots, with_zeros, found.low, low_at, last, 0, parts.lows) || !IsNear(found.high) ||
      !IsNear(found.low))
    return range;

  if (IsPriceScaled(type) || type == GT_TWIN_STAR) {
    record.HighestBar = static_cast<float>(high_at);
    record.HighestValue = found.high;
    record.LowestBar = static_cast<float>(low_at);
    record.LowestValue = found.low;
  }
  if (type == GT_VOLUME) found = {found.high > 0 ? found.high : 1, 0};
  if (const auto across = type == GT_CLOCK ? RangeOfSlots(in.slots, std::array{8}, 0, last) : std::nullopt) {
    const ValueRange world = Widened(Unflattened(*across), parts.margin);
    record.WorldLeft = world.low;
    record.WorldRight = world.high;
  }
  return Joined(range, Unflattened({std::max(found.high, found.low), std::min(found.high, found.low)}));
}

void CalcGridValues(TrDispInfo& record, const RangeInput& in) {
  const float high = record.RangeHigh, low = record.RangeLow;
  record.GridCount = 0;
  if (ValueRange{high, low} == kBlank || !IsNear(high) || !IsNear(low)) return;
  const bool on_ticks = record.MainVisible && IsPriceScaled(record.MainChartType) && low > 0;
  const int most = std::clamp(in.rows / 3, 5, 19) | 1;
  float step = (high - low) / static_cast<float>(most - 1), value = high;
  int count = 0;
  while (count < most - 1 && (count == 0 || value >= low + step / 2)) {
    record.GridValues[count++] = value;
    const float next =
        on_ticks ? TGxSTKPRC::StepPrice(0, value - step, in.grid) : high - step * static_cast<float>(count);
    if (on_ticks) step = std::max(step, value - next);
    value = next;
  }
  record.GridValues[count++] = low;
  record.GridCount = count;
}

void SetRange(TrDispInfo& record, const RangeInput& in, ValueRange range, bool with_main_chart) {
  record.WorldLeft = static_cast<float>(in.bars.start);
  record.WorldRight = static_cast<float>(in.bars.Last() + 1);
  record.HighestBar = record.HighestValue = record.LowestBar = record.LowestValue = -kHuge;
  const MainParts parts = with_main_chart ? PartsOf(record.MainChartType, in.look.sources) : MainParts{};
  range = WithMainChart(range, record, in, parts);
  const bool blank = IsEmpty(range);
  if (blank) range = kBlank;

  const int floor = blank ? kFree : ShowsDualBars(record) ? kAtZero : ValueFor(record.IdxNumber, kFloors, kFree);
  if (floor == kAtZero) range = {range.high > 0 ? range.high : 1, 0};
  ValueRange world = Widened(range, parts.margin);
  record.WorldTop = world.high;  // they decide whether the margins are logarithmic
  record.WorldBottom = world.low;
  const bool prices = IsPriceLike(record.MainChartType);
  TGxKOVAU::PadValueRange(&record, in.height, in.log, world.high, world.low, prices ? kPriceMargin : kLineMargin);
  if (floor == kAtZero || (floor == kAtLowest && world.low < 1))
    world.low = range.low;
  else if (floor == kFree && prices)
    world = Widened(world, static_cast<float>(in.scale_step) / 30);

  record.RangeHigh = range.high;
  record.RangeLow = range.low;
  record.WorldTop = world.high;
  record.WorldBottom = world.low;
  CalcGridValues(record, in);
}

}  // namespace

std::optional<ValueRange> RangeOfSlots(const PaneSlots& slots, std::span<const int> which, int from, int to,
                                       bool with_zeros) {
  ValueRange range = kNothing;
  for (const int slot : which)
    for (int i = from; i <= to; ++i)
      if (const float value = At(slots[slot], i); IsNear(value) && (with_zeros || value != 0))
        range = Joined(range, {value, value});
  return IsEmpty(range) ? std::nullopt : std::optional(range);
}

void CalcPaneRange(TrDispInfo& record, const RangeInput& in) {
  bool shares_its_scale = false;
  for (int item = kFirstLine; item < LinesEnd(record); ++item) shares_its_scale |= !record.OwnScaleItems.Has(item);
  const bool main_decides = record.MainVisible && !record.MainOwnScale;
  if (ValueFor(record.IdxNumber, kScaledByMainChart, false) && main_decides) return CalcMainChartRange(record, in);
  if (main_decides && (record.ScaleItems.Empty() || !shares_its_scale) && record.MainChartType != GT_DUAL_BAR_SIGNED)
    return CalcMainChartRange(record, in);
  const ValueRange lines = CalcLineRange(record, in);
  SetRange(record, in, lines, main_decides || (record.MainVisible && IsEmpty(lines)));
}

void CalcMainChartRange(TrDispInfo& record, const RangeInput& in) { SetRange(record, in, kNothing, true); }

ValueRange OwnScaleOfLine(const TrDispInfo& record, const RangeInput& in, int item) {
  ValueRange range =
      ValueFor(record.IdxItemIds[item], kPercentFields, false) ? ValueRange{100, 0} : RangeOfLine(record, in, item);
  if (IsEmpty(range)) range = {0, 0};
  if (range.high == range.low) range.high += 1;
  if (const auto centre = in.look.CentreOf(record, item)) range = Centred(range, *centre);
  const float lowest = range.low;
  TGxKOVAU::PadValueRange(nullptr, in.height, false, range.high, range.low, kLineMargin);
  if (record.IdxChartTypes[item] == GT_BAR) range.low = lowest;
  return range;
}
