#pragma once
// Chance that is the same on every machine. Each use has a stream of its own, so that one more draw here changes
// nothing there.
#include <cstdint>
#include <string_view>

namespace sample {

class Random {
 public:
  Random(std::uint32_t seed, std::string_view purpose, std::string_view id = {}, int number = 0) : state_(seed) {
    for (const std::string_view text : {purpose, id})
      for (const char c : text) state_ = Next() + static_cast<std::uint8_t>(c);
    state_ = Next() + static_cast<std::uint32_t>(number);
  }

  double Unit() { return static_cast<double>(Next() >> 11) * 0x1p-53; }  // from 0 up to 1
  double Between(double low, double high) { return low + (high - low) * Unit(); }
  int Below(int n) { return static_cast<int>(Unit() * n); }
  bool Chance(double p) { return Unit() < p; }
  double Normal() {  // near enough: the sum of four even draws, with deviation 1
    const std::uint64_t r = Next();
    return (static_cast<double>((r & 0xFFFF) + (r >> 16 & 0xFFFF) + (r >> 32 & 0xFFFF) + (r >> 48)) - 131070) / 37837;
  }

 private:
  std::uint64_t Next() {
    std::uint64_t z = state_ += 0x9E3779B97F4A7C15;
    z = (z ^ z >> 30) * 0xBF58476D1CE4E5B9;
    z = (z ^ z >> 27) * 0x94D049BB133111EB;
    return z ^ z >> 31;
  }
  std::uint64_t state_;
};

}  // namespace sample
