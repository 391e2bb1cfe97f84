#include "calc_manager/stored/FileWatch.h"

#include <cstdlib>

#include "foundation/files/Files.h"

FileWatch::FileWatch(std::string path) : path_(std::move(path)), stamp_(Look()), looked_at_(Clock::Ticks()) {}

bool FileWatch::Changed() {
  constexpr std::int64_t kPause = 1000;
  if (const std::int64_t now = Clock::Ticks(); !changed_ && std::abs(now - looked_at_) >= kPause) {
    looked_at_ = now;
    changed_ = distrusted_ || Look() != stamp_;
  }
  return changed_;
}

FileWatch::Stamp FileWatch::Look() const {
  const auto times = path_.empty() ? std::nullopt : Files::FileTimes(path_);
  return times ? Stamp{true, times->created, times->written} : Stamp{};
}
