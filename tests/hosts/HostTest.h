#pragma once
// Tests over real sockets on loopback, in a folder of their own, with a clock that stands at 10:00 of the played day.
#include <gtest/gtest.h>

#include <thread>

#include "sample/program/Hosts.h"
#include "support/TestFolder.h"

class HostTest : public testing::Test {
 protected:
  HostTest() { Clock::Set(Clock::Join({2024, 7, 17, 10})); }
  ~HostTest() override { Clock::UseSystem(); }

  // Pumps until then, for at most five real seconds; the clock does not move.
  template <class Done>
  static bool Until(Done done) {
    for (int round = 0; round < 5000 && !done(); ++round) {
      Loop::Pump();
      std::this_thread::sleep_for(std::chrono::milliseconds(1));
    }
    return done();
  }

  TestFolder folder;
};
