#pragma once
// A record file searched by date: the packed date word at the start of each record, compared as an unsigned number.
#include "records/files/ToGenericFile.h"

class ToDatedFile : public ToGenericFile {
 public:
  using ToGenericFile::ToGenericFile;

  // Where a date is, and the records on either side of it or of the place where it would stand (-1 and Count at the
  // ends). Converts to true when the date was found.
  struct Place {
    int found = -1, before = -1, after = 0;
    explicit operator bool() const { return found >= 0; }
  };
  Place SearchAscending(std::uint16_t key, int lo, int hi) const;
  Place SearchAscending(std::uint16_t key) const { return SearchAscending(key, 0, Count() - 1); }
  int IndexOfDate(std::uint16_t key) const { return SearchAscending(key).found; }

  // Up to 10000 a value counts back from the newest record (0), above it is a date word.
  int IndexOfDateOrAge(int value) const;  // -1: no such record
  std::uint8_t* RecordByDateOrAge(int value) const { return Record(IndexOfDateOrAge(value)); }
  bool FindDate(int value, std::uint8_t*& record) const { return (record = RecordByDateOrAge(value)) != nullptr; }
  std::uint16_t LastDate() const;  // FFFF: the file is empty

  // For sets that run newest first. The quick one looks at the four newest records before it searches.
  Place BinarySearch(std::uint16_t key, int lo, int hi) const;
  Place QuickSearchDate(std::uint16_t key) const;

 private:
  template <bool Ascending>
  Place Search(std::uint16_t key, int lo, int hi) const;
};
