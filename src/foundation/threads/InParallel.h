#pragma once
// For work that the user waits for: many small independent tasks on a few threads.
#include <cstddef>
#include <functional>

// Calls task(0) to task(count - 1), several at a time, this thread's among them, and returns when all are done. The
// first exception that it meets is passed on.
void InParallel(std::size_t count, const std::function<void(std::size_t)>& task);
