#include "records/files/ToGenericFile.h"

#include <algorithm>
#include <functional>
#include <stdexcept>

#include "foundation/files/Files.h"
#include "foundation/files/TGxDEBUG.h"
#include "foundation/files/damaged_files.h"
#include "foundation/files/utility_files.h"
#include "foundation/time/TGxDTU.h"
#include "records/Record.h"
#include "records/files/whole_records.h"

namespace {

int WordAt(const std::uint8_t* bytes, int i) { return reinterpret_cast<const U16*>(bytes)[i]; }
void SetWord(Bytes& bytes, int i, int value) {
  reinterpret_cast<U16*>(bytes.data())[i] = static_cast<std::uint16_t>(value);
}
int KeyOf(const std::uint8_t* record) { return WordAt(record, 0); }
bool HoldsAnything(std::span<const std::uint8_t> bytes) {
  return std::ranges::any_of(bytes, [](std::uint8_t byte) { return byte != 0; });
}

}  // namespace

ToGenericFile::ToGenericFile(int type, std::string name, int record_size)
    : ToGenericFile(type, Bytes(), std::move(name), record_size) {
  LoadFromFile();
  limit_ = LimitOfHeader();
}

ToGenericFile::ToGenericFile(int type, Bytes content, std::string name, int record_size)
    : type_(type),
      kind_(&FindFileType(type)),
      record_size_(record_size > 0 ? record_size : kind_->record_size),
      name_(std::move(name)),
      buffer_(std::make_shared<Bytes>(std::move(content))) {
  limit_ = LimitOfHeader();
}

int ToGenericFile::Word(int i) const { return WordAt(buffer_->data(), i); }

int ToGenericFile::LimitOfHeader() const {
  if (type_ == 117) return 30;
  if (!Header()) return 0;
  if (kind_->header == FileType::Limited) return Word(0);
  if (kind_->header == FileType::Ring) return static_cast<std::int16_t>(Word(0));
  return Count();
}

// The count that the header of a dated file gives; false when the file does not hold that many records.
bool ToGenericFile::CountFits(int& count) const {
  count = 0;
  if (!Header()) return buffer_->empty() && file_age_ == 0;
  count = kind_->header == FileType::Limited ? Word(1) : static_cast<std::int16_t>(Word(0));
  return count >= 0 && kind_->header_size + std::int64_t{count} * record_size_ <= std::ssize(*buffer_);
}

int ToGenericFile::Count() const {
  if (record_size_ < 1) return 0;
  if (!kind_->Dated()) {
    if (!Header()) return 0;
    return kind_->header == FileType::Checked ? Word(1) : (BufferSize() - kind_->header_size) / record_size_;
  }
  int count;
  if (CountFits(count)) return count;
  if (!count_error_logged_) {
    count_error_logged_ = true;
    if (file_age_ != 0) damaged_files::Report(name_);
    TGxDEBUG::LogExcept(
        kind_->header == FileType::Limited
            ? Format("<1>ToGenericFile.Count:FileName=%s,pStkHdr^.RecCount=%d,iRecSize=%d, F_M.Size=%d, HeaderSize=%d",
                     name_, count, record_size_, BufferSize(), kind_->header_size)
            : Format("<2>ToGenericFile.Count:F_iFileType=%d,FileName=%s,pVorHdr^.RecCount=%d,iRecSize=%d, "
                     "F_Stream.Size=%d, HeaderSize=%d",
                     type_, name_, count, record_size_, BufferSize(), kind_->header_size));
  }
  return 0;
}

std::uint16_t ToGenericFile::HeaderCheckWord() const {
  return kind_->header == FileType::Checked && Header() ? static_cast<std::uint16_t>(Word(0)) : 0;
}

std::uint8_t* ToGenericFile::Header() const {
  return buffer_->empty() || BufferSize() < kind_->header_size ? nullptr : buffer_->data();
}

std::uint8_t* ToGenericFile::Record(int i) const {
  const int count = Count();
  if (i < 0 || i >= count) return nullptr;
  if (kind_->Dated()) {
    const int head = kind_->header == FileType::Limited ? Word(2) : static_cast<std::int16_t>(Word(1));
    if (head != 0) i = ((i + head) % count + count) % count;
  }
  // The count of a real-time list is its header's, whatever the file holds.
  const std::int64_t offset = kind_->header_size + std::int64_t{i} * record_size_;
  return offset + record_size_ <= std::ssize(*buffer_) ? buffer_->data() + offset : nullptr;
}

std::shared_ptr<const std::uint8_t> ToGenericFile::Share(int i) const {
  const std::uint8_t* record = Record(i);
  return record ? std::shared_ptr<const std::uint8_t>(buffer_, record) : nullptr;
}

void ToGenericFile::LoadFromFile(std::string_view name) {
  const std::string file(name.empty() ? name_ : name);
  Bytes bytes;
  const Files::Loaded loaded = file.empty() ? Files::Loaded::Missing : Files::Load(file, bytes);
  if (loaded == Files::Loaded::Unreadable) throw std::runtime_error("cannot read " + file);
  const int age = loaded == Files::Loaded::Yes ? std::max(0, TGxDTU::FileAgeOf(file)) : 0;
  SetBuffer(kind_->convert ? kind_->convert(file, std::move(bytes)) : std::move(bytes));
  file_age_ = age;
}

bool ToGenericFile::SaveToFile(std::string_view name) const {
  return !name.empty() && buffer_->size() > 1 && TGxU::SaveToFile(*buffer_, name);
}

// The records that a writer builds on. Where the header's count does not fit, they are the whole records that are
// there: years of history must not go because of two wrong bytes.
std::vector<const std::uint8_t*> ToGenericFile::Present() const {
  std::vector<const std::uint8_t*> records;
  int count;
  if (CountFits(count)) {
    for (int i = 0; i < count; ++i) records.push_back(Record(i));
  } else {
    records = WholeRecords(*buffer_, kind_->header_size, record_size_);
    std::ranges::stable_sort(records, {}, KeyOf);
  }
  return records;
}

bool ToGenericFile::PutRecord(std::span<const std::uint8_t> record) {
  if (!kind_->Dated() || limit_ < 1 || std::ssize(record) < record_size_) return false;
  const std::uint8_t* added = record.data();
  std::vector<const std::uint8_t*> merged;
  bool placed = false;
  for (const std::uint8_t* old : Present()) {
    const bool same = KeyOf(old) == KeyOf(added);
    if (same || (!placed && KeyOf(old) > KeyOf(added))) merged.push_back(added), placed = true;
    if (!same) merged.push_back(old);
  }
  if (!placed) merged.push_back(added);
  return Rebuild(merged, true);
}

bool ToGenericFile::DeleteRecord(std::uint16_t key) {
  if (!kind_->Dated() || limit_ < 1) return false;
  std::vector<const std::uint8_t*> left;
  const int count = Count();
  for (int i = 0; i < count; ++i)
    if (const std::uint8_t* record = Record(i); KeyOf(record) != key) left.push_back(record);
  return std::ssize(left) < count && Rebuild(left, false);
}

bool ToGenericFile::KeepNewest(int count) {
  if (!kind_->Dated() || count < 1) return false;
  const std::vector<const std::uint8_t*> records = Present();
  if (std::ssize(records) <= count) return true;
  limit_ = count;
  return Rebuild(records, true);
}

std::optional<int> ToGenericFile::Repair(bool (*valid)(std::uint16_t key)) {
  if (!kind_->Dated()) return {};
  const auto is_valid = [valid](const std::uint8_t* record) {
    return valid(static_cast<std::uint16_t>(KeyOf(record)));
  };
  const auto are_rising = [](const std::uint8_t* a, const std::uint8_t* b) { return KeyOf(a) < KeyOf(b); };
  const std::vector<const std::uint8_t*> present = Present();
  int count;
  const bool fits = CountFits(count);
  if (fits && !HoldsAnything(Behind(count)) && std::ranges::all_of(present, is_valid) &&
      std::ranges::adjacent_find(present, std::not_fn(are_rising)) == present.end())
    return 0;
  std::vector<const std::uint8_t*> kept = WholeRecords(*buffer_, kind_->header_size, record_size_);
  std::erase_if(kept, std::not_fn(is_valid));
  std::ranges::reverse(kept);  // the last of one key comes first
  std::ranges::stable_sort(kept, are_rising);
  kept.erase(std::ranges::unique(kept, {}, KeyOf).begin(), kept.end());
  if (fits && kept == present) return 0;  // behind them lies the beginning of one more
  limit_ = std::max(limit_, static_cast<int>(kept.size()));
  const int dropped = LostWithout(kept);
  if (dropped > 0) {
    TGxDEBUG::LogExcept(Format("ToGenericFile.Repair: %s: %d records dropped, %d kept; the file is kept as .BAD", name_,
                               dropped, std::ssize(kept)));
    Files::KeepBeforeChange(name_);
  }
  return Rebuild(kept, true) ? std::optional(dropped) : std::nullopt;
}

// How many records, also parts of them, lie between the others. Zeros are only room.
int ToGenericFile::LostWithout(std::vector<const std::uint8_t*> records) const {
  std::ranges::sort(records);
  records.push_back(buffer_->data() + buffer_->size());
  int lost = 0;
  const std::uint8_t* at = buffer_->data() + std::min(kind_->header_size, BufferSize());
  for (const std::uint8_t* record : records) {
    for (; at < record; at += std::min<std::ptrdiff_t>(record_size_, record - at))
      lost += HoldsAnything({at, std::min(at + record_size_, record)});
    at = record + record_size_;
  }
  return lost;
}

bool ToGenericFile::Rebuild(std::span<const std::uint8_t* const> records, bool set_limit) {
  const bool limited = kind_->header == FileType::Limited;
  const int limit = std::min(limit_, limited ? 65535 : 32767);  // what the header's words can say
  if (std::ssize(records) > limit) records = records.last(static_cast<std::size_t>(limit));

  Bytes bytes(static_cast<std::size_t>(kind_->header_size));
  if (Header()) std::copy_n(buffer_->begin(), bytes.size(), bytes.begin());
  if (limited && set_limit) SetWord(bytes, 0, limit);
  SetWord(bytes, limited ? 1 : 0, static_cast<int>(records.size()));
  SetWord(bytes, limited ? 2 : 1, 0);
  bytes.reserve(bytes.size() + records.size() * static_cast<std::size_t>(record_size_));
  for (const std::uint8_t* record : records) bytes.insert(bytes.end(), record, record + record_size_);
  const bool on_disk = !name_.empty();
  if (on_disk && !(KeepUncounted() && TGxU::SaveToFile(bytes, name_))) return false;
  SetBuffer(std::move(bytes));
  return on_disk;
}

std::span<const std::uint8_t> ToGenericFile::Behind(int count) const {
  const auto end = static_cast<std::size_t>(HeaderSize() + count * record_size_);
  return std::span(*buffer_).subspan(std::min(end, buffer_->size()));
}

// Whole records behind the header's count may be years of history behind two wrong bytes. Zeros there are only room.
bool ToGenericFile::KeepUncounted() const {
  int count;
  if (!Header() || !CountFits(count)) return true;
  const auto behind = Behind(count);
  const auto whole = behind.first(behind.size() - behind.size() % static_cast<std::size_t>(record_size_));
  if (!HoldsAnything(whole) || !Files::Exists(name_)) return true;
  const std::string copy = Files::KeepCopy(name_);
  TGxDEBUG::LogExcept(Format("ToGenericFile: %s holds %d records behind its count of %d; %s", name_,
                             std::ssize(whole) / record_size_, count,
                             copy.empty() ? "not changed" : "kept as " + copy));
  return !copy.empty();
}

void ToGenericFile::AppendRecord(std::span<const std::uint8_t> record) {
  if (record_size_ < 1 || std::ssize(record) < record_size_) return;
  Bytes bytes = *buffer_;
  bytes.insert(bytes.end(), record.begin(), record.begin() + record_size_);
  SetBuffer(std::move(bytes));
}

void ToGenericFile::SetHeaderBytes(std::span<const std::uint8_t> bytes) {
  if (bytes.size() > buffer_->size()) {
    Bytes grown = *buffer_;
    grown.resize(bytes.size());
    SetBuffer(std::move(grown));
  }
  std::ranges::copy(bytes, buffer_->begin());
}
