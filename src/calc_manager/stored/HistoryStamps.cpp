#include "calc_manager/stored/HistoryStamps.h"

#include <algorithm>

#include "calc_manager/stored/history_names.h"

std::uint64_t HistoryStamps::Of(const std::string& id) {
  constexpr std::size_t kMostSecurities = 256;
  const std::lock_guard lock(mutex_);
  if (watches_.size() > kMostSecurities) watches_.clear();
  std::vector<FileWatch>& files = watches_[id];
  if (files.empty() || std::ranges::any_of(files, &FileWatch::Changed)) {
    files.clear();
    for (const HistoryKind kind : history::AllKinds()) files.emplace_back(history::FileName(kind, id));
    forget_(id);
  }
  std::uint64_t stamp = 0;
  for (const FileWatch& file : files)
    for (const std::int64_t time : file.Times()) stamp = MixStamp(stamp, static_cast<std::uint64_t>(time));
  return stamp;
}
