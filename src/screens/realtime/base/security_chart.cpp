#include "screens/realtime/base/security_chart.h"

#include <algorithm>
#include <array>

#include "application/ToKOVA.h"
#include "chart/panes/ToPict.h"
#include "chart/renderers/draw_text.h"
#include "foundation/market/TGxSTKPRC.h"
#include "foundation/text/utility_text.h"
#include "indicators/series/TGxCALC.h"
#include "screens/base/cells/cell_text.h"
#include "screens/realtime/base/minute_chart.h"
#include "screens/realtime/base/security_cells.h"

namespace {

constexpr std::size_t kMostLabels = 9;
constexpr ui::Color kSoldColor = kAzure;

void SetPen(ToPict& pane, ui::Color color, int width = 1) {
  pane.Coord.SetPen(color, width, ui::PenStyle::Solid, ui::Mode::Copy);
}

float MiddleOf(PriceRange range, float reference) {
  return HasPrice(reference) ? reference : (range.high + range.low) / 2;
}

// High, middle and low, then so many steps away from the middle on each side as lie inside the range.
TArrayOfSingle LabelsAround(PriceRange range, float middle, float step_up, float step_down, int steps,
                            TGxSTKPRC::Grid grid) {
  TArrayOfSingle labels{range.high, middle, range.low};
  for (const float step : {step_up, -step_down})
    for (int k = 1; k <= steps && labels.size() < kMostLabels; ++k) {
      const float price = middle + static_cast<float>(k) * step;
      if (price >= range.high || price <= range.low) break;
      const float label = TGxSTKPRC::RoundToTick(0, price, grid);
      if (label > range.low && label < range.high && std::ranges::count(labels, label) == 0) labels.push_back(label);
    }
  return labels;
}

int AveragePeriod() { return KOVA().settings.user.GetInt("MAC_F5"); }

// Smoothing takes a gap for 0.
TArrayOfSingle WithoutGaps(TArrayOfSingle prices) {
  for (float last = kNoValue; float& price : prices) last = price = HasValue(price) ? price : last;
  return prices;
}

void DrawVolumeByPrice(ToPict& pane, const PriceVolume& levels) {
  constexpr float kLongestMinutes = 120;
  const float most = VolumeScaleOf(levels.volumes).highest;
  SetPen(pane, kSoldColor, 2);
  for (std::size_t i = 0; most > 0 && i < std::min(levels.prices.size(), levels.volumes.size()); ++i)
    if (HasValue(levels.prices[i]) && HasValue(levels.volumes[i]))
      pane.Coord.DrawLine(0, levels.prices[i], kLongestMinutes * levels.volumes[i] / most, levels.prices[i]);
}

void DrawCdpCaptions(ToPict& pane, const TArrayOfSingle& levels, int cursor) {
  constexpr int kLastCaptionMinute = 230;
  constexpr const char* kNames[] = {"AH", "NH", "CDP", "NL", "AL"};
  pane.SetCanvasFontHeight(0.8f);
  const int left = pane.Coord.XToPixel(cursor > kLastCaptionMinute ? 5 : cursor + 1);
  const int height = pane.canvas.font.height = std::max(pane.canvas.font.height, TGxDRAW::kReadableFont);
  const ui::Rect area = pane.Grid.GetRect();
  // The levels fall. Where they lie closer than a caption is high, the captions stand in a column around the middle
  // one.
  std::array<int, std::size(kNames)> tops{};
  if (levels.size() < tops.size() || !std::ranges::all_of(levels, HasPrice)) return;
  for (std::size_t i = 0; i < tops.size(); ++i) tops[i] = pane.Coord.YToPixel(levels[i]) + 2;
  for (std::size_t i = tops.size() / 2; i > 0; --i) tops[i - 1] = std::min(tops[i - 1], tops[i] - height);
  for (std::size_t i = tops.size() / 2; i + 1 < tops.size(); ++i) tops[i + 1] = std::max(tops[i + 1], tops[i] + height);
  for (std::size_t i = 0; i < tops.size(); ++i)
    TGxDRAW::DrawTextWithRim(
        pane.canvas, SetTextRectInfo({left + 2, tops[i], area.right, tops[i] + height},
                                     kNames[i] + (" = " + TGxU::FormatByCode(kTwoDecimals, levels[i])), ui::kYellow,
                                     pane.BackColor(), Cell::kLeft));
}

// The index as if it had begun the day at the stock's reference.
void DrawIndexOverlay(ToPict& pane, float reference, const StockOverlay& overlay) {
  if (!HasPrice(reference) || !HasPrice(overlay.index_reference)) return;
  TArrayOfSingle line = WithoutGaps(overlay.index);
  for (float& value : line) value = HasValue(value) ? value / overlay.index_reference * reference : reference;
  DrawPlainLine(pane, 1, overlay.kind == StockOverlay::kMarketIndex ? ui::kYellow : ui::kWhite, reference, line);
}

}  // namespace

void PriceRange::Include(float price) {
  high = any ? std::max(high, price) : price;
  low = any ? std::min(low, price) : price;
  any = true;
}

void PriceRange::Widen(float price) {
  if (HasPrice(price)) Include(price);
}

void PriceRange::Widen(const TArrayOfSingle& minutes) {
  for (const float price : minutes)
    if (HasValue(price)) Include(price);
}

TArrayOfSingle QuarterLabels(PriceRange range, const PriceLimits& limits) {
  const float middle = MiddleOf(range, limits.reference);
  return LabelsAround(range, middle, (range.high - middle) / 4, (middle - range.low) / 4, 3, limits.grid);
}

PriceScale StockPriceScale(const PriceLimits& limits, const MinuteSeries& minutes, bool enlarged) {
  constexpr float kLeast = 0.001f;
  const bool by_limits = !enlarged && HasValue(limits.reference) && limits.reference >= kLeast &&
                         limits.down >= kLeast && limits.up >= kLeast && limits.up <= PriceLimits::kNoLimit;
  PriceRange range;
  if (by_limits) {
    range = {limits.down, limits.up};
  } else {
    range.Widen(limits.reference);
    range.Widen(minutes.highs);
    range.Widen(minutes.lows);
  }
  if (range.high == 0) return {};
  if (range.high == range.low) range = {range.low - 1, range.high + 1};
  const float span = range.high - range.low, middle = MiddleOf(range, limits.reference);
  const float step = span / (2 * middle == range.high + range.low ? 8.0f : 7.0f);
  return {range,
          {range.low - span / 60, range.high + span / 60},
          by_limits ? QuarterLabels(range, limits) : LabelsAround(range, middle, step, step, 8, limits.grid)};
}

VolumeScale VolumeScaleOf(const TArrayOfSingle& volumes) {
  float most = 0;
  for (const float volume : volumes)
    if (HasValue(volume)) most = std::max(most, volume);
  return {most, most * 16 / 15, {most, most * 2 / 3, most / 3, 0}};
}

TArrayOfSingle WeightedAverage(const TArrayOfSingle& prices, const TArrayOfSingle& volumes) {
  TArrayOfSingle average(std::min(prices.size(), volumes.size()));
  double lots = 0, amount = 0;
  for (std::size_t i = 0; i < average.size(); ++i) {
    if (HasValue(prices[i]) && HasValue(volumes[i]) && volumes[i] > 0)
      lots += volumes[i], amount += static_cast<double>(prices[i]) * volumes[i];
    average[i] = lots > 0 ? static_cast<float>(amount / lots) : prices[i];
  }
  return average;
}

TArrayOfSingle AverageLine(const MinuteSeries& minutes) {
  const int period = AveragePeriod();
  if (period <= 1 || minutes.closes.size() < 2) return {};
  const TArrayOfSingle prices = WithoutGaps(minutes.closes);
  return KOVA().settings.IsTelexAccount() ? WeightedAverage(prices, minutes.volumes)
                                          : TGxCALC::Smooth(prices, period, 1);
}

void DrawMinutePrices(ToPict& pane, float reference, const MinuteSeries& minutes) {
  DrawSticks(pane, 1, ui::kSilver, minutes.highs, minutes.lows);
  SetPen(pane, ui::kLime, 2);
  float before = HasPrice(reference) ? reference : kNoValue;
  for (int x = 0; const float close : minutes.closes) {
    ++x;
    if (!HasValue(close)) continue;
    if (!HasValue(before)) before = close;
    pane.Coord.DrawLineColor(TGxU::ColorOfChange(close - before), x - 1, before, x, close);
    before = close;
  }
  DrawPlainLine(pane, 1, ui::kFuchsia, kNoValue, AverageLine(minutes));
}

void DrawStockPriceChart(ToPict& pane, float reference, const TArrayOfSingle& labels, const MinuteSeries& minutes,
                         const StockOverlay& overlay, int cursor) {
  DrawLevelLines(pane, labels, ui::kGray);
  DrawMinuteGrid(pane, {.first = 60, .last = 240, .step = 60, .solid_step = 0, .color = ui::kGray});
  SetPen(pane, ui::kLime);
  if (HasPrice(reference)) pane.Coord.DrawLine(0, reference, pane.Coord.XMax(), reference);
  if (overlay.kind == StockOverlay::kVolumeByPrice) DrawVolumeByPrice(pane, overlay.by_price);
  const bool with_cdp = overlay.kind == StockOverlay::kCdp && !minutes.closes.empty();
  if (with_cdp) DrawLevelLines(pane, overlay.cdp, ui::kYellow);
  if (overlay.kind >= StockOverlay::kMarketIndex) DrawIndexOverlay(pane, reference, overlay);
  DrawMinutePrices(pane, reference, minutes);
  if (with_cdp) DrawCdpCaptions(pane, overlay.cdp, cursor);
}

void DrawSidedVolumes(ToPict& pane, const MinuteSeries& minutes, std::optional<ui::Color> sold) {
  SetPen(pane, ui::kLime);
  for (int i = 0; i < std::ssize(minutes.volumes); ++i) {
    const float volume = ValueAt(minutes.volumes, i), inner = ValueAt(minutes.inner, i),
                outer = ValueAt(minutes.outer, i);
    if (!HasValue(volume) || volume <= 0) continue;
    const float bought = HasValue(inner) && HasValue(outer) ? outer - inner : 0;
    pane.Coord.DrawLineColor(TGxU::PickBySign({ui::kRed, sold.value_or(kSoldColor), ui::kLime}, bought), i + 1, 0,
                             i + 1, volume);
  }
}

void DrawStockVolumeChart(ToPict& pane, const VolumeScale& scale, const MinuteSeries& minutes) {
  if (scale.highest <= 0) return;
  DrawLevelLines(pane, scale.labels, kGridColor);
  DrawSidedVolumes(pane, minutes);
  if (const int period = AveragePeriod(); period > 1 && !KOVA().settings.IsTelexAccount())
    DrawPlainLine(pane, 1, ui::kFuchsia, kNoValue, TGxCALC::Smooth(minutes.volumes, period, 1));
}

void DrawAxisLabel(ToPict& pane, int right, float value, const std::string& text, const CellColors& colors,
                   bool centred) {
  const ui::Rect area = pane.Grid.GetRect();
  const int height = pane.canvas.font.height;
  const int top = std::max(area.top, std::min(pane.Coord.YToPixel(value) - height / 2, area.bottom - height));
  pane.Coord.DrawTextRect(SetTextRectInfo({area.left, top, right, top + height}, text, colors.font,
                                          colors.back.value_or(pane.BackColor()),
                                          centred ? Cell::kCentre : Cell::kRight));
}
