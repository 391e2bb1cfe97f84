#pragma once
// The sheets of pictures from which a candle pattern is chosen.
#include "foundation/Series.h"

namespace home {

struct PatternGroup {
  int tag;                  // of its menu item
  int picture;              // of the whole sheet
  TArrayOfInteger counts;   // of the cells in each of the three rows
  TArrayOfInteger screens;  // one for each cell, row by row
};
const PatternGroup* FindPatternGroup(int tag);  // null: none
bool IsCandlePatternScreen(int screen);

}  // namespace home
