#pragma once
// What the base knows of whole families of screens, by their numbers.
#include <string>

#include "application/catalogues/screens.h"
#include "foundation/Series.h"

inline constexpr int kFirstCommand = 1000000;  // from here on a quick code names a menu command
inline constexpr int kWarnedStocksMode = 11;   // the category of the ranked quotes that lists the user's warnings

bool IsRealTimeScreen(int screen);

std::string GetScreenHelpLine(int screen);
std::string PatternGroupName(int screen);    // "" outside the pattern screens
TArrayOfInteger DataFamiliesOf(int screen);  // the families of calculation codes on which its results depend
int HistoryGroupOf(int screen);              // a switch inside one group leaves no trace in the history
