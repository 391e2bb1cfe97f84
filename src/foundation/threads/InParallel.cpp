#include "foundation/threads/InParallel.h"

#include <algorithm>
#include <atomic>
#include <future>
#include <thread>
#include <vector>

void InParallel(std::size_t count, const std::function<void(std::size_t)>& task) {
  constexpr std::size_t kMostThreads = 4;  // the feed and the windows need the others
  std::atomic<std::size_t> next = 0;
  const auto take = [&] {
    for (std::size_t i; (i = next++) < count;) task(i);
  };
  std::vector<std::future<void>> others;  // whose end waits for them
  for (std::size_t i = 1; i < std::min({count, kMostThreads, std::size_t{std::thread::hardware_concurrency()}}); ++i)
    others.push_back(std::async(std::launch::async, take));
  take();
  for (std::future<void>& other : others) other.get();
}
