#include "calc_manager/stored/HistoryStamps.h"

#include <algorithm>
#include <cstdlib>
#include <utility>

#include "calc_manager/stored/history_names.h"
#include "records/files/file_types.h"

namespace {

using namespace file_type;
constexpr int kSystemLists[] = {kCapitals,    kNames,   kBrokers,  kDealers,        kClosedBrokers,  kClosedDealers,
                                kOutstanding, kFutures, kDelisted, kFeedSecurities, kEmergingStocks, kIndices};

}  // namespace

std::uint64_t HistoryStamps::Of(const std::string& id) {
  constexpr std::size_t kMostSecurities = 256;
  const std::lock_guard lock(mutex_);
  if (watches_.size() > kMostSecurities) watches_.clear();
  auto& [files, recoveries] = watches_[id];
  if (const int now = buffer_.Recoveries();
      files.empty() || std::exchange(recoveries, now) != now || std::ranges::any_of(files, &FileWatch::Changed)) {
    files.clear();
    for (const HistoryKind kind : history::AllKinds()) files.emplace_back(history::FileName(kind, id));
    forget_(id);
  }
  std::uint64_t stamp = MixStamp(program_(), static_cast<std::uint64_t>(recoveries));
  for (const FileWatch& file : files)
    for (const std::int64_t time : file.Times()) stamp = MixStamp(stamp, static_cast<std::uint64_t>(time));
  return stamp;
}

std::uint64_t HistoryStamps::OfAll() {
  constexpr std::int64_t kPause = 1000;
  const std::lock_guard lock(all_mutex_);
  if (all_seen_at_ && std::abs(Clock::Ticks() - *all_seen_at_) < kPause) return of_all_;
  std::uint64_t stamp = MixStamp(program_(), history::ChangeStamp() + static_cast<std::uint64_t>(buffer_.Recoveries()));
  for (const int list : kSystemLists)
    stamp = MixStamp(stamp, static_cast<std::uint64_t>(FileWatch(FileNameOfType(list)).Times().back()));
  if (std::exchange(of_all_, stamp) != stamp) forget_("");
  all_seen_at_ = Clock::Ticks();
  return stamp;
}
