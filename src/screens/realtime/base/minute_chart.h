#pragma once
// The strokes of charts that span one trading day. They draw in the pane's world as it is set: element i of a series
// stands at x = i + 1, and an element without a value is a gap.
#include <optional>
#include <span>

#include "foundation/Series.h"
#include "toolkit/Types.h"

class ToPict;

inline constexpr ui::Color kGridColor = 0x333333;

struct MinuteGrid {
  int first = 5, last = 270, step = 5;
  int solid_step = 30, solid_phase = 0;  // the other lines are dotted
  ui::Color color = kGridColor;
};
void DrawMinuteGrid(ToPict& pane, const MinuteGrid& grid);                          // over the whole height
void DrawLevelLines(ToPict& pane, std::span<const float> levels, ui::Color color);  // dotted, over the whole width

struct TimeLabels {
  int first = 30, last = 270, step = 30;  // values of x
  int opening = 9 * 60, bar_minutes = 1;  // the minute of the day at x = 0, and the minutes of one x
  ui::Color color = ui::kWhite;
};
// "09:30" and so on in the canvas's font, at the top of the pane: centred on their x, but kept inside.
void DrawTimeLabels(ToPict& pane, const TimeLabels& labels);

// Both begin at x = 0 with the value `start`.
void DrawLineByMoves(ToPict& pane, int pen_width, float start, const TArrayOfSingle& series);  // red, cyan, green
void DrawPlainLine(ToPict& pane, int pen_width, ui::Color color, float start, const TArrayOfSingle& series);
void DrawSticks(ToPict& pane, int pen_width, ui::Color color, const TArrayOfSingle& highs, const TArrayOfSingle& lows);

float HighestVolume(const TArrayOfSingle& volumes);  // the first after a gap holds all of the gap, and does not count
struct PriceMoves {
  float start;
  const TArrayOfSingle& prices;
};
// From 0 up. With `moves` each bar has the colour of its price's move, and the bars end with the prices.
void DrawVolumeBars(ToPict& pane, const TArrayOfSingle& volumes, ui::Color color,
                    const std::optional<PriceMoves>& moves = {});
