#pragma once
// The program waits for the disk with every file that it saves, and most tests begin by saving a whole market. Where
// the machine has a roomy folder in memory, and the caller names no other, their files go there.
#include <cstdlib>
#include <filesystem>

inline void KeepTestFilesInMemory() {
#ifndef _WIN32
  std::error_code error;
  const auto room = std::filesystem::space("/dev/shm", error);
  if (!error && room.available > 2'000'000'000) setenv("TMPDIR", "/dev/shm", 0);
#endif
}
