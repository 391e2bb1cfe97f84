#pragma once
// A pattern while it is drawn: a whole level for each line and column. Column 0 is the oldest day, whereas values stand
// line after line, each with its newest day first.
#include <array>

#include "foundation/Series.h"

class LevelGrid {
 public:
  enum CandleLine { kOpen, kHigh, kLow, kClose };
  using Candle = std::array<int, 4>;

  LevelGrid(const TArrayOfSingle& values, int lines, int days);  // what the values lack is level 0
  TArrayOfSingle Values() const;
  int Lines() const { return static_cast<int>(levels_.size()); }
  int Days() const { return static_cast<int>(levels_[0].size()); }
  int At(int line, int column) const { return levels_[line][column]; }
  void Set(int line, int column, int level) { levels_[line][column] = level; }

  // Of four lines. The other three give way, so that it stays a candle.
  void SetCandlePart(int column, int part, int level);
  Candle CandleAt(int column) const;
  void MoveCandle(int column, const Candle& from, int delta, int top);  // as a whole, within the levels 1 to `top`

 private:
  TArraysOfInteger levels_;
};

// For another number of lines or days. New days are the oldest; they and new lines lie at the middle level, and with
// `staggered` each line one below the line before.
enum class NewLevels { Middle, Staggered };
TArrayOfSingle ReshapePattern(const TArrayOfSingle& values, int old_days, int lines, int days, NewLevels levels);
