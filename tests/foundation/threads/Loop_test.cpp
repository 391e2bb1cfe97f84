#include "foundation/threads/Loop.h"

#include <gtest/gtest.h>

#include <optional>
#include <thread>

#include "foundation/time/Clock.h"

class LoopTest : public testing::Test {
 protected:
  void SetUp() override { Clock::Set(Clock::Join({2024, 5, 31, 8, 45})); }
  void TearDown() override { Clock::UseSystem(); }
  std::string Time() { return Clock::Format(Clock::Now(), "hhnnss.zzz"); }
};

TEST_F(LoopTest, AMarketDayPassesAtOnceWithEveryTimerInItsOrder) {
  std::string order;
  int ticks = 0;
  const Loop::Timer fast(1000, [&] { ++ticks; });
  const Loop::Timer close(5 * 3'600'000, [&] { order += "close " + Time() + ' '; });
  const Loop::Timer open(900'000, [&] { order.empty() ? void(order += "open " + Time() + ' ') : void(); });
  Clock::Advance(5 * 3'600'000);
  EXPECT_EQ(ticks, 5 * 3600);
  EXPECT_EQ(order, "open 090000.000 close 134500.000 ");
}

TEST_F(LoopTest, ATimerNeverRunsInsideItself) {
  int slow = 0, inside = 0, other = 0;
  const Loop::Timer a(100, [&] {
    EXPECT_EQ(++inside, 1);
    ++slow;
    Loop::Wait(250);
    --inside;
  });
  const Loop::Timer b(100, [&] { ++other; });
  Clock::Advance(1000);
  EXPECT_GE(slow, 3);
  EXPECT_LE(slow, 5);
  EXPECT_GE(other, 9) << "others go on meanwhile";
}

TEST_F(LoopTest, ATimerMayChangeOrFreeItselfInItsWork) {
  std::string times;
  std::optional<Loop::Timer> once, slower;
  once.emplace(100, [&] { times += "once ", once.reset(); });
  slower.emplace(100, [&] { slower->SetInterval(400), times += Time().substr(4) + ' '; });
  Clock::Advance(1000);
  EXPECT_EQ(times, "once 00.100 00.500 00.900 ");
  slower->SetEnabled(false);
  Clock::Advance(1000);
  slower->SetEnabled(true);
  Clock::Advance(399);
  EXPECT_EQ(times, "once 00.100 00.500 00.900 ") << "a whole interval after it is switched on";
}

TEST_F(LoopTest, PostedWorkRunsInOrderOnTheGraphicalThread) {
  std::string order;
  std::thread([&] {
    EXPECT_FALSE(Loop::OnMainThread());
    for (char c = 'a'; c < 'e'; ++c) Loop::Post([&, c] { order += Loop::OnMainThread() ? c : '?'; });
  }).join();
  EXPECT_EQ(order, "");
  Loop::Pump();
  EXPECT_EQ(order, "abcd");
  int rounds = 0;
  std::function<void()> again = [&] { ++rounds, Loop::Post(again); };  // must not hold up the loop for ever
  Loop::Post(again);
  Loop::Pump();
  EXPECT_EQ(rounds, 1);
  again = [] {};
  Loop::Pump();

  Clock::UseSystem();
  order.clear();
  for (const char c : {'a', 'b', 'c'})
    Loop::Post([&, c] { order += c, std::this_thread::sleep_for(std::chrono::milliseconds(2)); });
  EXPECT_EQ(Loop::RunDue(0), 0) << "the rest is due at once";
  EXPECT_EQ(order, "a") << "a flood of work must not shut the user out";
  Loop::Pump();
  EXPECT_EQ(order, "abc");
}

TEST_F(LoopTest, ALateTimerFiresOnce) {
  std::string times;
  const Loop::Timer timer(100, [&] {
    times += Time().substr(4) + ' ';
    if (times.size() < 10) Loop::Wait(250);
  });
  Clock::Advance(500);
  EXPECT_EQ(times, "00.100 00.450 ");
}
