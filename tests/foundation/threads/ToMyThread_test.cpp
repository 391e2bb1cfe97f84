#include "foundation/threads/ToMyThread.h"

#include <gtest/gtest.h>

#include <atomic>
#include <chrono>
#include <thread>

#include "foundation/threads/Loop.h"
#include "support/WaitUntil.h"

TEST(ToMyThread, EndsWhenItIsAsked) {
  auto passes = std::make_shared<std::atomic<int>>(0);
  ToMyThread thread([passes](ToMyThread::Signals& signals) {
    while (!signals.Stopping()) {
      ++*passes;
      signals.Beat();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
  });
  std::this_thread::sleep_for(std::chrono::milliseconds(20));
  EXPECT_EQ(*passes, 0) << "not before it is started";
  EXPECT_GE(thread.SinceBeat(), 20);
  thread.Start();
  EXPECT_TRUE(WaitUntil([&] { return *passes > 0 && thread.SinceBeat() < 20; }));
  EXPECT_TRUE(thread.WaitForEnd());
  EXPECT_EQ(passes.use_count(), 1);
  ToMyThread failing([](ToMyThread::Signals&) { throw std::runtime_error("x"); });
  failing.Start();
  EXPECT_TRUE(failing.WaitForEnd()) << "an error ends it too";
}

TEST(ToMyThread, OneThatDoesNotEndIsLeftBehind) {
  auto release = std::make_shared<std::atomic<bool>>(false);
  int pumped = 0;
  const auto start = std::chrono::steady_clock::now();
  {
    ToMyThread thread([release](ToMyThread::Signals& signals) {
      while (!*release) std::this_thread::sleep_for(std::chrono::milliseconds(1));
      signals.Beat();  // must still be there
    });
    thread.Start();
    const Loop::Timer timer(50, [&] { ++pumped; });
    EXPECT_FALSE(thread.WaitForEnd());
    const int before = pumped;
    EXPECT_GT(before, 10) << "windows live on meanwhile";
    EXPECT_FALSE(thread.WaitForEnd());
    EXPECT_EQ(pumped, before) << "its time is over: no second wait";
    *release = true;
  }
  EXPECT_GE(std::chrono::steady_clock::now() - start, 3s);
}
