#pragma once
// Where the history of a security lies below the data root.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

struct HistoryKind {  // a file type in one of its periods
  int type, period;
  bool operator==(const HistoryKind&) const = default;
};

namespace history {

inline constexpr HistoryKind kDayBars{100, 0}, kWeekBars{100, 1}, kMonthBars{100, 2};
inline constexpr HistoryKind kFiveMinuteBars{115, 3}, kOneMinuteBars{117, 11};
inline constexpr HistoryKind kForeign{101, 0}, kDealers{104, 0}, kTrusts{116, 0};
inline constexpr HistoryKind kEachBroker{102, 0}, kEachDealer{103, 1};
inline constexpr HistoryKind kMargin{106, 0}, kDayTrades{108, 0}, kCustody{110, 1};
inline constexpr HistoryKind kMainForce{107, 0}, kBrokerCounts{109, 0};
inline constexpr HistoryKind kPriceVolume{111, 0}, kCompany{112, 0};
inline constexpr HistoryKind kMarketMargin{105, 0}, kSheets{113, 0}, kUpDown{114, 0};  // one file each, for any id
constexpr HistoryKind Bars(int day_week_or_month) { return {kDayBars.type, day_week_or_month}; }
std::vector<HistoryKind> AllKinds();

// Ids and names come from hosts and users. Only one that names a file in the folder it is put behind is taken.
bool IsPlainName(std::string_view name);

std::string FileName(HistoryKind kind, std::string_view id);  // "": no such kind, or no plain id
std::vector<std::string> ExistingFiles(HistoryKind kind);     // of all securities
std::uint64_t ChangeStamp();  // of the history files of all securities: it looks at each

}  // namespace history
