#include "foundation/time/Clock.h"

#include <gtest/gtest.h>

TEST(Clock, TextsByPattern) {
  const DateTime t = Clock::Join({2024, 2, 29, 9, 5, 7, 8});
  const struct {
    const char *pattern, *text;
  } cases[] = {{"YYYY/MM/DD hh:nn:ss.zzz", "2024/02/29 09:05:07.008"},
               {"YYMMDDhhnnsszzz", "240229090507008"},
               {"hhnn 時", "0905 時"}};
  for (const auto& c : cases) EXPECT_EQ(Clock::Format(t, c.pattern), c.text);
}

TEST(Clock, PartsRunOver) {
  EXPECT_EQ(Clock::Format(Clock::Join({2023, 14, 30, 24}), "YYYYMMDDhh"), "2024030200");
  EXPECT_EQ(Clock::Format(Clock::Join({2024, 1, 0}), "YYYYMMDD"), "20231231");
  EXPECT_EQ(Clock::Split(Clock::Join({1969, 12, 31, 23, 59, 59, 999})).millisecond, 999) << "before 1970";
}
