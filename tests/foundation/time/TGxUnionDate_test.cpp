#include "foundation/time/TGxUnionDate.h"

#include <gtest/gtest.h>

#include "foundation/time/TGxDTU.h"

using namespace TGxUnionDate;

namespace {

constexpr TrDateW kDay = Encode(2024, 7, 17);

PackedDateTime At(TrDateW date, TrTimeW time = 0) { return static_cast<PackedDateTime>(date) << 16 | time; }

struct ClockAt {
  explicit ClockAt(const Civil& now) { Clock::Set(Clock::Join(now)); }
  ~ClockAt() { Clock::UseSystem(); }
};

}  // namespace

TEST(TGxUnionDate, WordsTakeBothYearsAndKnowTheCalendar) {
  EXPECT_EQ(Encode(113, 7, 17), kDay);
  EXPECT_EQ(Decode(kDay), (Ymd{113, 7, 17}));
  EXPECT_EQ(DateTimeToWord(WordToDateTime(kDay)), kDay);

  const struct {
    Ymd date;
    bool valid;
  } cases[] = {{{113, 2, 29}, true}, {{112, 2, 29}, false}, {{113, 4, 31}, false}, {{113, 12, 31}, true},
               {{113, 4, 0}, true},  {{0, 4, 1}, false},    {{113, 13, 1}, false}, {{113, 0, 1}, false}};
  for (const auto& [date, valid] : cases) {
    const TrDateW word = Encode(date.year, date.month, date.day);
    EXPECT_EQ(IsValidDate(word), valid) << date.year << "-" << date.month << "-" << date.day;
    EXPECT_EQ(WordToDateTime(word) != kNoDateTime, valid && date.day != 0);
  }
}

TEST(TGxUnionDate, TextsOfEveryStyle) {
  const struct {
    int style;
    const char* text;
  } dates[] = {{0, "113-07-05"},     {5, "113-07-05"},   {1, "113-7-5"},     {2, "113/07/05"}, {3, "113/7/5"},
               {4, "113年07月05日"}, {10, "2024-07-05"}, {11, "2024/07/05"}, {12, "11307"},    {13, "1130705"},
               {14, "113-07"},       {15, "202407"},     {96, "0705"},       {97, "7/5"},      {98, "07/05"},
               {777, "20240705"},    {778, "24-07"},     {9999, "20240705"}};
  for (const auto& c : dates) EXPECT_EQ(FormatDate(Encode(113, 7, 5), c.style), c.text) << c.style;
  EXPECT_EQ(FormatDate(kNoDate, 0), "");

  const struct {
    int style;
    TrTimeW time;
    const char* text;
  } times[] = {{666, 6, "202407170930"},  {667, 30, "202407170930"},   {668, 54, "11307171330"},
               {669, 30, "11307170930"},  {670, 6, "20240717 09:30"},  {671, 30, "20240717 09:30"},
               {672, 6, "1130717 09:30"}, {673, 270, "1130717 13:30"}, {673, 0, "1130717"},
               {888, 7, "113-07-177"},    {999, 7, "113-07-17_7"},     {999, 0, "113-07-17"},
               {13, 30, "1130717"}};
  for (const auto& c : times) {
    EXPECT_EQ(FormatDateTime(At(kDay, c.time), c.style), c.text) << c.style;
    EXPECT_EQ(FormatDateTime(kNoValueBits, c.style), "") << c.style;
  }
}

TEST(TGxUnionDate, TextsBecomeDates) {
  EXPECT_EQ(TextToDate("113-07-17", '-'), kDay);
  EXPECT_EQ(TextToDate("2024/7/17", '/'), kDay);
  EXPECT_EQ(TextToDate("113-07", '-'), 0);

  const struct {
    const char* what;
    const char* text;
    int period;
    TrTimeW time;
  } cases[] = {{"a minute bar", "202407170903", 11, 3},
               {"no five-minute step is over yet: the first", "202407170903", 3, 1},
               {"before the day's begin: the first", "202407170830", 11, 1},
               {"after its end: the last", "202407171500", 4, 54},
               {"days have no time", "202407170903", 0, 0},
               {"nor has a date alone", "20240717", 2, 0}};
  for (const auto& c : cases) EXPECT_EQ(ParseDateText(c.text, c.period), At(kDay, c.time)) << c.what;
  EXPECT_EQ(ParseDateText("", 0), 0u);
}

TEST(TGxUnionDate, Ranges) {
  const TrDateW first = Encode(113, 7, 1), month = Encode(113, 7, 0), before = Encode(113, 5, 0);
  const struct {
    const char* what;
    TrDateW start, end;
    int style;
    const char* text;
  } cases[] = {{"in order", first, kDay, 0, "113-07-01~113-07-17"},
               {"exchanged", kDay, first, 98, "07/01~07/17"},
               {"one day", kDay, kDay, 13, "1130717"},
               {"no start", kNoDate, kDay, 13, "1130717"},
               {"no end", kDay, kNoDate, 13, ""},
               {"months", before, month, 0, "113-05~113-07"},
               {"months in a style without years", before, month, 98, "202405~202407"}};
  for (const auto& c : cases) EXPECT_EQ(DateRangeToText(At(c.start), At(c.end), c.style), c.text) << c.what;
}

TEST(TGxDTU, CompareDateTime) {
  const PackedDateTime none = kNoValueBits, month = At(Encode(113, 7, 0));
  const struct {
    const char* what;
    PackedDateTime a, b;
    int result;
  } cases[] = {{"later day", At(kDay + 1), At(kDay, 200), 1},
               {"same day, earlier bar", At(kDay, 3), At(kDay, 4), -1},
               {"a month and its days", month, At(kDay, 200), 0},
               {"a month and a day of the next", month, At(Encode(113, 8, 1)), -1},
               {"none", none, At(kDay), -2},
               {"none on both sides", none, none, -2},
               {"plain numbers have no date", 5, 7, 0},
               {"a bare time is the latest", 15000, At(kDay), 1},
               {"two bare times", 15000, 15001, -1},
               {"bars counted back: the smaller is later", At(3), At(4), 1},
               {"a date and a count", At(kDay), At(4), -2}};
  for (const auto& c : cases) {
    EXPECT_EQ(TGxDTU::CompareDateTime(c.a, c.b), c.result) << c.what;
    EXPECT_EQ(TGxDTU::CompareDateTime(c.b, c.a), c.result == -2 ? -2 : -c.result) << c.what << ", exchanged";
  }
}

TEST(TGxDTU, StepsBackAndNumbers) {
  const PackedDateTime january = At(Encode(113, 1, 31), 9);
  EXPECT_EQ(TGxDTU::TryMonthBefore(january), At(Encode(112, 12, 31), 9));
  EXPECT_EQ(TGxDTU::YearBefore(january), At(Encode(112, 1, 31), 9));
  EXPECT_FALSE(TGxDTU::TryMonthBefore(kNoValueBits));
  EXPECT_EQ(TGxDTU::YearBefore(kNoValueBits), kNoValueBits);

  EXPECT_EQ(TGxDTU::DateToNumber(At(kDay, 9)), 1130717);
  EXPECT_EQ(TGxDTU::NumberToDateTime(1130717), At(kDay));
  EXPECT_EQ(TGxDTU::NumberToDateTime(20240717), At(kDay));

  PackedDateTime a = At(kDay), b = At(kDay + 1);
  TGxDTU::OrderPair(a, b);
  EXPECT_EQ(a, At(kDay + 1));
  TGxDTU::OrderPair(a, b);
  EXPECT_EQ(a, At(kDay + 1));
}

TEST(TGxDTU, BarsSoFarToday) {
  const struct {
    const char* what;
    int hour, minute, period;
    TrDateW date;
    int bars;
  } cases[] = {{"two bars begun, six steps", 9, 16, 5, kDay, 6},
               {"a bar ends with its last minute", 9, 15, 5, kDay, 3},
               {"the first minute", 9, 0, 11, kDay, 1},
               {"an unfinished last bar of 45 minutes", 13, 20, 8, kDay, 54},
               {"three minutes", 9, 4, 13, kDay, 6},
               {"the clock's own form", 10, 5, 99, kDay, 10 * 64 + 5},
               {"before the day", 8, 30, 5, kDay, 54},
               {"after the day", 13, 30, 11, kDay, 270},
               {"another day", 9, 16, 11, kDay - 1, 270},
               {"days have no bars", 9, 16, 0, kDay, 0}};
  for (const auto& c : cases) {
    const ClockAt now({2024, 7, 17, c.hour, c.minute});
    EXPECT_EQ(TGxDTU::BarsSoFarToday(c.period, c.date), At(c.date, static_cast<TrTimeW>(c.bars))) << c.what;
  }
}
