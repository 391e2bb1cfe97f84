#pragma once
// Sets of bytes.
#include <array>
#include <cstdint>
#include <initializer_list>
#include <string_view>

namespace TGxCIS {

using Set = std::array<std::uint8_t, 32>;  // member n is bit n mod 8 of byte n div 8

constexpr void Include(Set& set, std::uint8_t n) { set[n / 8] = static_cast<std::uint8_t>(set[n / 8] | 1 << n % 8); }
constexpr Set SetOf(std::string_view members) {
  Set set{};
  for (const char c : members) Include(set, static_cast<std::uint8_t>(c));
  return set;
}
constexpr Set SetOf(std::initializer_list<int> members) {
  Set set{};
  for (const int n : members) Include(set, static_cast<std::uint8_t>(n));
  return set;
}
constexpr Set SetFromTo(int first, int last) {
  Set set{};
  for (int n = first; n <= last; ++n) Include(set, static_cast<std::uint8_t>(n));
  return set;
}
constexpr bool InSet(std::uint8_t value, const Set& set) { return set[value / 8] >> value % 8 & 1; }
constexpr bool InCharSet(char c, const Set& set) { return InSet(static_cast<std::uint8_t>(c), set); }

}  // namespace TGxCIS
