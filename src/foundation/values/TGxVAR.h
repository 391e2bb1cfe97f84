#pragma once
// What the data interfaces carry: numbers and texts as plain bytes. No bytes: no data.
#include <cstring>
#include <string>
#include <string_view>

#include "foundation/text/Text.h"

namespace TGxVAR {

template <class T>
Bytes ToVariant(const std::vector<T>& values) {
  const auto* bytes = reinterpret_cast<const std::uint8_t*>(values.data());
  return Bytes(bytes, bytes + values.size() * sizeof(T));
}
template <class T>
std::vector<T> FromVariant(const Bytes& variant) {  // bytes beyond the last whole value are left out
  std::vector<T> values(variant.size() / sizeof(T));
  if (!values.empty()) std::memcpy(values.data(), variant.data(), values.size() * sizeof(T));
  return values;
}

inline Bytes BufferToVariant(const void* buffer, std::size_t size) {
  const auto* bytes = static_cast<const std::uint8_t*>(buffer);
  return bytes ? Bytes(bytes, bytes + size) : Bytes();
}
inline Bytes TextToVariant(std::string_view text) { return ToBig5(text); }
inline Bytes IntegersToVariant(const TArrayOfInteger& integers) { return ToVariant(integers); }
inline Bytes SinglesToVariant(const TArrayOfSingle& series) { return ToVariant(series); }
inline TArrayOfInteger VariantToIntegers(const Bytes& variant) { return FromVariant<std::int32_t>(variant); }
inline TArrayOfSingle VariantToSingles(const Bytes& variant) { return FromVariant<float>(variant); }
inline std::string VariantToString(const Bytes& variant) { return FromBig5(variant); }

}  // namespace TGxVAR
