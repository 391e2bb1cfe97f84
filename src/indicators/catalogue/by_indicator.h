#pragma once
// What single indicators have of their own, as short tables: a value and the numbers that it holds for.
#include <algorithm>
#include <initializer_list>
#include <span>

struct ByIndicator {
  int value;
  std::initializer_list<int> indicators;
};

constexpr int ValueFor(int indicator, std::span<const ByIndicator> rows, int otherwise) {
  for (const ByIndicator& row : rows)
    if (std::ranges::find(row.indicators, indicator) != row.indicators.end()) return row.value;
  return otherwise;
}
