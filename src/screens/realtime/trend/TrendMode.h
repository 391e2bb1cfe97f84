#pragma once
// What the trend screen shows. As a number, which is how it is stored: the variant times ten plus the kind.
#include <algorithm>

struct TrendMode {
  enum Kind { kStock, kContract, kIndex, kTickList };
  enum { kPressureByVolume = 1, kPressureByValue = 2 };  // a contract's variants; a stock's are StockOverlay::Kind
  Kind kind = kStock;
  int variant = 0;

  static constexpr TrendMode Of(int number) {
    number = std::max(0, number);
    return {static_cast<Kind>(std::min<int>(number % 10, kTickList)), number / 10};
  }
  constexpr int Number() const { return variant * 10 + kind; }
  constexpr bool HasPressure() const { return kind == kContract && variant > 0; }
  // The chart of that kind, so many variants on; after its last comes the first.
  constexpr TrendMode Cycled(Kind chart, int steps) const {
    return {chart, (variant + steps) % (chart == kStock ? 5 : chart == kContract ? 3 : 1)};
  }
  bool operator==(const TrendMode&) const = default;
};
