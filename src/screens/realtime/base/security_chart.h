#pragma once
// The minute chart of one security: its scales, which are plain, and its sections. These draw in the pane's world as
// it is set, whose x counts the minutes after the opening and may begin below 0 to leave room for labels.
#include "screens/realtime/base/security_data.h"

class ToPict;

inline constexpr float kStockChartMinutes = 272;  // 09:00 to 13:30, and two to spare

struct PriceRange {
  float low = 0, high = 0;
  bool any = false;  // whether it includes a price
  bool Empty() const { return high <= low; }
  void Include(float price);
  void Widen(float price);                    // nothing for no value and for 0
  void Widen(const TArrayOfSingle& minutes);  // in which 0 is a price
};
struct PriceScale {
  PriceRange range = {};       // of the prices
  PriceRange world = {};       // with margins
  TArrayOfSingle labels = {};  // nine at most
};
// From limit to limit; enlarged, or without limits, the day's prices. Empty when there is no price at all.
PriceScale StockPriceScale(const PriceLimits& limits, const MinuteSeries& minutes, bool enlarged);
// High, reference, low, and quarters on the tick grid.
TArrayOfSingle QuarterLabels(PriceRange range, const PriceLimits& limits);

struct VolumeScale {
  float highest = 0, top = 0;
  std::array<float, 4> labels{};  // the highest, two thirds, one third, 0
};
VolumeScale VolumeScaleOf(const TArrayOfSingle& volumes);

// The user's average of the prices; empty when it is switched off.
TArrayOfSingle AverageLine(const MinuteSeries& minutes);
TArrayOfSingle WeightedAverage(const TArrayOfSingle& prices, const TArrayOfSingle& volumes);

// Grid, reference line, overlay, then DrawMinutePrices. The captions of an overlay stand beside the cursor.
void DrawStockPriceChart(ToPict& pane, float reference, const TArrayOfSingle& labels, const MinuteSeries& minutes,
                         const StockOverlay& overlay, int cursor);
void DrawMinutePrices(ToPict& pane, float reference, const MinuteSeries& minutes);  // sticks, line and average
// Grid, DrawSidedVolumes, and the user's average.
void DrawStockVolumeChart(ToPict& pane, const VolumeScale& scale, const MinuteSeries& minutes);
// Coloured by the side that took more.
void DrawSidedVolumes(ToPict& pane, const MinuteSeries& minutes, std::optional<ui::Color> sold = {});

// A label in the canvas's font at the height of a value, kept inside the pane, which ends left of that pixel.
void DrawAxisLabel(ToPict& pane, int right, float value, const std::string& text, const CellColors& colors,
                   bool centred = false);
