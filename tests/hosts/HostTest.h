#pragma once
// Tests over real sockets on loopback, in a folder of their own, with a clock that stands at 10:00 of the played day.
#include <gtest/gtest.h>

#include "sample/program/Hosts.h"
#include "support/TestFolder.h"
#include "support/WaitUntil.h"

class HostTest : public testing::Test {
 protected:
  HostTest() { Clock::Set(Clock::Join({2024, 7, 17, 10})); }
  ~HostTest() override { Clock::UseSystem(); }

  template <class Done>
  static bool Until(Done done) {  // the clock does not move
    return WaitUntil(done, Loop::Pump);
  }

  TestFolder folder;
};
