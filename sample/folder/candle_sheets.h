#pragma once
// The candle patterns on the other sheets of the menu "Ｋ線型態": turns and continuations by their length, and single
// candles.
#include "sample/folder/candle_patterns.h"

namespace sample {

struct CandleSheet {
  int picture;
  std::string name;
  int any_screen;  // of the cell alone in the first row, which finds any of the patterns; 0: there is no such cell
  std::vector<std::pair<int, CandlePattern>> cells;  // screen and pattern
};
const std::vector<CandleSheet>& CandleSheets();

}  // namespace sample
