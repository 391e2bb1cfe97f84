#include "records/files/ToIDedFile.h"

#include <algorithm>

#include "foundation/Guard.h"
#include "foundation/files/damaged_files.h"
#include "foundation/values/TGxSortTypeOP.h"
#include "records/Record.h"

namespace {

std::string NameOfList(int type) {
  const std::string name = FileNameOfType(type);
  return name.empty() ? Format("FileType[%d]", type) : name;
}

}  // namespace

ToIDedFile::ToIDedFile(int type, std::string name, MakeSortKey make_key)
    : ToGenericFile(type, std::move(name)), make_key_(make_key) {
  Index();
}

ToIDedFile::ToIDedFile(int type, Bytes records, MakeSortKey make_key)
    : ToGenericFile(type, std::move(records), NameOfList(type)), make_key_(make_key) {
  Index();
}

void ToIDedFile::Index() {
  Guard("ToIDedFile.AfterCreate", [&] {
    if (Kind().check_size && !CheckSize()) {
      if (FileAge() != 0) damaged_files::Report(Name());
      SetBuffer({});
    }
    by_id_ = SortedKeys(sort_type_);
    sorted_ = by_id_;
  });
}

bool ToIDedFile::CheckSize() const {
  if (BufferSize() == 0 && FileAge() == 0) return true;  // there is no file
  if (BufferSize() < HeaderSize()) {
    TGxDEBUG::LogExcept(Format("ToIDedFile.CheckSize: 檔案錯誤:1: %s(F_Stream.Size=%d<HeaderSize(%d))", Name(),
                               BufferSize(), HeaderSize()));
    return false;
  }
  if (HeaderSize() + std::int64_t{Count()} * RecordSize() == BufferSize()) return true;
  TGxDEBUG::LogExcept(Format("ToIDedFile.CheckSize:2: 檔案錯誤: %s(Size Eror)", Name()));
  return false;
}

ToIDedFile::SortKey ToIDedFile::KeyOf(int sort_type, const std::uint8_t* record) const {
  if (make_key_) return make_key_(TGxSortTypeOP::DecodeSortType(sort_type).column, record);
  const int length = std::min(std::clamp(Kind().id_length, 3, 12), RecordSize());
  const std::string id = record_text::Read(record, static_cast<std::size_t>(length));
  return {id, id};
}

std::vector<ToIDedFile::Key> ToIDedFile::SortedKeys(int sort_type) const {
  std::vector<Key> keys;
  for (int i = 0; const std::uint8_t* record = Record(i); ++i) keys.push_back({KeyOf(sort_type, record).text, i});
  std::ranges::stable_sort(keys, [](const Key& a, const Key& b) { return CompareText(a.text, b.text) < 0; });
  return keys;
}

int ToIDedFile::IndexOfKey(std::string_view id) const {
  const auto before = [](std::string_view a, std::string_view b) { return CompareText(a, b) < 0; };
  const auto alike = std::ranges::equal_range(by_id_, id, before, &Key::text);
  if (alike.empty()) return -1;
  const auto exact = std::ranges::find(alike, id, &Key::text);
  return static_cast<int>((exact == alike.end() ? alike.begin() : exact) - by_id_.begin());
}

int ToIDedFile::IndexOfId(std::string_view id) const {
  const int place = IndexOfKey(id);
  return place < 0 ? -1 : by_id_[static_cast<std::size_t>(place)].record;
}

std::uint8_t* ToIDedFile::RecordAtKeyIndex(int i) const {
  return i >= 0 && i < std::ssize(by_id_) ? Record(by_id_[static_cast<std::size_t>(i)].record) : nullptr;
}

void ToIDedFile::SortBy(int sort_type) {
  if (sort_type == sort_type_) return;
  sorted_ = SortedKeys(sort_type);
  sort_type_ = sort_type;
}

std::uint8_t* ToIDedFile::RecordBySortIndex(int i) const {
  const int count = static_cast<int>(sorted_.size());
  if (i < 0 || i >= count) return nullptr;
  const bool descending = TGxSortTypeOP::DecodeSortType(sort_type_).descending;
  return Record(sorted_[static_cast<std::size_t>(descending ? count - 1 - i : i)].record);
}

std::string ToIDedFile::KeysText(int sort_type, int n) {
  SortBy(sort_type);
  std::string text;
  for (int i = 0; i < std::min<int>(n, static_cast<int>(sorted_.size())); ++i)
    if (const std::uint8_t* record = Record(sorted_[static_cast<std::size_t>(i)].record))
      text += KeyOf(sort_type, record).id + "\r\n";
  return text;
}
