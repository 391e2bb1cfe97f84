#pragma once
// The texts of subscriptions.
//
//   criterion     items, then "&" and a period in minutes if it is not for every trade
//   single        its items are "code,period,operator,values..." between "#"
//   composite     its items are stored formulas between ";"
//   subscription  "criterion|securities|||what hits report"; securities are ids between commas, or a stock group
#include <string>
#include <string_view>

#include "foundation/time/Clock.h"
#include "foundation/time/TGxPRD.h"

// Field i; "": there is none.
std::string FieldOf(std::string_view text, char separator, std::size_t i);

// "": its first code is unknown, or has too few fields. Without securities it gets the stock group 0.
std::string NormalizeCri(std::string_view subscription);
bool IsFormulaCode(int code);

// "TXFA5" and its like are "9501" to "9548" inside; any other id stays.
std::string NumericFutureId(std::string_view id);
std::string DisplayFutureId(std::string_view id, const Civil& today);

// Whether a criterion with a period is to be checked at that time. `mark` is the minute from 09:00 on at which it is
// due next, 0 until first asked. From the close on all are due at 13:34, and only then.
enum class DueMode { kEveryTrade, kTest, kAdvance };  // kEveryTrade: due are those without a period
bool IsPeriodDue(const Civil& now, std::int64_t& mark, int period, DueMode mode);
int MinutesSinceOpening(const Civil& now);  // 0 before it
