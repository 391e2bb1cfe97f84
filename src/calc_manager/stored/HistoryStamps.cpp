#include "calc_manager/stored/HistoryStamps.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "calc_manager/stored/history_names.h"
#include "records/files/file_types.h"

namespace {

// To be raised when the same files give other values: then nothing is shown that an older program has kept.
constexpr std::uint64_t kRules = 3;

using namespace file_type;
constexpr int kSystemLists[] = {kCapitals,    kNames,   kBrokers,  kDealers,        kClosedBrokers,  kClosedDealers,
                                kOutstanding, kFutures, kDelisted, kFeedSecurities, kEmergingStocks, kIndices};

}  // namespace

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
  std::uint64_t stamp = kRules;
  for (const FileWatch& file : files)
    for (const std::int64_t time : file.Times()) stamp = MixStamp(stamp, static_cast<std::uint64_t>(time));
  return stamp;
}

std::uint64_t HistoryStamps::OfAll() {
  constexpr std::int64_t kPause = 1000;
  const std::lock_guard lock(all_mutex_);
  if (all_seen_at_ && std::abs(Clock::Ticks() - *all_seen_at_) < kPause) return of_all_;
  std::uint64_t stamp = MixStamp(kRules, history::ChangeStamp());
  for (const int list : kSystemLists)
    stamp = MixStamp(stamp, static_cast<std::uint64_t>(FileWatch(FileNameOfType(list)).Times().back()));
  if (std::exchange(of_all_, stamp) != stamp) forget_("");
  all_seen_at_ = Clock::Ticks();
  return stamp;
}
