#pragma once
// One line of "REALWARN.CRI": "group;criterion;A or N;1;stocks;period code". The last two may be missing.
// Lines of the group "888888" hold a formula of their own; nothing switches them on, so they are only kept.
#include <optional>
#include <string>
#include <string_view>

#include "foundation/Series.h"

class WarnLine {
 public:
  static constexpr int kPeriodCodes = 12;  // 0: on every trade; the others every 5, 10 ... 90, 1, 2, 3 minutes

  WarnLine(std::string group_id, std::string cri_id, std::string stocks = {});  // switched off, on every trade
  static std::optional<WarnLine> Parse(std::string_view text);                  // none: too few fields
  const std::string& Text() const { return text_; }  // as it was read, until something is set
  bool operator==(const WarnLine& other) const { return text_ == other.text_; }

  std::string GroupId() const { return Field(0); }
  std::string CriId() const { return Field(1); }
  bool Active() const { return Field(2) == "A"; }
  void SetActive(bool active) { SetField(2, active ? "A" : "N"); }
  int PeriodCode() const;
  void SetPeriodCode(int code) { SetField(5, std::to_string(code)); }

  // Whom it watches: a watch list, or else these stocks, or with neither every stock.
  std::optional<std::string> WatchList() const;
  TArrayOfString Stocks() const;
  void SetWatchList(std::string_view id);
  void SetStocks(std::string comma_list) { SetField(4, std::move(comma_list)); }

 private:
  WarnLine() = default;
  std::string Field(std::size_t i) const { return i < fields_.size() ? fields_[i] : ""; }
  void SetField(std::size_t i, std::string text);

  std::string text_;
  TArrayOfString fields_;
};

int MinutesOfPeriodCode(int code);  // 0 for 0, and for codes that do not exist

// The minutes of the day of the last periodic checks, when the session's last trades have come.
inline constexpr int kLastCheckOfStocks = 13 * 60 + 34, kLastCheckOfContracts = 13 * 60 + 45,
                     kLastCheckOfEmerging = 15 * 60;
// Is a periodic check due at this minute of the day? Then the minute to remember it by. `last` 0: none has run yet.
std::optional<int> DueMinute(int period_minutes, int last, int now, bool trading_day, int last_of_day);

// A check that falls on the end of a minute bar is about that bar, not about the empty one that has just begun. This is
// the time word of the bar in which the minute before `minute` lies; none: the period has no minute bars, or they have
// not begun.
std::optional<int> BarBefore(int minute, int period, int opening_minute);
