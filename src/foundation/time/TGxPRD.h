#pragma once
// Tests of the period index: -1 any, 0 day, 1 week, 2 month, 3 to 10 the bars of 5, 10, 15, 20, 30, 45, 60 and 90
// minutes, 11 to 13 those of 1, 2 and 3 minutes.

namespace Period {
inline constexpr int kDay = 0, kWeek = 1, kMonth = 2, kFiveMinutes = 3, kOneMinute = 11;
inline constexpr int kCount = 14;         // of those that come from files
inline constexpr int kTicks = 99;         // today, one bar for each trade
inline constexpr int kAdjustedDay = 100;  // days without the gaps of ex-rights and ex-dividend days
constexpr bool Exists(int period) {
  return (period >= 0 && period < kCount) || period == kTicks || period == kAdjustedDay;
}
}  // namespace Period

// The trading day of stocks, and where that of futures and options begins: minutes after midnight, and minutes.
inline constexpr int kOpeningMinute = 9 * 60, kSessionMinutes = 270, kFuturesOpeningMinute = 8 * 60 + 45;

namespace TGxPRD {

constexpr bool IsDaily(int period) { return period == 0; }
constexpr bool IsDayWeekMonth(int period) { return period >= 0 && period <= 2; }
constexpr bool IsWeekOrMonth(int period) { return period == 1 || period == 2; }
constexpr bool IsStoredPeriod(int period) { return period == 0 || period == 3 || period == 11; }  // others are built

constexpr int MinutesPerBar(int period) {  // 0 for periods of days and longer
  constexpr int kMinutes[] = {5, 10, 15, 20, 30, 45, 60, 90, 1, 2, 3};
  return period >= 3 && period <= 13 ? kMinutes[period - 3] : 0;
}

// What a bar's time word counts from 09:00 on: steps of five minutes, or single ones; 0 for periods of days and longer.
constexpr int MinutesPerStep(int period) {
  return period >= 3 && period <= 10 ? 5 : period >= 11 && period <= 13 ? 1 : 0;
}
constexpr int StepsPerDay(int period) {
  const int step = MinutesPerStep(period);
  return step ? kSessionMinutes / step : 0;
}

}  // namespace TGxPRD
