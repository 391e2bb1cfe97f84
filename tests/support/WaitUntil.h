#pragma once
// Waits for what another thread, a socket or a program does, and no longer. The minute is for tests that fail: a busy
// machine needs its time. `meanwhile` runs before each further look, to let messages in or the market go on.
//   EXPECT_TRUE(WaitUntil([&] { return ended; }, Loop::Pump));
//   EXPECT_FALSE(WaitUntil([&] { return ended; }, Loop::Pump, 100ms));  // not by then
#include <chrono>
#include <thread>

using namespace std::chrono_literals;

template <class Done, class Work>
bool WaitUntil(Done done, Work meanwhile, std::chrono::milliseconds longest = 1min) {
  const auto start = std::chrono::steady_clock::now();
  while (!done()) {
    if (std::chrono::steady_clock::now() - start > longest) return false;
    meanwhile();
    std::this_thread::sleep_for(1ms);
  }
  return true;
}

template <class Done>
bool WaitUntil(Done done) {
  return WaitUntil(done, [] {});
}
