#pragma once
// The texts of the international screens, from what the feed holds now. What it does not hold stays blank.
#include "foundation/Series.h"
#include "screens/realtime/base/cells.h"

namespace world {

enum Item {  // as the feed numbers them
  kPound = 1,
  kAustralianDollar = 3,
  kYen,
  kFranc,
  kCanadianDollar,
  kHongKongDollar,
  kTaiwanDollar,
  kGold,
  kSilver,
  kPlatinum,
  kEuro,
  kDow,
  kNasdaq,
  kLondon,
  kNikkei,
  kHangSeng,
  kLastItem
};
constexpr bool IsMetal(int item) { return item >= kGold && item <= kPlatinum; }
constexpr bool IsIndex(int item) { return item >= kDow && item <= kLastItem; }
constexpr bool IsCurrency(int item) {
  return item == kPound || (item >= kAustralianDollar && item <= kEuro && !IsMetal(item));
}

inline constexpr int kCrossBoxes = 10, kCrossBoxWidth = 3;  // each way; in cells
Cells CrossRateCells();
Cells DollarRateCells();
Cells TaiwanDollarRateCells();
Cells DollarLineCells();
Cells IndexCells();
Cells MetalCells();

// An index through the day, on an axis of five-minute bars from 08:00.
struct Trend {
  const char* name;
  int offset;                  // the bar at which its market opens
  TArrayOfSingle values = {};  // the previous close, then one for each bar; all above 0 or missing

  struct Range {
    float low, high;
  };
  std::optional<Range> ChartRange() const;  // none: it has not moved
  Cells ScaleCells() const;
  Cells InfoCells(int position) const;
};
std::vector<Trend> LoadTrends();  // always the same three

}  // namespace world
