#include "foundation/time/Clock.h"

#include <gtest/gtest.h>

#ifdef __linux__
#include <sched.h>
#include <sys/wait.h>
#include <unistd.h>

#include <fstream>
#include <functional>
#endif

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

#ifdef __linux__
TEST(Clock, TicksGoOnWhileTheComputerSleeps) {
  enum { kCounted, kLost, kNotAllowed };
  constexpr std::int64_t kNight = 8 * 3600;
  const std::int64_t evening = Clock::Ticks();
  const auto in_child = [](const std::function<int()>& work) {
    const pid_t child = fork();
    if (child == 0) _exit(work());
    int status = 0;
    waitpid(child, &status, 0);
    return WEXITSTATUS(status);
  };
  // A process whose computer has slept for a night, as its clocks tell.
  const int result = in_child([&]() -> int {
    if (unshare(CLONE_NEWTIME) != 0) return kNotAllowed;
    std::ofstream offsets("/proc/self/timens_offsets");
    if (!(offsets << "boottime " << kNight << " 0" << std::flush)) return kNotAllowed;
    return in_child([&] { return Clock::Ticks() - evening >= kNight * 1000 ? kCounted : kLost; });
  });
  if (result == kNotAllowed) GTEST_SKIP() << "needs the right to set a process's clocks";
  EXPECT_EQ(result, kCounted);
}
#endif
