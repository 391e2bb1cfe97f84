#pragma once
// A made-up market: who is in it and what they did up to the last close. The day after that is `TradingDay`. The same
// recipe gives the same market; nothing here reads the clock or a file.
#include <string>
#include <string_view>
#include <unordered_map>
#include <vector>

#include "foundation/time/TGxUnionDate.h"
#include "records/layouts/history_records.h"

namespace sample {

struct Recipe {
  int stocks = 64;  // at least these: one for each sector of both boards, and the cast below
  int days = 600, chip_days = 60, broker_days = 60, price_volume_days = 10, minute_days = 5;
  int trades = 25'000;  // of all stocks on the played day; 0: the exchanges are closed, and only the hosts work
  int option_months = 2, strikes = 17;
  bool books_apart = false;                           // the order book comes in a packet of its own, before the trade
  TrDateW today = TGxUnionDate::Encode(2024, 7, 17);  // the played day; history ends on the trading day before
  std::uint32_t seed = 1;
};
inline constexpr Recipe kSmall{};                                                    // for tests
inline constexpr Recipe kEveryday{300, 1000, 250, 60, 30, 15, 300'000};              // for ./run
inline constexpr Recipe kLarge{2000, 2500, 120, 12, 5, 2, 3'000'000, 5, 100, true};  // for benchmarks

// Who is there in every size. "Last day" is the newest day of history, "today" the played day.
inline constexpr char kListedIndex[] = "0000", kOtcIndex[] = "00000";
inline constexpr char kBlueChip[] = "2330";  // listed, semiconductors, the largest; ex-rights 40 bars ago
inline constexpr char kListedStock[] = "2317", kOtcStock[] = "5483";  // nothing ever happens to these
inline constexpr char kLastDayLimitUp[] = "2340", kLastDayLimitDown[] = "2352", kLastDayFlat[] = "2362";
inline constexpr char kSuspended[] = "2371";   // no bars on the last three days, no trades today
inline constexpr char kResumed[] = "2383";     // ten bars missing, 80 days ago
inline constexpr char kNewListing[] = "6901";  // listed: 45 bars
inline constexpr char kFewBars[] = "6902";     // over the counter: 3 bars
inline constexpr char kTodayLimitUp[] = "2401", kTodayLimitDown[] = "2412";  // locked from before 10:00
// Its opening and close are delayed to 09:02 and 13:33, and it is paused from 09:55 to an auction at 10:15.
inline constexpr char kTodayPaused[] = "2421";
inline constexpr char kTodayWatched[] = "2431";  // its status nibble is set, and it is matched every 20 minutes
// They match neither at the opening nor at the close: trades from 10:30 to 13:20.
inline constexpr char kThinStock[] = "1801", kThinOtcStock[] = "5161";
inline constexpr char kCertificate[] = "0050", kReceipt[] = "9105", kWarrant[] = "030001";
inline constexpr char kBond[] = "23301", kOtcBond[] = "54831", kEmerging[] = "7701";
inline constexpr char kQuotedIndex[] =
    "9615";  // in the list of futures, but opens at 09:00 and is quoted like an index

enum class Kind { Stock, Receipt, Certificate, Warrant, Bond, Emerging, Index, QuotedIndex, Future, Option };
enum class Exchange { Listed, Otc };

struct Dividend {
  TrDateW date;       // the first day without it
  float cash, stock;  // 元 for a share
};

struct Security {
  std::string id, name, long_name;
  Kind kind = Kind::Stock;
  Exchange board = Exchange::Listed;
  int industry = 0;
  float capital = 0;  // 億; a 億 is 10,000 lots

  int number = 0;            // of an index: the key of its packets
  std::vector<int> members;  // of an index: places in Market::Securities
  int month = 0, year = 0;   // of a contract or option; the western year
  int strike = 0;
  bool call = false;

  TarStkData days;  // oldest first; none for an option. Volumes are lots, those of an index 億
  std::vector<Dividend> dividends;
  float reference = 0, limit_up = 0, limit_down = 0;  // of today; an index has no limits
  TrSTKDATA plan{};  // the prices and volume that today's trades will come to; not of indices and options

  bool InStockList() const { return kind <= Kind::Bond; }
  char MonthLetter() const { return static_cast<char>((call ? 'A' : 'M') + month - 1); }  // of an option
};

struct Firm {  // a broker's branch or a dealer
  std::string id, name;
  bool closed = false;
};

class Market {
 public:
  explicit Market(const Recipe& recipe = kSmall);

  const Recipe& Made() const { return recipe_; }
  TrDateW Today() const { return recipe_.today; }
  TrDateW LastDay() const { return dates_.back(); }
  const std::vector<TrDateW>& Dates() const { return dates_; }  // the trading days of history, oldest first

  const std::vector<Security>& Securities() const { return securities_; }  // by kind, then by id
  std::vector<const Security*> OfKind(Kind kind) const;
  const Security* Find(std::string_view id) const;
  const Security& operator[](std::string_view id) const;         // throws when there is none
  const Security& Future(int i = 0) const;                       // "95MM": 0 the next to be settled, 1 the one after
  const Security& Option(bool call = true) const;                // of the same month, nearest to the money
  const std::vector<Firm>& Brokers() const { return brokers_; }  // 46, the last one closed
  const std::vector<Firm>& Dealers() const { return dealers_; }  // 6, the last one closed

 private:
  Recipe recipe_;
  std::vector<TrDateW> dates_;
  std::vector<Security> securities_;
  std::unordered_map<std::string, std::size_t> places_;
  std::vector<Firm> brokers_, dealers_;
};

const Market& SmallMarket();  // of kSmall, made once

TarStkData MergedBars(const TarStkData& days, int period);  // 1 weeks, 2 months; each dated by its last day

int WeekdayOf(TrDateW date);  // 0 Sunday
TrDateW AddDays(TrDateW date, int days);
TrDateW NewestWeekday(TrDateW not_after);

}  // namespace sample
