#pragma once
// A record file searched by the identifier at the start of each record, and walked in a display order.
#include "records/files/ToGenericFile.h"

class ToIDedFile : public ToGenericFile {
 public:
  struct SortKey {
    std::string id, text;  // the records are ordered by the text
  };
  using MakeSortKey = SortKey (*)(int column, const std::uint8_t* record);  // nullptr: by identifier, in any column

  // Identifier length and size check are those of the type. A file that fails the check counts as empty.
  explicit ToIDedFile(int type, std::string name, MakeSortKey make_key = nullptr);
  // A list in memory, already converted to records; named after its type.
  ToIDedFile(int type, Bytes records, MakeSortKey make_key = nullptr);

  // By identifier. Letter case counts only among identifiers that differ in nothing else. IndexOfKey is a place in
  // identifier order, IndexOfId the index that Record takes.
  int IndexOfKey(std::string_view id) const;
  int IndexOfId(std::string_view id) const;
  std::uint8_t* FindRecord(std::string_view id) const { return Record(IndexOfId(id)); }
  bool TryFindRecord(std::string_view id, std::uint8_t*& record) const { return (record = FindRecord(id)) != nullptr; }
  std::uint8_t* RecordAtKeyIndex(int i) const;

  // Sort types are the codes of TGxSortTypeOP; -999 walks in identifier order.
  int SortType() const { return sort_type_; }
  void SortBy(int sort_type);
  std::uint8_t* RecordBySortIndex(int i) const;
  std::string KeysText(int sort_type, int n);  // the first n identifiers, a line each

 private:
  using ToGenericFile::LoadFromFile;  // once: the keys belong to what was read then
  struct Key {
    std::string text;
    int record;
  };
  void Index();
  bool CheckSize() const;
  SortKey KeyOf(int sort_type, const std::uint8_t* record) const;
  std::vector<Key> SortedKeys(int sort_type) const;

  MakeSortKey make_key_;
  std::vector<Key> by_id_, sorted_;
  int sort_type_ = -1;
};

// The lists that arrive as text.
struct ToBrokerFndFile : ToIDedFile {
  explicit ToBrokerFndFile(std::string name) : ToIDedFile(file_type::kBrokerProfiles, std::move(name)) {}
};
struct ToFutureAllFile : ToIDedFile {
  explicit ToFutureAllFile(std::string name) : ToIDedFile(file_type::kFutures, std::move(name)) {}
};
struct ToFutureCodFile : ToIDedFile {
  explicit ToFutureCodFile(std::string name) : ToIDedFile(file_type::kFutureProducts, std::move(name)) {}
};
