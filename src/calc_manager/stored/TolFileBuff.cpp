#include "calc_manager/stored/TolFileBuff.h"

#include <algorithm>
#include <stdexcept>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/TGxPATH.h"
#include "records/files/ToFundDataFile.h"
#include "records/files/whole_records.h"
#include "records/layouts/history_records.h"

namespace {

constexpr std::size_t kMostWeight = 48 << 20;

// The size that the file's own header and length bear out. Where they do not agree, the first that leaves no rest, or
// by which most records are whole.
int MinuteRecordSize(const ToGenericFile& file, std::initializer_list<int> sizes) {
  const int body = file.BufferSize() - file.HeaderSize();
  if (body <= 0) return *sizes.begin();
  const int count = *reinterpret_cast<const I16*>(file.Header());
  for (const int size : sizes)
    if (std::int64_t{count} * size == body) return size;
  for (const int size : sizes)
    if (body % size == 0) return size;
  return std::ranges::max(sizes, {},
                          [&file](int size) { return WholeRecords(file.Buffer(), file.HeaderSize(), size).size(); });
}

template <class Record>
constexpr int SizeWithSlots(int slots) {
  return static_cast<int>(sizeof(Record)) - (Record::kSlots - slots) * static_cast<int>(sizeof(TrRealItem));
}

template <class Day>
std::span<const TrRealItem> SlotsOf(const ToDatedFile& file, int i) {
  const auto& day = *reinterpret_cast<const Day*>(file.Record(i));
  const int room = (file.RecordSize() - SizeWithSlots<Day>(0)) / static_cast<int>(sizeof(TrRealItem));
  return {day.Items, static_cast<std::size_t>(std::min(day.Count(), room))};
}

}  // namespace

std::uint16_t DateOfRecord(const ToDatedFile& file, int i) { return *reinterpret_cast<const U16*>(file.Record(i)); }

std::span<const TrRealItem> MinuteSlotsOf(const ToDatedFile& file, int i) {
  return file.Type() == history::kOneMinuteBars.type ? SlotsOf<TrREALDATA_M01>(file, i) : SlotsOf<TrREALDATA>(file, i);
}

void TolFileBuff::SetMinuteRecordSizes(int five_minutes, int one_minute) {
  five_minute_size_ = five_minutes >= SizeWithSlots<TrREALDATA>(1) ? five_minutes : 0;
  one_minute_size_ = one_minute >= SizeWithSlots<TrREALDATA_M01>(1) ? one_minute : 0;
}

std::shared_ptr<ToDatedFile> TolFileBuff::Open(HistoryKind kind, const std::string& path) const {
  const bool five_minutes = kind.type == history::kFiveMinuteBars.type;
  if (!five_minutes && kind.type != history::kOneMinuteBars.type) return std::make_shared<ToDatedFile>(kind.type, path);

  const int full = RecordSizeOfType(kind.type);
  const int shortened = five_minutes ? SizeWithSlots<TrREALDATA>(66) : SizeWithSlots<TrREALDATA_M01>(330);
  const int given = five_minutes ? five_minute_size_ : one_minute_size_;
  auto file = std::make_shared<ToDatedFile>(kind.type, path, given);
  const int size = MinuteRecordSize(*file, {file->RecordSize(), full, shortened});
  return size == file->RecordSize() ? file : std::make_shared<ToDatedFile>(kind.type, file->ToVariant(), path, size);
}

// A file that stays unreadable is tried again and again, but named in the log only once.
template <class Load>
auto TolFileBuff::Reported(FileWatch& watch, Load load) -> decltype(load()) {
  if (!watch.Existed()) return nullptr;
  try {
    auto content = load();
    const std::lock_guard lock(mutex_);
    recoveries_ += static_cast<int>(unreadable_.erase(watch.Path()));
    return content;
  } catch (const std::runtime_error&) {
    watch.Distrust();
    std::unique_lock lock(mutex_);
    const bool news = unreadable_.insert(watch.Path()).second;
    lock.unlock();
    if (news) TGxDEBUG::LogExcept("TolFileBuff.Read: " + watch.Path());
    return nullptr;
  }
}

int TolFileBuff::Recoveries() {
  const std::lock_guard lock(mutex_);
  return recoveries_ += static_cast<int>(std::erase_if(unreadable_, Files::Readable));
}

std::shared_ptr<ToDatedFile> TolFileBuff::Read(HistoryKind kind, FileWatch& watch) {
  return Reported(watch, [&] {
    auto file = Open(kind, watch.Path());
    file->Count();  // tells of a damaged header now: later readers must not write to the object
    return file;
  });
}

std::shared_ptr<const TrFUNDDATA> TolFileBuff::ReadCompany(std::string_view id, FileWatch& watch) {
  return Reported(
      watch, [&] { return std::make_shared<const TrFUNDDATA>(*ToFundDataFile(TGxPATH::Root(), id).FundRecord()); });
}

TolFileBuff::File TolFileBuff::Get(HistoryKind kind, std::string_view id) {
  const std::string path = history::FileName(kind, id);
  if (path.empty() || !IsDatedType(kind.type)) return nullptr;
  std::unique_lock lock(mutex_);
  if (const auto found = by_path_.find(path); found != by_path_.end() && !found->second->watch.Changed()) {
    kept_.splice(kept_.begin(), kept_, found->second);
    return kept_.front().file;
  }
  const unsigned drops = drops_;
  lock.unlock();
  FileWatch watch(path);
  File file = Read(kind, watch);
  lock.lock();
  if (drops != drops_) return file;
  Erase(path);
  kept_.push_front({std::move(watch), file});
  by_path_[path] = kept_.begin();
  weight_ += kept_.front().Weight();
  while (weight_ > kMostWeight && kept_.size() > 1) Erase(std::string(kept_.back().watch.Path()));
  return file;
}

void TolFileBuff::Drop(HistoryKind kind, std::string_view id) {
  const std::lock_guard lock(mutex_);
  ++drops_;
  Erase(history::FileName(kind, id));
}

void TolFileBuff::DropAll() {
  const std::lock_guard lock(mutex_);
  ++drops_;
  by_path_.clear();
  kept_.clear();
  weight_ = 0;
}

void TolFileBuff::Erase(const std::string& path) {
  const auto found = by_path_.find(path);
  if (found == by_path_.end()) return;
  weight_ -= found->second->Weight();
  kept_.erase(found->second);
  by_path_.erase(found);
}

std::size_t TolFileBuff::Kept::Weight() const {
  constexpr std::size_t kOfAnEntry = 1024;  // the knowledge that a file is missing takes room too
  return kOfAnEntry + (file ? file->Buffer().size() : 0);
}
