#pragma once
#include <chrono>
#include <ctime>

struct ThreadTime {  // milliseconds: by the wall clock, and how many of them the calling thread has computed
  double wall = 0, cpu = 0;

  static ThreadTime Now() {
    timespec cpu{};
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &cpu);
    return {std::chrono::duration<double, std::milli>(std::chrono::steady_clock::now().time_since_epoch()).count(),
            static_cast<double>(cpu.tv_sec) * 1e3 + static_cast<double>(cpu.tv_nsec) / 1e6};
  }
  ThreadTime operator-(const ThreadTime& other) const { return {wall - other.wall, cpu - other.cpu}; }
};
