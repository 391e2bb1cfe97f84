#pragma once
// Where the history of a security lies below the data root.
#include <cstdint>
#include <string>
#include <string_view>
#include <vector>

#include "foundation/time/TGxPRD.h"
#include "records/files/file_types.h"

struct HistoryKind {  // a file type in one of its periods
  int type, period;
  bool operator==(const HistoryKind&) const = default;
};

namespace history {

inline constexpr HistoryKind kDayBars{file_type::kBars, Period::kDay};
inline constexpr HistoryKind kWeekBars{file_type::kBars, Period::kWeek};
inline constexpr HistoryKind kMonthBars{file_type::kBars, Period::kMonth};
inline constexpr HistoryKind kFiveMinuteBars{file_type::kFiveMinuteBars, Period::kFiveMinutes};
inline constexpr HistoryKind kOneMinuteBars{file_type::kOneMinuteBars, Period::kOneMinute};
inline constexpr HistoryKind kForeign{file_type::kForeignTrades, Period::kDay};
inline constexpr HistoryKind kDealers{file_type::kDealerTrades, Period::kDay};
inline constexpr HistoryKind kTrusts{file_type::kTrustTrades, Period::kDay};
inline constexpr HistoryKind kEachBroker{file_type::kEachBroker, Period::kDay};
inline constexpr HistoryKind kEachDealer{file_type::kEachDealer, Period::kWeek};
inline constexpr HistoryKind kMargin{file_type::kMargin, Period::kDay};
inline constexpr HistoryKind kDayTrades{file_type::kDayTrades, Period::kDay};
inline constexpr HistoryKind kCustody{file_type::kCustody, Period::kWeek};
inline constexpr HistoryKind kMainForce{file_type::kMainForce, Period::kDay};
inline constexpr HistoryKind kBrokerCounts{file_type::kBrokerCounts, Period::kDay};
inline constexpr HistoryKind kPriceVolume{file_type::kPriceVolume, Period::kDay};
inline constexpr HistoryKind kCompany{file_type::kCompany, Period::kDay};
// One file each, for any id.
inline constexpr HistoryKind kMarketMargin{file_type::kMarketMargin, Period::kDay};
inline constexpr HistoryKind kSheets{file_type::kSheets, Period::kDay};
inline constexpr HistoryKind kUpDown{file_type::kUpDown, Period::kDay};
constexpr HistoryKind Bars(int day_week_or_month) { return {kDayBars.type, day_week_or_month}; }
std::vector<HistoryKind> AllKinds();

// Ids and names come from hosts and users. Only one that names a file in the folder it is put behind is taken.
bool IsPlainName(std::string_view name);

std::string FileName(HistoryKind kind, std::string_view id);  // "": no such kind, or no plain id
std::vector<std::string> ExistingFiles(HistoryKind kind);     // of all securities
std::uint64_t ChangeStamp();  // of the history files of all securities: it looks at each

}  // namespace history
