#include "calc_manager/stored/PublishedDays.h"

#include <algorithm>
#include <cstdlib>

TrDateW PublishedDays::Newest(HistoryKind kind, TrDateW wanted) {
  constexpr std::int64_t kPause = 1000;
  const std::lock_guard lock(mutex_);
  auto& [newest, all_read, looked_at] = known_[kind.type];
  const std::int64_t now = Clock::Ticks();
  if (newest >= wanted || (all_read && std::abs(now - looked_at) < kPause)) return newest;
  looked_at = now;
  const std::uint64_t stamp = history::ChangeStamp(kind);
  if (all_read == stamp) return newest;
  all_read.reset();
  for (const std::string& path : history::ExistingFiles(kind)) {
    FileWatch watch(path);
    if (const auto file = files_.Read(kind, watch); file && file->Count() > 0)
      newest = std::max(newest, TrDateW{DateOfRecord(*file, file->Count() - 1)});
    if (newest >= wanted) return newest;
  }
  all_read = stamp;
  return newest;
}
