#pragma once
// Charts that draw a column for each swing of the price instead of each bar. Series and results are newest first.
#include <span>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"

struct Swing {
  TrDateW oldest, newest;  // its bars
  bool up;
  float high, low;
  bool operator==(const Swing&) const = default;
};

// Point and figure: a column grows by at least one box and turns after four.
std::vector<Swing> CalcSwingBoxes(std::span<const float> dates, std::span<const float> highs,
                                  std::span<const float> lows, float box);
// A line turns when the close passes the last three lines, or moves by 5 %.
std::vector<Swing> CalcThreePriceLines(std::span<const float> dates, std::span<const float> closes);

enum class SwingPart { Dates, Direction, High, Low };  // in the order of their function codes
TArrayOfSingle SwingSeries(const std::vector<Swing>& swings, SwingPart part);
