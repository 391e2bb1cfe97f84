#pragma once
// The thirteen textbook patterns of the menu "常用K線型態", in the order of their screens and of the cells of their
// sheet.
#include <string>
#include <vector>

namespace sample {

struct Candle {
  float open, high, low, close;
};
struct CandlePattern {
  std::string name, formula;
  std::vector<Candle> candles;  // an example with what leads up to it, oldest first, between 0 and 10
};
inline constexpr int kFirstCandleScreen = 10474;
const std::vector<CandlePattern>& CandlePatterns();

}  // namespace sample
