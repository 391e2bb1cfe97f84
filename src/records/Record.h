#pragma once
// The fields of records on disk and wire. A record is one plain struct of them, followed by the assertion of its
// size: it has no gaps, lies at any address, and its bytes are the bytes of the file.
#include <algorithm>
#include <bit>
#include <cstdint>
#include <cstring>
#include <span>
#include <string>
#include <string_view>

#include "foundation/text/Text.h"

template <class T>
struct Le {  // a little-endian field at any address
  std::uint8_t bytes[sizeof(T)];
  operator T() const {
    T v;
    std::memcpy(&v, bytes, sizeof v);
    return v;
  }
  Le& operator=(T v) {
    std::memcpy(bytes, &v, sizeof v);
    return *this;
  }
};
static_assert(std::endian::native == std::endian::little);
using U16 = Le<std::uint16_t>;
using I16 = Le<std::int16_t>;
using U32 = Le<std::uint32_t>;
using I32 = Le<std::int32_t>;
using I64 = Le<std::int64_t>;
using F32 = Le<float>;
using F64 = Le<double>;

namespace record_text {
std::string Read(const std::uint8_t* bytes, std::size_t length);                      // to the first zero, trimmed
std::size_t Write(std::uint8_t* bytes, std::size_t capacity, std::string_view text);  // zeros behind it
}  // namespace record_text

template <int N>
struct FixedText {  // Big5, ended by the first zero byte or the field
  std::uint8_t bytes[N];
  std::string str() const { return record_text::Read(bytes, N); }
  void set(std::string_view text) { record_text::Write(bytes, N, text); }
};
template <int N>
struct ShortText {  // a length byte, then Big5; a length beyond the field counts as the field's
  std::uint8_t length;
  std::uint8_t bytes[N];
  std::string str() const { return record_text::Read(bytes, std::min<std::size_t>(length, N)); }
  void set(std::string_view text) { length = static_cast<std::uint8_t>(record_text::Write(bytes, N, text)); }
};

// ---- Records as bytes and back. All four only look: they are valid as long as what they were given.

using ByteView = std::span<const std::uint8_t>;

template <class T>
ByteView BytesOf(const T& record) {
  static_assert(alignof(T) == 1);
  return {reinterpret_cast<const std::uint8_t*>(&record), sizeof record};
}
template <class Records>
ByteView BytesOfAll(const Records& records) {
  static_assert(alignof(decltype(*std::data(records))) == 1);
  return {reinterpret_cast<const std::uint8_t*>(std::data(records)), std::size(records) * sizeof *std::data(records)};
}
template <class T>
std::span<const T> RecordsIn(ByteView bytes) {  // the whole ones
  static_assert(alignof(T) == 1);
  return {reinterpret_cast<const T*>(bytes.data()), bytes.size() / sizeof(T)};
}
template <class T>
const T* RecordIn(ByteView bytes) {  // at their start; nullptr: they are too few
  return bytes.size() < sizeof(T) ? nullptr : RecordsIn<T>(bytes).data();
}
