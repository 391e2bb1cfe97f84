#pragma once
// What follows from a pane's record and the user's chart styles. It reads files, so it is made when one of them
// changes, not for each paint.
#include <array>
#include <optional>
#include <utility>

#include "chart/ChartStyle.h"
#include "indicators/catalogue/ToChartTypeMgr.h"
#include "indicators/catalogue/TrDispInfo.h"

// A pane's 32 series, each with the bars in view, newest first. Slot i holds item i of its record, but for these.
using PaneSlots = std::array<TArrayOfSingle, TrDispInfo::kItems>;
enum Slot {
  kDateSlot,  // a free place n bars behind the newest holds 10000 + n
  kOpenSlot,
  kHighSlot,
  kLowSlot,
  kCloseSlot,
  kChangeSlot,
  kVolumeSlot,
  kFirstLine,
  kFirstStyleSlot = 25,  // the four formulas of a main chart
  kReferenceSlot = 29,
  kLimitUpSlot,
  kLimitDownSlot,
};

inline int LinesEnd(const TrDispInfo& record) { return std::min<int>(record.Count(), kReferenceSlot); }
inline ui::Color LineColor(const TrDispInfo& record, int item) {
  return record.Colors[(item - kFirstLine) % std::ssize(record.Colors)];
}
// The slots in which an arrow line has its high and its low. Only the first six have room for their own.
constexpr bool HasArrowSlots(int item) { return 2 * item < kFirstStyleSlot; }
constexpr std::array<int, 2> ArrowSlots(int item) {
  return HasArrowSlots(item) ? std::array{2 * item, 2 * item - 1} : std::array<int, 2>{kHighSlot, kLowSlot};
}

constexpr bool IsPriceLike(int type) {
  return IsInFamily(type, GT_KLINE) || IsInFamily(type, GT_OHLC) || type == GT_PACK_KLINE;
}
constexpr bool IsPriceScaled(int type) {
  return IsPriceLike(type) || type == GT_TOWER || type == GT_OX || type == GT_THREE_PRICE;
}
constexpr bool IsDistribution(int indicator) { return indicator == 200 || indicator == 201; }  // volume by price
constexpr bool HasNoTimeAxis(int indicator) { return indicator == 20 || IsDistribution(indicator); }

struct PaneLook {
  static PaneLook Of(const TrDispInfo& record);

  ChartStyle main{""}, marks{""};  // of the main chart, and of the signal marks beside it
  std::vector<ChartStyle> lines = std::vector<ChartStyle>(TrDispInfo::kItems);  // by item, as are the names
  TArrayOfString names = TArrayOfString(TrDispInfo::kItems);
  std::string caption;                        // the indicator's name
  std::vector<ChartStyle::Formula> formulas;  // of the main chart's parts
  bool formulas_fill_slots = false;           // else they only tell what its plain items are
  // The slot of each part of the main chart: sources[kHighSlot] holds the highs of candles.
  std::array<int, TrDispInfo::kBaseItems> sources{0, 1, 2, 3, 4, 5, 6};

  // The level on which the columns of a line stand, when the scale is to be centred on it.
  std::optional<float> CentreOf(const TrDispInfo& record, int item) const;
  // The two slots between which a bar lies, most often its high and its low.
  std::array<int, 2> GetReferenceSeries(const TrDispInfo& record) const;
};
