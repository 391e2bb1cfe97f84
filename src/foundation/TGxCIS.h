#pragma once
// Sets of bytes.
#include <array>
#include <cstdint>
#include <string_view>

namespace TGxCIS {

using Set = std::array<std::uint8_t, 32>;  // member n is bit n mod 8 of byte n div 8

constexpr Set SetOf(std::string_view members) {
  Set set{};
  for (const char c : members) {
    const auto n = static_cast<std::uint8_t>(c);
    set[n / 8] = static_cast<std::uint8_t>(set[n / 8] | 1 << n % 8);
  }
  return set;
}
constexpr bool InSet(std::uint8_t value, const Set& set) { return set[value / 8] >> value % 8 & 1; }
constexpr bool InCharSet(char c, const Set& set) { return InSet(static_cast<std::uint8_t>(c), set); }

}  // namespace TGxCIS
