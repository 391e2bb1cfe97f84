#pragma once
// What the descriptions of tables are written with.
#include "screens/tables/base/TableSpec.h"

namespace tables {

// ---- Inks. Those that judge a value are white without one.

Ink Fixed(ui::Color color);
Ink Around(float threshold, ui::Color above, ui::Color below, ui::Color equal);
Ink BySign(float zero = 0);  // red above, aqua below, green at it
Ink YellowScale();           // the same with yellow above
Ink Price(int triple);       // against reference, limit-up and limit-down price in the slots from that one on

// ---- Parameters of a code over the last n bars. A plain n sums them.

constexpr int ChangeOver(int n) { return -n; }
constexpr int RateOver(int n) { return -(n == 1 ? 2 : n) - 10000; }  // a single day is compared with the one before
constexpr int MeanOver(int n) { return n + 20000; }
constexpr int FirstOf(int n) { return n + 30000; }

// ---- Rows

TArrayOfString AllStocks();  // the ordinary ones

bool HasValues(const TrKovaFile& row, std::initializer_list<int> slots);
float Ratio(float dividend, float divisor, double factor = 1);  // 0 when one is missing or the divisor is all but 0

enum class FirstPlace { Smallest, Largest };
// Each of the slots ranks the rows, equal values by their codes and a missing one as the smallest; of n rows the first
// gets n points and the last 1. Slot `into` gets the sum in percent of the most that can be had.
void RankScore(TarKovaFile& rows, const TArrayOfInteger& slots, int into, FirstPlace first);

std::string CompactDate(PackedDateTime date);  // "1130717"; "" for what is no date

}  // namespace tables
