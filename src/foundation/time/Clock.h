#pragma once
// The program's only clock. Tests set it; nothing else asks the system.
#include <chrono>
#include <cstdint>
#include <ctime>
#include <string>
#include <string_view>

using DateTime = std::chrono::local_time<std::chrono::milliseconds>;  // local civil time
inline constexpr DateTime kNoDateTime{};

struct Civil {  // a DateTime taken apart
  int year = 0, month = 0, day = 0, hour = 0, minute = 0, second = 0, millisecond = 0;
};

namespace Clock {

DateTime Now();
// A host has told the time: from here on Now is that far from the machine's clock, which is never set.
void Correct(DateTime now);
std::int64_t Ticks();  // steady milliseconds, for spans: the civil time can be set while the program runs

Civil Split(DateTime t);
DateTime Join(const Civil& parts);  // days and months beyond their range run over into the next
DateTime FromSystem(std::time_t seconds, int milliseconds = 0);
double DayNumber(DateTime t);  // as files hold a moment: days since 1899-12-30
DateTime FromDayNumber(double days);

// Texts by pattern: YYYY YY MM DD hh nn (minutes) ss zzz; anything else stands as it is.
std::string Format(DateTime t, std::string_view pattern);

// For tests: from Set on the clock stands still, and Advance moves it and runs all timers and posted work that
// fall due on the way, in their order. Waits advance it too, so a whole market day passes at once.
void Set(DateTime now);
void Advance(std::int64_t milliseconds);
bool IsSet();
void UseSystem();

}  // namespace Clock
