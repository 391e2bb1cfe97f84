#pragma once
// The sample of a likeness search: how it is compared, and its pattern grid.
#include <algorithm>
#include <cstdint>
#include <string>

#include "foundation/Series.h"
#include "foundation/time/TGxUnionDate.h"

struct TrLikePar {
  // A grid never has more than these, however long or fine the sample is.
  static constexpr int kMostColumns = 20, kMostRows = 50, kMostPlanes = 6;

  std::string sSample;                          // the security that it was taken from, "AAAA" for a drawn one
  std::int32_t iPeriod = 0;                     // of its bars
  std::int32_t iDayCount = 0, iLevelCount = 0;  // its bars, and the price levels that were asked for
  PackedDateTime iExtra = 0;                    // its last bar; 0 for a drawn one
  bool bLog = false;                            // compare the logarithms of prices
  bool bSameColour = false;                     // rising and falling candles are alike
  bool bNoShadow = false;                       // highs and lows do not count
  float fBarBase = 0;                           // the level on which the bars of a bar sample stand
  TArrayOfSingle afSample;                      // its values for drawing: line after line, each oldest first

  // Column by column from the newest bar on, each from the lowest level up. Every bit of a cell is a line that passes
  // there: of candles 1 the open, 2 the close (or the ends of the body), 4 the high, 8 the low.
  TArrayOfByte abGrid;
  std::int32_t iGridCols = 0, iGridRows = 0;

  bool HasGrid() const { return !abGrid.empty(); }
  std::size_t ColumnOf(std::size_t bar) const {  // of the grid; bars count back from the newest
    const int column = RoundToInteger(static_cast<double>(bar) * iGridCols / iDayCount);
    return static_cast<std::size_t>(std::min(column, iGridCols - 1));
  }
  std::uint8_t Cell(int column, int row) const {  // 0 outside the grid
    if (column < 0 || column >= iGridCols || row < 0 || row >= iGridRows) return 0;
    const auto i =
        static_cast<std::size_t>(column) * static_cast<std::size_t>(iGridRows) + static_cast<std::size_t>(row);
    return i < abGrid.size() ? abGrid[i] : std::uint8_t{0};
  }
};
