#include "foundation/threads/ToCSNO.h"

#include <gtest/gtest.h>

#include <future>

#include "foundation/files/Files.h"
#include "foundation/threads/Loop.h"
#include "foundation/time/Clock.h"
#include "support/Lines.h"
#include "support/TestFolder.h"
#include "support/WaitUntil.h"

namespace {
// Runs `work` on a thread of its own and waits for it.
template <class Work>
void Elsewhere(Work work) {
  std::thread(work).join();
}
}  // namespace

TEST(ToCSNO, InnerEntriesKeepTheOuterOne) {
  const TestFolder folder;
  ToCSNO lock("Test.lock");
  bool outer = false, inner = false, other = true;
  ASSERT_TRUE(lock.Enter(1, outer) && outer);
  EXPECT_TRUE(lock.Enter(2, inner, false));
  EXPECT_FALSE(inner) << "without waiting also refused to the holder";
  ASSERT_TRUE(lock.Enter(2, inner) && inner);
  EXPECT_TRUE(LinesOf("CS_ENTER.TXT")[0].ends_with(" Test.lock: 002-001 "));
  lock.doLeave(inner);
  Elsewhere([&] {
    EXPECT_TRUE(lock.Enter(3, other, false));
    lock.doLeave(other);
  });
  EXPECT_FALSE(other);
  EXPECT_TRUE(lock.IsBusy()) << "whoever has not entered frees nothing";
  lock.doLeave(outer);
  EXPECT_FALSE(lock.IsBusy());
  Elsewhere([&] { EXPECT_TRUE(CSNOGuard(lock, 3, false)); });
}

TEST(ToCSNO, OneAtATimeInBothModes) {
  const TestFolder folder;
  for (const bool diagnostic : {false, true}) {
    ASSERT_TRUE(!diagnostic || Files::Save("TESTCS", {}));
    ToCSNO lock("Test.count");
    int count = 0;
    std::vector<std::thread> threads;
    for (int t = 1; t <= 4; ++t)
      threads.emplace_back([&, t] {
        for (int i = 0; i < 200; ++i) {
          const CSNOGuard guard(lock, t);
          const int before = count;
          if (i % 50 == 0) std::this_thread::yield();
          count = before + 1;
        }
      });
    for (auto& thread : threads) thread.join();
    EXPECT_EQ(count, 800) << diagnostic;
  }
}

TEST(ToCSNO, SlowEntriesAreLogged) {
  const TestFolder folder;
  Clock::Set(Clock::Join({2024, 5, 31}));
  ToCSNO lock("Test.slow");
  const auto wait_for_six_seconds = [&] {  // unless the waiter came too late to the lock
    std::optional<CSNOGuard> held(std::in_place, lock, 1);
    std::promise<void> started;
    std::thread waiter([&] {
      started.set_value();
      const CSNOGuard guard(lock, 2);
    });
    started.get_future().wait();
    std::this_thread::sleep_for(50ms);
    Clock::Advance(6000);
    held.reset();
    waiter.join();
  };
  EXPECT_TRUE(WaitUntil([] { return Files::Exists("EXCEPT.ERR"); }, wait_for_six_seconds));
  Clock::UseSystem();
  EXPECT_TRUE(LinesOf("EXCEPT.ERR").Text().ends_with("ToCSNO.doEnter:Test.slow: 002-001 , Time=00:06\r\n"));
}

TEST(ToCSNO, DiagnosticModeOverridesAStuckHolder) {
  const TestFolder folder;
  ASSERT_TRUE(Files::Save("TESTCS", {}));
  Clock::Set(Clock::Join({2024, 5, 31}));
  ToCSNO lock("Test.stuck");
  std::promise<void> held, go_on;
  std::thread stuck([&] {
    const CSNOGuard guard(lock, 1);
    lock.SetSlowLimit(10'000);
    held.set_value();
    go_on.get_future().wait();
  });
  held.get_future().wait();
  {
    const CSNOGuard guard(lock, 2);
    EXPECT_TRUE(guard);
    EXPECT_TRUE(LinesOf("CS_ENTER.TXT").Text().ends_with("Test.stuck: 002-001  Timeout 00:10\r\n"));
    go_on.set_value();
    stuck.join();
    EXPECT_TRUE(lock.HeldHere()) << "the old holder's leave does not free it";
  }
  EXPECT_FALSE(lock.IsBusy());
  Clock::UseSystem();
}

TEST(ToStringList_CSNO, ItsEndWaitsForItsLock) {
  auto list = std::make_unique<ToStringList_CSNO>("Test.list");
  std::atomic<bool> done{false};
  std::promise<void> held;
  std::thread user([&, &list = *list] {
    const CSNOGuard guard(list.Lock(), 1);
    held.set_value();
    std::this_thread::sleep_for(std::chrono::milliseconds(30));
    list.Add("still there");
    done = true;
  });
  held.get_future().wait();
  list.reset();
  EXPECT_TRUE(done);
  user.join();
  StringList* strings;
  ToCSNO* lock;
  EXPECT_FALSE(ToStringList_CSNO::GetListAndLock(nullptr, strings, lock));
  EXPECT_TRUE(!strings && !lock);
}
