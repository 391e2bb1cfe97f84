#pragma once
// Record files in bytes, as the tests of the containers need them.
#include <initializer_list>

#include "records/files/ToGenericFile.h"
#include "records/layouts/history_records.h"

inline Bytes HeaderWords(std::initializer_list<int> words, std::size_t size = 0) {
  Bytes bytes;
  for (const int word : words) {
    bytes.push_back(static_cast<std::uint8_t>(word));
    bytes.push_back(static_cast<std::uint8_t>(word >> 8));
  }
  bytes.resize(std::max(size, bytes.size()));
  return bytes;
}
template <class Record>
Bytes operator+(Bytes bytes, const Record& record) {
  const auto added = BytesOf(record);
  bytes.insert(bytes.end(), added.begin(), added.end());
  return bytes;
}
inline TrOFFDATA Off(int date, int value = 0) {  // the smallest dated record
  TrOFFDATA record;
  record.Date = static_cast<std::uint16_t>(date);
  record.DayTradeVolume = value;
  return record;
}
inline TrSTKDATA Bar(int date, float close = 0) {
  TrSTKDATA record{};
  record.Date = static_cast<std::uint16_t>(date);
  record.Close = close;
  return record;
}
inline std::vector<int> Keys(const ToGenericFile& file) {
  std::vector<int> keys;
  for (int i = 0; const std::uint8_t* record = file.Record(i); ++i) keys.push_back(record[0] | record[1] << 8);
  return keys;
}
