#include "feed/market/PausedTrades.h"

#include <charconv>
#include <utility>

#include "feed/kernel/DayFiles.h"
#include "foundation/text/StringList.h"

namespace {

constexpr std::string_view kFile = "PAUSED.TXT";
constexpr std::size_t kMostPauses = 10000;

// The file has the bits of a day number as an integer.
std::int64_t BitsOf(DateTime t) { return std::bit_cast<std::int64_t>(Clock::DayNumber(t)); }
DateTime TimeOfBits(std::string_view text) {
  std::int64_t bits = 0;
  std::from_chars(text.data(), text.data() + text.size(), bits);
  return Clock::FromDayNumber(std::bit_cast<double>(bits));
}

}  // namespace

void PausedTrades::Add(ToPausedTrade pause) {
  const std::lock_guard lock(mutex_);
  pauses_.push_back(std::move(pause));
  if (pauses_.size() > kMostPauses) pauses_.pop_front();
  changed_ = true;
}

TArrayOfString PausedTrades::Running() const {
  const DateTime now = Clock::Now();
  TArrayOfString ids;
  const std::lock_guard lock(mutex_);
  for (auto pause = pauses_.rbegin(); pause != pauses_.rend(); ++pause)
    if (pause->until >= now && std::ranges::find(ids, pause->id) == ids.end()) ids.push_back(pause->id);
  return ids;
}

void PausedTrades::LoadPausedList(DayFiles& files) {
  const TArrayOfString lines = SplitLines(FromBig5(files.Load(kFile)));
  const std::lock_guard lock(mutex_);
  pauses_.clear();
  for (const auto& line : lines)
    if (const TArrayOfString fields = Split(line, ","); fields.size() > 3)
      pauses_.push_back({Trim(fields[0]), ParseInt(fields[1], 0), TimeOfBits(fields[2]), TimeOfBits(fields[3])});
}

void PausedTrades::SavePausedList(DayFiles& files) {
  const auto writing = files.Writing();
  std::unique_lock lock(mutex_);
  if (!std::exchange(changed_, false)) return;
  std::string text;
  for (const ToPausedTrade& pause : pauses_)
    text += Format("%s,%d,%d,%d\r\n", pause.id, pause.status, BitsOf(pause.since), BitsOf(pause.until));
  lock.unlock();
  if (files.Save(kFile, ToBig5(text))) return;
  lock.lock();
  changed_ = true;
}

void PausedTrades::Clear() {
  const std::lock_guard lock(mutex_);
  pauses_.clear();
  changed_ = false;
}
