#pragma once
// What the application object and the gateway are asked with, and what they answer, where one value is not enough.
#include "application/reference_records.h"
#include "foundation/time/TGxUnionDate.h"

inline constexpr std::string_view kNoCriteriaGroup = "999999";
inline constexpr int kOldestBar = 9999;           // bars count from the newest, 0; no axis is longer
inline constexpr int kLatestRecord = -123456789;  // the argument of a live field that asks for its value of now

enum class Order { NewestFirst, OldestFirst };

// Which bar stands for a date that has none.
enum class Nearest { Newer = -1, Exact = 0, Older = 1 };

struct BarRange {
  int newest = -1, oldest = -1;
  int Count() const { return oldest - newest + 1; }
};

struct DateAxis {
  TArrayOfSingle dates;  // date-time values (AsDateTime), newest first; empty: there are none
  int total = 0;         // bars of the whole axis
};

struct DateChoices {  // both oldest first, and of one length
  TArrayOfSingle dates;
  TArrayOfString texts;
};

struct CalcVerdict {
  int reason = 0;
  std::string_view message = "OK";  // for the user
  explicit operator bool() const { return reason == 0; }
};

struct ValueRequest {  // one value of a field, or of a formula when there is one
  int code = 0;
  std::string id = {};
  int period = 0;
  PackedDateTime bar = 0;  // a date-time, or a bar's index
  TArrayOfString arguments = {};
  std::string formula = {};
  std::string group{kNoCriteriaGroup};  // whose criteria the formula refers to
  std::string tag = {};                 // broker or dealer codes
  bool adjusted = false;                // for ex-rights gaps, while the charts are
};

struct GroupFormula {
  std::string formula;
  std::string group{kNoCriteriaGroup};  // whose criteria it refers to
};

struct ConditionTrial {
  std::string id = {};
  int period = 0;
  std::string condition = {};
  PackedDateTime start = 0, end = 0, date = 0;
  float threshold = 0;
  TArrayOfInteger offsets = {};  // bars after a hit
};
struct ConditionAverages {
  float value_at_date = kNoValue;
  int hits = 0;             // bars at which the condition is above the threshold
  TArrayOfSingle averages;  // the mean rise, one for each offset
};

struct Document {
  static constexpr int kMenu = -1, kText = 0;
  int kind = kText;
  TArrayOfString lines;
};

struct CodeKind {
  int kind = -1, second = -1;  // kind 1: a listed index, 2: one over the counter
};

enum class TickKind { Stock = 0, Futures = 1, Option = 2 };

struct MinuteDays {
  TArrayOfSingle days, bar_counts;  // the days as date-time values
};

struct IntlQuote {
  float reference = 0, change = 0, latest = 0, low = 0, high = 0;
};

struct NewsList {  // of one length
  TArrayOfInteger numbers;
  TArrayOfString titles;
};

struct WeightValues {  // capital for one index point
  float listed = 0, otc = 0;
};

struct PriceVolume {  // prices descending, and the lots traded at each
  TArrayOfSingle prices, volumes;
  TrDateW first = 0, last = 0;  // the oldest and the newest day that had any
  bool Empty() const { return prices.empty(); }
};

struct BrokerDataList {
  TArrayOfString codes, names;
  TArray3DOfSingle values;  // [day, newest first][field][broker]; a field without an answer is empty
};
