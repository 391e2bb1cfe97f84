#pragma once
// One file of fixed-size records, whole in memory. Any bytes at all can be opened: what does not hold together has no
// records, and says so once in the log.
//
// Records are handed out as pointers into the buffer. Operations that rebuild or grow the file make a new buffer, so
// a record taken with Share outlives them, and the file object too. An object is used by one thread at a time.
#include <algorithm>
#include <iterator>
#include <memory>
#include <optional>
#include <span>
#include <string>
#include <string_view>

#include "records/Record.h"
#include "records/files/file_types.h"

template <class T>
struct RecordRing {
  T *at = nullptr, *first = nullptr, *last = nullptr;
  int left = 0;
  RecordRing begin() const { return *this; }
  std::default_sentinel_t end() const { return {}; }
  T& operator*() const { return *at; }
  RecordRing& operator++() {
    if (++at == last) at = first;
    --left;
    return *this;
  }
  bool operator==(std::default_sentinel_t) const { return left == 0; }
};

class ToGenericFile {
 public:
  // Reads the file; a missing one has no records. Throws when the file exists and cannot be read. The record size is
  // given only for types that have none of their own.
  ToGenericFile(int type, std::string name, int record_size = 0);
  ToGenericFile(int type, Bytes content, std::string name = {}, int record_size = 0);  // content as it is in memory
  virtual ~ToGenericFile() = default;

  int Type() const { return type_; }
  const std::string& Name() const { return name_; }
  int FileAge() const { return file_age_; }  // when it was loaded, as TGxDTU::FileAgeOf gives it; 0: from no file
  const FileType& Kind() const { return *kind_; }
  int HeaderSize() const { return kind_->header_size; }
  int RecordSize() const { return record_size_; }
  int Count() const;
  std::uint16_t HeaderCheckWord() const;  // of the real-time lists; 0 for other types and a cut header

  // Record i, from the oldest in a dated file; nullptr when there is none. The typed form also answers nullptr when
  // the records of this file have another size.
  std::uint8_t* Record(int i) const;
  template <class T>
  T* Record(int i) const {
    return sizeof(T) == static_cast<std::size_t>(record_size_) ? reinterpret_cast<T*>(Record(i)) : nullptr;
  }
  // All of them in that order, quicker than one by one: for (const TrSTKDATA& bar : file.Records<TrSTKDATA>())
  template <class T>
  RecordRing<T> Records() const {
    const int held = record_size_ < 1 ? 0 : (BufferSize() - HeaderSize()) / record_size_;
    const int count = std::min(Count(), held);
    T* oldest = Record<T>(0);
    if (!oldest) return {};
    T* first = reinterpret_cast<T*>(buffer_->data() + HeaderSize());
    return {oldest, first, first + count, count};
  }
  std::shared_ptr<const std::uint8_t> Share(int i) const;  // keeps the bytes alive by itself

  std::uint8_t* Header() const;  // nullptr when the file is empty or ends inside its header
  const Bytes& Buffer() const { return *buffer_; }
  int BufferSize() const { return static_cast<int>(buffer_->size()); }
  Bytes ToVariant() const { return *buffer_; }

  void LoadFromFile(std::string_view name = {});  // empty: its own name
  bool SaveToFile(std::string_view name) const;   // false: nothing was written, and the log says why

  // Dated files only. They rewrite the file at once, keep its newest records up to the limit, and are true when the
  // file on disk has the change; else the object stays as it was too. DeleteRecord is false when there is no record of
  // that key.
  bool PutRecord(std::span<const std::uint8_t> record);
  bool DeleteRecord(std::uint16_t key);
  bool KeepNewest(int count);  // a file that has no more than that is left alone
  // Keeps the whole records whose key is `valid`, the last of one key, sorts them and mends the header. A sound file is
  // left alone. Answers how many it has dropped that held anything: then the file as it was is kept beside it. None: it
  // could not be written.
  std::optional<int> Repair(bool (*valid)(std::uint16_t key));
  int RecordLimit() const { return limit_; }  // at first what the header says; a new file has none until it is set
  void SetRecordLimit(int limit) { limit_ = limit; }

  // The caller keeps the header right, and saves.
  void AppendRecord(std::span<const std::uint8_t> record);
  void SetHeaderBytes(std::span<const std::uint8_t> bytes);

 protected:
  void SetBuffer(Bytes content) { buffer_ = std::make_shared<Bytes>(std::move(content)); }
  void SetName(std::string name) { name_ = std::move(name); }

 private:
  int Word(int i) const;  // of the header, unsigned
  int LimitOfHeader() const;
  bool CountFits(int& count) const;
  std::span<const std::uint8_t> Behind(int count) const;  // the bytes that follow so many records
  std::vector<const std::uint8_t*> Present() const;
  int LostWithout(std::vector<const std::uint8_t*> records) const;
  bool KeepUncounted() const;
  bool Rebuild(std::span<const std::uint8_t* const> records, bool set_limit);

  int type_;
  const FileType* kind_;
  int record_size_;
  int limit_ = 0;
  int file_age_ = 0;
  std::string name_;
  std::shared_ptr<Bytes> buffer_;
  mutable bool count_error_logged_ = false;
};
