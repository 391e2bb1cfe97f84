#pragma once
// What the descriptions of tables are written with.
#include "screens/tables/base/TableDescription.h"
#include "security_calc/DayWindow.h"

namespace tables {

// ---- Inks. Those that judge a value are white without one.

Ink Fixed(ui::Color color);
Ink Around(float threshold, ui::Color above, ui::Color below, ui::Color equal);
Ink BySign(float zero = 0);  // red above, aqua below, green at it
Ink YellowScale();           // the same with yellow above
Ink Price(int triple);       // against reference, limit-up and limit-down price in the slots from that one on

// ---- Parameters of a code

// Over a stock's own last n bars, whatever their dates. A plain n sums them.
constexpr int ChangeOver(int n) { return -n; }
constexpr int MeanOver(int n) { return n + 20000; }

// By days of the market, however many of them the stock has traded on. What has no bar there is missing.
TrDateW MarketDay(PackedDateTime date, int days_before);
TrDateW StartDay(const TrFuncParam& par);
constexpr int Since(TrDateW day) { return DayWindow{DayWindow::kSince, day}.Parameter(); }  // a plain number of bars
inline int LastDays(const TrFuncParam& par, int days) { return Since(MarketDay(par.DateEnd, days - 1)); }
constexpr int MeanSince(TrDateW day) { return DayWindow{DayWindow::kMeanSince, day}.Parameter(); }
constexpr int LastKnownOn(TrDateW day) { return DayWindow{DayWindow::kLastKnown, day}.Parameter(); }
void AskLastKnownBalances(TableDescription& table, const TrFuncParam& par);  // where it asks for those of the end date
constexpr int OfDay(TrDateW day) { return DayWindow{DayWindow::kOfDay, day}.Parameter(); }

// ---- Rows

TArrayOfString AllStocks();  // the ordinary ones

bool HasValues(const TrKovaFile& row, std::initializer_list<int> slots);
float Ratio(float dividend, float divisor, double factor = 1);  // 0 when one is missing or the divisor is all but 0
// Slot `into` gets the change between two slots, and the next one the same in percent; missing when one of them is.
void Compare(TrKovaFile& row, int before, int now, int into);

enum class FirstPlace { Smallest, Largest };
// Each of the slots ranks the rows, equal values by their codes and a missing one as the smallest; of n rows the first
// gets n points and the last 1. Slot `into` gets the sum in percent of the most that can be had.
void RankScore(TarKovaFile& rows, const TArrayOfInteger& slots, int into, FirstPlace first);

std::string CompactDate(PackedDateTime date);  // "1130717"; "" for what is no date

}  // namespace tables
