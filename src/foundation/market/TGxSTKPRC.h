#pragma once
// Ticks and daily limits of prices. The rules come from "DWINFO.TXT"; until it is read, and in tests, the
// built-in ones hold. A missing price goes through every operation unchanged.
#include <cstdint>

#include "foundation/Series.h"

namespace TGxSTKPRC {

enum class Grid { kStocks, kBeneficiaries, kWarrants, kBonds };  // whose ticks hold; the second is that of funds

void Create();       // reads the file, and writes the built-in rules to it when it is missing or of another version
float LimitScale();  // the daily limit as a part of the reference price, 0.1

float BandStart(float price);  // where the price band begins whose tick size holds
// 0: none. On the edge of a band, strict gives the tick below it.
double GetTick(bool strict, float price, Grid grid = Grid::kStocks);

struct Rounded {
  float price;
  float tick_up, tick_down;  // to its neighbours on the grid
};
float FloorToTick(double tick, double price);
Rounded RoundWithTicks(float price, Grid grid = Grid::kStocks);  // down to the grid
// (1 + scale) times the price, down to the grid.
float ScaledPrice(double scale, float price, Grid grid = Grid::kStocks);
// -1 down, 1 up, else to the nearest; on the grid it stays.
float RoundToTick(int mode, float price, Grid grid = Grid::kStocks);
// That many ticks away, from the nearest one. Beyond the grid the price stays.
float StepPrice(int ticks, float price, Grid grid = Grid::kStocks);
std::int64_t RoundHalfUp(double value);

// The day's limit prices, for a limit of that part of the reference price. Neither goes beyond it.
float UpperLimit(double part, float reference, Grid grid = Grid::kStocks);
float LowerLimit(double part, float reference, Grid grid = Grid::kStocks);

// A grid as a ladder: its steps from price 0, negative below it. The difference of two is the ticks between them.
// Between steps: 0 the nearest, 1 the next, else the lower one.
int PriceToTickIndex(int mode, float price, Grid grid = Grid::kStocks);
int TickCountBelow(float price);  // of stocks: steps below the band of the price
int TickBaseOf(float price);      // the same, 0 beyond the last band
float TickIndexToPrice(int i);    // by the built-in rules of stocks
float SnapToTickGrid(float price);

// Prices of the feed in 16 bits: a range above a count of its steps.
float DecodeScaledPrice(std::uint16_t word);
float DecodeCompactPrice(std::uint16_t word);

}  // namespace TGxSTKPRC
