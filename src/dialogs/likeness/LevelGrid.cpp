#include "dialogs/likeness/LevelGrid.h"

#include <algorithm>

LevelGrid::LevelGrid(const TArrayOfSingle& values, int lines, int days)
    : levels_(std::max(1, lines), TArrayOfInteger(std::max(1, days))) {
  for (int i = 0; i < std::min<int>(std::ssize(values), Lines() * Days()); ++i)
    if (HasValue(values[i])) Set(i / Days(), Days() - 1 - i % Days(), RoundToInteger(values[i]));
}

TArrayOfSingle LevelGrid::Values() const {
  TArrayOfSingle values;
  for (const TArrayOfInteger& line : levels_) values.insert(values.end(), line.rbegin(), line.rend());
  return values;
}

void LevelGrid::SetCandlePart(int column, int part, int level) {
  for (int other = kOpen; other <= kClose; ++other) {
    int& value = levels_[other][column];
    if (other == part)
      value = level;
    else if (part == kHigh || other == kLow)
      value = std::min(value, level);
    else if (part == kLow || other == kHigh)
      value = std::max(value, level);
  }
}

LevelGrid::Candle LevelGrid::CandleAt(int column) const {
  return {At(kOpen, column), At(kHigh, column), At(kLow, column), At(kClose, column)};
}

void LevelGrid::MoveCandle(int column, const Candle& from, int delta, int top) {
  delta = std::max(std::min(delta, top - from[kHigh]), 1 - from[kLow]);
  for (int part = kOpen; part <= kClose; ++part) Set(part, column, std::clamp(from[part] + delta, 1, top));
}

TArrayOfSingle ReshapePattern(const TArrayOfSingle& values, int old_days, int lines, int days, NewLevels levels) {
  constexpr int kMiddle = 25;
  TArrayOfSingle result;
  for (int line = 0; line < lines; ++line)
    for (int day = 0; day < days; ++day) {
      const int i = line * old_days + day;
      const bool drawn = day < old_days && i < std::ssize(values);
      result.push_back(drawn ? values[i] : static_cast<float>(kMiddle - (levels == NewLevels::Staggered ? line : 0)));
    }
  return result;
}
