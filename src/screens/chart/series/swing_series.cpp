#include "screens/chart/series/swing_series.h"

#include <algorithm>

#include "foundation/time/TGxDTU.h"
#include "foundation/values/TGxNAN.h"

std::vector<Swing> CalcSwingBoxes(std::span<const float> dates, std::span<const float> highs,
                                  std::span<const float> lows, float box) {
  constexpr int kBoxesToTurn = 4;
  std::vector<Swing> swings;
  for (auto i = std::ssize(dates) - 1; i >= 0; --i) {
    if (TGxNAN::ColumnIsNaN({dates, highs, lows}, i)) continue;
    const TrDateW date = TGxDTU::DateWordOf(AsDateTime(dates[i]));
    const float high = highs[i], low = lows[i];
    if (swings.empty()) swings.push_back({date, date, false, high, low});
    Swing& now = swings.back();
    if (now.up ? now.high - kBoxesToTurn * box >= low : now.low + kBoxesToTurn * box <= high) {
      swings.push_back({date, date, !now.up, high, low});
      continue;
    }
    if (now.up && high >= now.high + box) now.high = high;
    if (!now.up && low <= now.low - box) now.low = low;
    now.newest = date;
  }
  std::ranges::reverse(swings);
  return swings;
}

std::vector<Swing> CalcThreePriceLines(std::span<const float> dates, std::span<const float> closes) {
  std::vector<Swing> lines;
  TrDateW pending = 0;
  for (auto i = std::ssize(dates) - 1; i >= 0; --i) {
    if (TGxNAN::ColumnIsNaN({dates, closes}, i)) continue;
    const TrDateW date = TGxDTU::DateWordOf(AsDateTime(dates[i]));
    const float close = closes[i];
    if (lines.empty()) {
      lines.push_back({date, date, true, close, close});
      continue;
    }
    if (pending == 0) pending = date;
    const Swing last = lines.back();
    float highest = last.high, lowest = last.low;
    for (const Swing& line : std::span(lines).last(std::min<std::size_t>(3, lines.size())))
      highest = std::max(highest, line.high), lowest = std::min(lowest, line.low);

    const bool goes_on = last.up ? close > last.high : close < last.low;
    const bool turns =
        last.up ? close < last.high * 0.95 || close < lowest : close > last.low * 1.05 || close > highest;
    if (!goes_on && !turns) continue;
    if (goes_on == last.up)
      lines.push_back({pending, date, true, close, last.high});
    else
      lines.push_back({pending, date, false, last.low, close});
    pending = 0;
  }
  std::ranges::reverse(lines);
  return lines;
}

TArrayOfSingle SwingSeries(const std::vector<Swing>& swings, SwingPart part) {
  TArrayOfSingle series;
  for (const Swing& swing : swings)
    series.push_back(part == SwingPart::Dates       ? AsElement(PackedDateTime{swing.oldest} << 16 | swing.newest)
                     : part == SwingPart::Direction ? static_cast<float>(swing.up)
                     : part == SwingPart::High      ? swing.high
                                                    : swing.low);
  return series;
}
