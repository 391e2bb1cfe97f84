#pragma once
// Sets of screen numbers or calculation codes, written as {5, {10, 12}}.
#include <algorithm>
#include <span>

struct NumberRange {
  constexpr NumberRange(int only) : first(only), last(only) {}
  constexpr NumberRange(int from, int to) : first(from), last(to) {}
  int first, last;
};

constexpr bool IsIn(int number, std::span<const NumberRange> ranges) {
  return std::ranges::any_of(ranges, [&](const NumberRange& r) { return number >= r.first && number <= r.last; });
}
