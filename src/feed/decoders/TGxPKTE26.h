#pragma once
// The transfer of each feed's list of securities: which list is in use, and the parts of a new one. Any thread may
// call.
#include <mutex>
#include <optional>

#include "feed/wire/frame.h"

class TGxPKTE26 {
 public:
  std::uint16_t GetListCRC(int leading) const;
  void SetListCRC(int leading, std::uint16_t crc);  // that list is in use now
  bool NeedsList(int leading) const;                // until the host has announced the one in use

  // Answers the whole list file once its last missing part has come, and its CRC is right.
  std::optional<Bytes> AddPart(int leading, std::size_t index, ByteView data, std::size_t record_size);
  void Reset();  // all that was announced and received

 private:
  struct Channel {
    std::uint16_t current = 0, announced = 0;
    TArraysOfByte parts;  // one that is missing is empty
  };
  mutable std::mutex mutex_;  // guards channels_
  Channel channels_[kLastCoBrand - kMainFeed + 1];
};
